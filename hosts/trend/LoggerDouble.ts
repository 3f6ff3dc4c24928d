/*
 * Collects info, warnings and errors in one list in the order they come, each led by its level;
 * group names and debug messages are dropped.
 */
import { type LogMessage, messageText } from '#core/logging/LogMessage.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';

/** Keeps what is logged, debug messages apart. */
export class LoggerDouble implements TrendLogger {
  readonly lines: string[] = [];

  debug(): void {}

  info(_groupName: string, message: LogMessage): void {
    this.lines.push(`info ${messageText(message)}`);
  }

  warn(_groupName: string, message: LogMessage): void {
    this.lines.push(`warn ${messageText(message)}`);
  }

  error(_groupName: string, message: LogMessage): void {
    this.lines.push(`error ${messageText(message)}`);
  }
}
