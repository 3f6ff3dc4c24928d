import { logTag } from '#core/logging/logTag.ts';
import { Log } from './LoggerUtils.ts';

/** The library's log, a line each: log.info`ListService::deletePointList | ${tag}`. */
export const log = {
  error: logTag((text) => Log.error(text)),
  warn: logTag((text) => Log.warn(text)),
  info: logTag((text) => Log.info(text)),
  debug: logTag((text) => Log.debug(text)),
};
