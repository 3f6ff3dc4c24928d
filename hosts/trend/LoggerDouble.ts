import type { TrendLogger } from '#trend/models/TrendLogger.ts';

/** Keeps what is logged, debug messages apart. */
export class LoggerDouble implements TrendLogger {
  readonly lines: string[] = [];

  debug(): void {}

  info(_groupName: string, message: string): void {
    this.lines.push(`info ${message}`);
  }

  warn(_groupName: string, message: string): void {
    this.lines.push(`warn ${message}`);
  }

  error(_groupName: string, message: string): void {
    this.lines.push(`error ${message}`);
  }
}
