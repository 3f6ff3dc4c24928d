import { FunctionalLogGroup } from '#core/logging/FunctionalLogGroup.ts';
import type { FunctionalLoggerBase } from '#core/logging/FunctionalLoggerBase.ts';
import { LoggerFactory } from '#core/logging/LoggerFactory.ts';
import { LogLevel } from '#core/logging/LogLevel.ts';
import { type LogMessage, messageText, toLogText } from '#core/logging/LogMessage.ts';
import { writeEntry } from '#core/logging/writeEntry.ts';
import { EquipmentAppOptions } from './EquipmentAppOptions.ts';

type PluginLogger = (level: number, text: string) => void;

const isNumber = (value: unknown): value is number => typeof value === 'number' && !Number.isNaN(value);

/** The application's logger. Until `initialise` has run, messages are dropped. */
export class PeloriFunctionalLogger {
  static readonly Levels = LogLevel;
  static readonly Groups = FunctionalLogGroup;
  static logLevelFilter: number = LogLevel.warn;
  static defaultGroup: number = FunctionalLogGroup.LG_PELORI;
  static defaultSource = 'Pelori';
  static logger: FunctionalLoggerBase | undefined;
  static logToPlugin = false;
  static pluginLogger: PluginLogger | undefined;

  static initialise(
    logLevelFilter?: number | null,
    logConsoleMessages?: boolean | null,
    logToPlugin?: boolean | null,
    defaultGroup?: number | null,
  ): void {
    const page = globalThis as { console?: unknown };
    // A console logger made while the facade is the page's console would write back into the facade.
    const isPageConsole = page.console === PeloriFunctionalLogger;
    if (isPageConsole) page.console = undefined;

    if (isNumber(logLevelFilter)) PeloriFunctionalLogger.logLevelFilter = logLevelFilter;
    if (isNumber(defaultGroup)) PeloriFunctionalLogger.defaultGroup = defaultGroup;
    PeloriFunctionalLogger.logger = LoggerFactory.createFunctionalLogger({
      logLevelFilter: PeloriFunctionalLogger.logLevelFilter,
    });
    if (logToPlugin != null) PeloriFunctionalLogger.logToPlugin = logToPlugin;
    if (PeloriFunctionalLogger.logToPlugin) {
      const plugin = EquipmentAppOptions.getPlugin<{ logMessage?: PluginLogger }>();
      const log = plugin?.logMessage;
      PeloriFunctionalLogger.pluginLogger = typeof log === 'function' ? log.bind(plugin) : undefined;
    }
    if (isPageConsole || (logConsoleMessages && page.console == null)) page.console = PeloriFunctionalLogger;
  }

  /** The copy for the mobile app is unfiltered: the app gets every message with its level. */
  static logMessageFunctional(
    level: number,
    group: number | null | undefined,
    source: string | null | undefined,
    message: LogMessage,
  ): void {
    const { logger, defaultGroup, defaultSource, logToPlugin, pluginLogger } = PeloriFunctionalLogger;
    writeEntry(() =>
      logger?.logMessageFunctional(level, group || defaultGroup, source || defaultSource, message),
    );
    if (logToPlugin) writeEntry(() => pluginLogger?.(level, messageText(message)));
  }

  static error(message: LogMessage, group?: number, source?: string): void {
    PeloriFunctionalLogger.logMessageFunctional(LogLevel.error, group, source, message);
  }

  static warn(message: LogMessage, group?: number, source?: string): void {
    PeloriFunctionalLogger.logMessageFunctional(LogLevel.warn, group, source, message);
  }

  static range(message: LogMessage, group?: number, source?: string): void {
    PeloriFunctionalLogger.logMessageFunctional(LogLevel.range, group, source, message);
  }

  static param(message: LogMessage, group?: number, source?: string): void {
    PeloriFunctionalLogger.logMessageFunctional(LogLevel.param, group, source, message);
  }

  static info(message: LogMessage, group?: number, source?: string): void {
    PeloriFunctionalLogger.logMessageFunctional(LogLevel.info, group, source, message);
  }

  static loop(message: LogMessage, group?: number, source?: string): void {
    PeloriFunctionalLogger.logMessageFunctional(LogLevel.loop, group, source, message);
  }

  static debug(message: LogMessage, group?: number, source?: string): void {
    PeloriFunctionalLogger.logMessageFunctional(LogLevel.debug, group, source, message);
  }

  /** Plain console output; only the first argument is written. */
  static log(message: LogMessage, ..._rest: unknown[]): void {
    PeloriFunctionalLogger.error(message);
  }

  static ifNull(object: unknown, message: LogMessage, group?: number, source?: string): void {
    if (object == null) PeloriFunctionalLogger.error(message, group, source);
  }

  /** Writes the context with the error's text, then the stack trace. */
  static exception(error: unknown, context: unknown): void {
    PeloriFunctionalLogger.error(() => `${toLogText(context)} | ${toLogText(error)}`);
    const stack = (error as { stack?: string } | null | undefined)?.stack;
    if (stack) PeloriFunctionalLogger.error(() => stack);
  }
}
