import { type LogMessage, messageText } from '#core/logging/LogMessage.ts';

/** What the host of the library offers to receive its log lines. */
export interface Logger {
  debug(message: string): void;
  info(message: string): void;
  warn(message: string): void;
  error(message: string): void;
  exception(message: string, error: unknown): void;
}

export class LoggerProvider implements Logger {
  private static readonly prefix = 'CorvaneServices | ';
  private static sink: Logger | null = null;

  /** Makes a logger the one sink of the whole library; null turns its log off. */
  static register(logger: Logger | null): void {
    LoggerProvider.sink = logger;
  }

  debug(message: LogMessage): void {
    LoggerProvider.sink?.debug(LoggerProvider.prefix + messageText(message));
  }

  info(message: LogMessage): void {
    LoggerProvider.sink?.info(LoggerProvider.prefix + messageText(message));
  }

  warn(message: LogMessage): void {
    LoggerProvider.sink?.warn(LoggerProvider.prefix + messageText(message));
  }

  error(message: LogMessage): void {
    LoggerProvider.sink?.error(LoggerProvider.prefix + messageText(message));
  }

  exception(message: string, error: unknown): void {
    LoggerProvider.sink?.exception(LoggerProvider.prefix + message, error);
  }
}

/** The library's log. */
export const Log = new LoggerProvider();

/** Writes every level to the console's plain output. */
export class SimpleConsoleLogger implements Logger {
  debug(message: string): void {
    console.log(message);
  }

  info(message: string): void {
    console.log(message);
  }

  warn(message: string): void {
    console.log(message);
  }

  error(message: string): void {
    console.log(message);
  }

  exception(_message: string, error: unknown): void {
    console.log(error);
  }
}
