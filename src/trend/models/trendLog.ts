import { type LogTag, logTag } from '#core/logging/logTag.ts';
import { LogGroups } from './LogGroups.ts';
import type { TrendLogger } from './TrendLogger.ts';

export type TrendLog = Readonly<Record<keyof TrendLogger, LogTag>>;

/** A logger's lines in the trend's group: this.log.warn`Trace Id: ${id} already exists.` */
export function trendLog(logger: TrendLogger): TrendLog {
  return {
    debug: logTag((text) => logger.debug(LogGroups.Trend, text)),
    info: logTag((text) => logger.info(LogGroups.Trend, text)),
    warn: logTag((text) => logger.warn(LogGroups.Trend, text)),
    error: logTag((text) => logger.error(LogGroups.Trend, text)),
  };
}
