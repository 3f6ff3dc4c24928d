/*
 * Reduces the four severities to one call of logMessageFunctional with the matching level. A
 * subclass overrides that method and the filter to produce output; by itself the base lets no
 * message through and writes nothing.
 */
import { LogLevel } from './LogLevel.ts';
import type { LogArguments } from './LogMessage.ts';

export class FunctionalLoggerBase {
  passesFilter(_level: number, _group: number): boolean {
    return false;
  }

  logMessageFunctional(_level: number, _group: number, ..._args: LogArguments): void {}

  error(group: number, ...args: LogArguments): void {
    this.logMessageFunctional(LogLevel.error, group, ...args);
  }

  warn(group: number, ...args: LogArguments): void {
    this.logMessageFunctional(LogLevel.warn, group, ...args);
  }

  info(group: number, ...args: LogArguments): void {
    this.logMessageFunctional(LogLevel.info, group, ...args);
  }

  debug(group: number, ...args: LogArguments): void {
    this.logMessageFunctional(LogLevel.debug, group, ...args);
  }
}
