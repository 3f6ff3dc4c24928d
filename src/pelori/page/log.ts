import { logTag } from '#core/logging/logTag.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

/** The application's log, a line each: log.info`TableCursorProvider::destroyCursor | ${cursorId}`. */
export const log = {
  error: logTag((text) => PeloriFunctionalLogger.error(text)),
  warn: logTag((text) => PeloriFunctionalLogger.warn(text)),
  info: logTag((text) => PeloriFunctionalLogger.info(text)),
  loop: logTag((text) => PeloriFunctionalLogger.loop(text)),
  debug: logTag((text) => PeloriFunctionalLogger.debug(text)),
};
