import { logTag } from '#core/logging/logTag.ts';
import { Log } from './LoggerUtils.ts';

/**
 * The library's log, a line each: log.info`ListService::deletePointList | ${tag}`. A host's logger takes finished texts, also
 * of lines that it then leaves out.
 */
export const log = {
  error: logTag((text) => Log.error(text)),
  warn: logTag((text) => Log.warn(text)),
  info: logTag((text) => Log.info(text)),
  debug: logTag((text) => Log.debug(text)),
};
