/** Levels on the scale of `LogLevel`. */
export const CallupDiagnosticsLogLevel = { hi: 20, med: 50, low: 80 } as const;
export type CallupDiagnosticsLogLevel =
  (typeof CallupDiagnosticsLogLevel)[keyof typeof CallupDiagnosticsLogLevel];
