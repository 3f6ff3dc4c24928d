/** A smaller value is more severe; a filter lets through its own level and everything below. */
export const LogLevel = {
  off: 0,
  error: 10,
  warn: 15,
  range: 20,
  param: 30,
  info: 35,
  /** Tracing that repeats with every event or update. */
  loop: 80,
  debug: 100,
} as const;
export type LogLevel = (typeof LogLevel)[keyof typeof LogLevel];
