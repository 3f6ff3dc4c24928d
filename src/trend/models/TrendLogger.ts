/** What the trend's models need of a logger. The first argument is a group of `LogGroups`. */
export interface TrendLogger {
  debug(groupName: string, message: string | (() => string)): void;
  info(groupName: string, message: string): void;
  warn(groupName: string, message: string): void;
  error(groupName: string, message: string): void;
}
