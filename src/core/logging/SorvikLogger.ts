/*
 * Asks the station whether a level passes, remembers the answer for that level, and hands what
 * passes to the station's log. The four level methods differ in the level alone and go through
 * `log`.
 */
import { StationServices } from '#core/interop/StationServices.ts';
import { LogLevel } from './LogLevel.ts';
import { DEFAULT_LOGGING_APP_GUID } from './SorvikFunctionalLogger.ts';

type TextArguments = [...sourceNames: (string | null | undefined)[], message: string];

/** The station's plain log, without groups. */
export class SorvikLogger {
  readonly logger;
  /** The station's answers by level; a later change of its log configuration isn't seen. */
  readonly passesFilterCache = new Map<number, boolean>();

  constructor(
    readonly appGuid = DEFAULT_LOGGING_APP_GUID,
    readonly paranoidGroup = 1,
  ) {
    this.logger = StationServices.getLogger(appGuid);
  }

  logLevelEnabled(level: number): boolean {
    const known = this.passesFilterCache.get(level);
    if (known !== undefined) return known;
    // A failed question is answered with false but not remembered: that message is lost, and the
    // next one of the same level asks the station again.
    try {
      const passes = this.logger.MessagePassesFilter(this.paranoidGroup, level);
      this.passesFilterCache.set(level, passes);
      return passes;
    } catch {
      return false;
    }
  }

  log(level: number, ...args: TextArguments): void {
    if (!this.logLevelEnabled(level)) return;
    // The last argument is the message. With two or more, the first is the source, and names
    // between them are not written.
    const source = args.length > 1 ? args[0] : null;
    this.logger.LogMessage(this.paranoidGroup, level, source ?? '', args.at(-1) ?? '');
  }

  error(...args: TextArguments): void {
    this.log(LogLevel.error, ...args);
  }

  warn(...args: TextArguments): void {
    this.log(LogLevel.warn, ...args);
  }

  info(...args: TextArguments): void {
    this.log(LogLevel.info, ...args);
  }

  debug(...args: TextArguments): void {
    this.log(LogLevel.debug, ...args);
  }
}
