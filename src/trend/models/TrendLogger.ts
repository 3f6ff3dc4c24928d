import type { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';

/** What the trend's models need of a logger. The first argument is a group of `LogGroups`. */
export type TrendLogger = Pick<SorvikTsLogger, 'debug' | 'info' | 'warn' | 'error'>;
