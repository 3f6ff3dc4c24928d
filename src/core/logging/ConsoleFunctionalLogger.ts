/*
 * Writes messages to the page's console, on a channel chosen by their level. The text is built
 * only after the filter has passed, so a message given as a function costs nothing when it is
 * dropped.
 */
import { FunctionalLoggerBase } from './FunctionalLoggerBase.ts';
import { LogLevel } from './LogLevel.ts';
import { type LogArguments, messageText, readLogArguments } from './LogMessage.ts';

/**
 * Bounds must ascend, because the first fitting one wins: level 20 is above 15 and goes to info.
 */
const CHANNELS = [
  { bound: LogLevel.error, channel: 'error' },
  { bound: LogLevel.warn, channel: 'warn' },
  { bound: LogLevel.info, channel: 'info' },
  { bound: LogLevel.debug, channel: 'debug' },
] as const;

export class ConsoleFunctionalLogger extends FunctionalLoggerBase {
  /** Kept, since the page's console may later become one that writes through this logger. */
  private readonly console: Partial<Console> | undefined = globalThis.console;

  constructor(public logLevel: number = LogLevel.error) {
    super();
  }

  override passesFilter(level: number, _group: number): boolean {
    return level <= this.logLevel && this.console != null;
  }

  override logMessageFunctional(level: number, group: number, ...args: LogArguments): void {
    if (!this.passesFilter(level, group)) return;
    const text = messageText(readLogArguments(args).message);
    // If the console lacks a channel, the next fitting one serves, and in the end log.
    const fitting = CHANNELS.find(({ bound, channel }) => level <= bound && this.console?.[channel]);
    this.console?.[fitting?.channel ?? 'log']?.(text);
  }
}
