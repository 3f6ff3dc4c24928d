import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { ConsoleFunctionalLogger } from './ConsoleFunctionalLogger.ts';
import type { FunctionalLoggerBase } from './FunctionalLoggerBase.ts';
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
    return sorvikEnvironmentExists()
      ? new SorvikFunctionalLogger(options.appGuid, options.paranoidGroup)
      : new ConsoleFunctionalLogger(options.logLevelFilter);
  }

  static createLogger(options: LoggerOptions = {}): SorvikLogger {
    return new SorvikLogger(options.appGuid, options.paranoidGroup);
  }
}
