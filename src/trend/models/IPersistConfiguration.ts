/** A part of the trend whose settings are kept in a `TrendConfiguration`, under its `persistName`. */
export interface IPersistConfiguration {
  readonly persistName: string;
  loadConfiguration(state: never): void;
  /** A record built afresh from the present settings. */
  saveConfiguration(): object;
}
