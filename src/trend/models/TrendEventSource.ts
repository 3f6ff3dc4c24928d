/** A process event on the event lane; its time in milliseconds since 1970 UTC. */
export interface TrendEvent {
  id: string | number;
  timestamp: number;
  description: string;
  /** From 1, critical, to 4, low. */
  priority: number;
}

export interface TrendEventSource {
  /** Completes with the events between start and end, in ascending time. */
  getEventList(start: number, end: number, filterName: string): Promise<readonly TrendEvent[]>;
  /** Whether there is anything to deliver events from. */
  readonly hasEventSources: Promise<boolean>;
}
