import type { LogMessage } from '#core/logging/LogMessage.ts';
import { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';

export interface ElementLogger {
  warn(group: string, message: LogMessage): void;
  error(group: string, message: LogMessage): void;
  exception(group: string, message: LogMessage, error: unknown): void;
}

export interface ElementLocalisation {
  getDecimalSeparator(): string;
}

let separator: string | undefined;

const browserLocalisation: ElementLocalisation = {
  getDecimalSeparator() {
    separator ??= (1.1).toLocaleString().charAt(1);
    return separator;
  },
};

/** What a page hands to its elements, before the first one is created. Each service has a default. */
export class Environment {
  static localisation = browserLocalisation;
  /** Address of the icon sheet; without one, icons come from the page itself. */
  static svgPath: string | null | undefined;
  static styleDir: string | null | undefined;

  private static registeredLogger: ElementLogger | undefined;

  static get logger(): ElementLogger {
    Environment.registeredLogger ??= new SorvikTsLogger();
    return Environment.registeredLogger;
  }

  static register(
    logger?: ElementLogger | null,
    localisation?: ElementLocalisation | null,
    svgPath?: string | null,
    styleDir?: string | null,
  ): void {
    Environment.registeredLogger = logger ?? new SorvikTsLogger();
    Environment.localisation = localisation ?? browserLocalisation;
    Environment.svgPath = svgPath;
    Environment.styleDir = styleDir;
  }
}
