/*
 * Takes messages under a short group name, turns the name into a numeric group and writes them to
 * the station's log service or to the console. The constructor settles which of the two, by the
 * host environment, and the choice holds for the life of the object. The level methods meet in
 * `logInternal`, where a failure to write is kept from the caller; `passesFilter` does the same
 * for questions by answering false. A timing runs from `measureStart` through the caller's
 * variable to `measureEnd`, so several can run at once.
 */
import { hostEnvironment } from '#core/interop/StationHost.ts';
import { ConsoleFunctionalLogger } from './ConsoleFunctionalLogger.ts';
import { FunctionalLogGroup } from './FunctionalLogGroup.ts';
import type { FunctionalLoggerBase } from './FunctionalLoggerBase.ts';
import { LogLevel } from './LogLevel.ts';
import type { LogMessage } from './LogMessage.ts';
import { openStationLog } from './openStationLog.ts';
import { writeEntry } from './writeEntry.ts';

/**
 * Both the default level of measured steps and the console bound of four groups. Raising the one
 * without the other would keep the timings of these groups off the console.
 */
const TIMING_LEVEL = 90;
const PLAIN_BROWSER = 1;

/**
 * A map rather than a plain object, so that a name such as 'constructor' finds nothing and falls
 * back to the general group.
 */
const GROUPS = new Map<string, FunctionalLogGroup>([
  ['SelectionContext', FunctionalLogGroup.LG_SELECTION_CONTEXT],
  ['AlarmHelp', FunctionalLogGroup.LG_ALARMHELP],
  ['UnitTimeline', FunctionalLogGroup.LG_UNITTIMELINE],
  ['SPA', FunctionalLogGroup.LG_SPA],
  ['Trend', FunctionalLogGroup.LG_TREND],
]);

/** The highest level that reaches the console, by functional group; `error` for the others. */
const CONSOLE_BOUNDS = new Map<number, number>([
  [FunctionalLogGroup.LG_SELECTION_CONTEXT, LogLevel.warn],
  [FunctionalLogGroup.LG_ALARMHELP, TIMING_LEVEL],
  [FunctionalLogGroup.LG_UNITTIMELINE, TIMING_LEVEL],
  [FunctionalLogGroup.LG_SPA, TIMING_LEVEL],
  [FunctionalLogGroup.LG_TREND, TIMING_LEVEL],
]);

/** Member names and their values, written either way round. */
export type EnumerationType = Readonly<Record<string | number, string | number>>;

export interface SimpleLogger {
  debug(message: LogMessage): void;
  info(message: LogMessage): void;
  warn(message: LogMessage): void;
  error(message: LogMessage): void;
  exception(message: LogMessage, error: unknown): void;
}

/** The logger of the components that name their functional group by a short text, before the message. */
export class SorvikTsLogger {
  private static shared: SorvikTsLogger | undefined;
  private readonly logger: FunctionalLoggerBase;

  constructor() {
    const consoleLogger = new ConsoleFunctionalLogger();
    // Has to come before `openStationLog`, which reports a missing log service through this same
    // logger and may return it for good.
    consoleLogger.passesFilter = SorvikTsLogger.consoleLoggerPassesFilter;
    this.logger = this.isSorvikEnvironemnt() ? openStationLog(consoleLogger) : consoleLogger;
  }

  /** Created when it is first asked for, so that the host is in place by then. */
  static get instance(): SorvikTsLogger {
    // Later calls get the same object, with the destination that was chosen at the first one.
    SorvikTsLogger.shared ??= new SorvikTsLogger();
    return SorvikTsLogger.shared;
  }

  /** The shared instance in the shape that the services library takes as its logger. */
  static get simpleInstance(): SimpleLogger {
    const logger = SorvikTsLogger.instance;
    return {
      debug: (message) => logger.debug('', message),
      info: (message) => logger.info('', message),
      warn: (message) => logger.warn('', message),
      error: (message) => logger.error('', message),
      exception: (message, error) => logger.exception('', message, error),
    };
  }

  static getFunctionalLogGroup(groupName: string): FunctionalLogGroup {
    return GROUPS.get(groupName) ?? FunctionalLogGroup.LG_STATION_SERVICES;
  }

  /**
   * Runs as a method of the console logger, so it must not use `this`. A Trend message of level 90
   * passes, a debug message of level 100 does not; a group without a bound of its own stops at
   * errors.
   */
  static consoleLoggerPassesFilter(level: number, group: number): boolean {
    return globalThis.console != null && level <= (CONSOLE_BOUNDS.get(group) ?? LogLevel.error);
  }

  /** Whether the page runs in a station environment that has a log service. */
  isSorvikEnvironemnt(): boolean {
    const environment = hostEnvironment();
    // Compared with null and not tested for truthiness, because environment 0 is a station as
    // well.
    return environment != null && environment !== PLAIN_BROWSER;
  }

  logInternal(groupName: string, level: number, message: LogMessage): void {
    const group = SorvikTsLogger.getFunctionalLogGroup(groupName);
    // The text of a message given as a function is built inside this call too, so an error raised
    // there costs the entry and not the caller's work.
    writeEntry(() => this.logger.logMessageFunctional(level, group, groupName, message));
  }

  passesFilter(groupName: string, level: number): boolean {
    try {
      return this.logger.passesFilter(level, SorvikTsLogger.getFunctionalLogGroup(groupName));
    } catch {
      // Whoever asks has more to do than to log.
      return false;
    }
  }

  debug(groupName: string, message: LogMessage): void {
    this.logInternal(groupName, LogLevel.debug, message);
  }

  warn(groupName: string, message: LogMessage): void {
    this.logInternal(groupName, LogLevel.warn, message);
  }

  info(groupName: string, message: LogMessage): void {
    this.logInternal(groupName, LogLevel.info, message);
  }

  error(groupName: string, message: LogMessage): void {
    this.logInternal(groupName, LogLevel.error, message);
  }

  log(groupName: string, level: number, message: LogMessage): void {
    this.logInternal(groupName, level, message);
  }

  exception(groupName: string, message: LogMessage, _error?: unknown): void {
    this.logInternal(groupName, LogLevel.error, message);
  }

  logException(groupName: string, message: LogMessage, error?: unknown): void {
    this.exception(groupName, message, error);
  }

  setParanoidLevel(_groupName: string, _level: number): void {}

  raiseError(_error: unknown): void {}

  enumToString(value: number | null | undefined, type?: EnumerationType): string {
    if (value == null) return 'null';
    // Without a type the name is 'N/A', while a type that lacks the value gives 'unknown'. If
    // several names share a value, the first one found is written.
    const name = type ? (members(type).find((member) => member.value === value)?.name ?? 'unknown') : 'N/A';
    return `${value}(${name})`;
  }

  /** Lists every member whose bits are all set, so a member of value 0 always. */
  flagsToString(value: number | null | undefined, type?: EnumerationType): string {
    if (value == null) return 'null';
    // `member.value & ~value` keeps the bits of the member that the value lacks. For 5, a member 4
    // leaves 0 and is listed, and a member 2 leaves 2 and is not.
    const names = type
      ? members(type)
          .filter((member) => (member.value & ~value) === 0)
          .sort((a, b) => a.value - b.value)
          .map((member) => member.name)
          .join(',')
      : 'N/A';
    // The shift by 0 reads the value as unsigned 32 bits, so that a set top bit gives 0x80000000
    // and not a negative number.
    return `0x${(value >>> 0).toString(16)}(${names})`;
  }

  measureStart(): number {
    return this.now();
  }

  /**
   * `start` has to come from `measureStart` of the same page, because the clock may count from the
   * page's start and not from a calendar date.
   */
  measureEnd(groupName: string, text: string, start: number, level = TIMING_LEVEL): void {
    this.log(groupName, level, `PERF ${text}: ${(this.now() - start).toFixed(3)}ms.`);
  }

  now(): number {
    return globalThis.performance?.now() ?? Date.now();
  }
}

function members(type: EnumerationType): { name: string; value: number }[] {
  // A numeric member is taken as name to value, any other as value to name: both `{ Average: 2 }`
  // and `{ 2: 'Average' }` give the name Average with the value 2.
  return Object.entries(type).map(([key, member]) =>
    typeof member === 'number' ? { name: key, value: member } : { name: member, value: Number(key) },
  );
}
