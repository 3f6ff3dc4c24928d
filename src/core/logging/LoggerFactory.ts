/*
 * Chooses a logger by where the page runs: the station's log where its environment exists,
 * otherwise the console. The check is repeated at each call of createFunctionalLogger.
 */
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { ConsoleFunctionalLogger } from './ConsoleFunctionalLogger.ts';
import type { FunctionalLoggerBase } from './FunctionalLoggerBase.ts';
import { openStationLog } from './openStationLog.ts';
import { SorvikLogger } from './SorvikLogger.ts';

export interface LoggerOptions {
  appGuid?: string;
  paranoidGroup?: number;
}

export class LoggerFactory {
  /** Only a console heeds `logLevelFilter`; the station filters by its own configuration. */
  static createFunctionalLogger(
    options: LoggerOptions & { logLevelFilter?: number } = {},
  ): FunctionalLoggerBase {
    // Built in both cases, since the station's log takes it as an argument. Without a filter
    // level, the console logger's default, error, applies.
    const consoleLogger = new ConsoleFunctionalLogger(options.logLevelFilter);
    return sorvikEnvironmentExists()
      ? openStationLog(consoleLogger, options.appGuid, options.paranoidGroup)
      : consoleLogger;
  }

  static createLogger(options: LoggerOptions = {}): SorvikLogger {
    return new SorvikLogger(options.appGuid, options.paranoidGroup);
  }
}
