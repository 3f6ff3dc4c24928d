import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { ConsoleFunctionalLogger } from './ConsoleFunctionalLogger.ts';
import { FunctionalLogGroup } from './FunctionalLogGroup.ts';
import type { FunctionalLoggerBase } from './FunctionalLoggerBase.ts';
import { LogLevel } from './LogLevel.ts';
import { SorvikFunctionalLogger } from './SorvikFunctionalLogger.ts';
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
    const consoleLogger = new ConsoleFunctionalLogger(options.logLevelFilter);
    if (!sorvikEnvironmentExists()) return consoleLogger;
    try {
      return new SorvikFunctionalLogger(options.appGuid, options.paranoidGroup);
    } catch (error) {
      consoleLogger.logMessageFunctional(
        LogLevel.error,
        FunctionalLogGroup.LG_PELORI,
        `LoggerFactory::createFunctionalLogger | The station has no log service | ${error}`,
      );
      return consoleLogger;
    }
  }

  static createLogger(options: LoggerOptions = {}): SorvikLogger {
    return new SorvikLogger(options.appGuid, options.paranoidGroup);
  }
}
