import type { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';

/** What the limits trend's models need of a logger. The first argument is a group of `LogGroups`. */
export type LimitsTrendLogger = Pick<
  SorvikTsLogger,
  | 'debug'
  | 'info'
  | 'warn'
  | 'error'
  | 'passesFilter'
  | 'measureStart'
  | 'measureEnd'
  | 'flagsToString'
  | 'enumToString'
>;
