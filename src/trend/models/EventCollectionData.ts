import { Signal } from '#core/utils/Signal.ts';
import type { DataModel } from './DataModel.ts';
import type { TrendRange } from './TrendChart.ts';
import type { TrendEvent, TrendEventSource } from './TrendEventSource.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

type TimeSpan = [start: number, end: number];

interface EventRequest {
  /** Fails when the request is cancelled; after a failure of the source it completes once a retry is due. */
  readonly done: Promise<void>;
  cancel(): void;
}

interface PieceToRequest {
  span: TimeSpan;
  replace: boolean;
}

const FIRST_RETRY_MS = 1000;
const LONGEST_RETRY_MS = 60_000;

/** How many widths of the visible window stay cached on either side of it. */
const KEPT_WINDOWS = 4;

/**
 * The events around the visible time window, in ascending time. While the event lane is shown, it asks the source
 * for what a new window lacks: one request at a time, windows that arrive meanwhile make one further request.
 */
export class EventCollectionData {
  /** Receives the time span concerned. */
  readonly eventDataReplaced = new Signal<[range: TimeSpan]>();
  readonly hasEventSourcesChanged = new Signal<[hasEventSources: boolean]>();

  private eventCache: readonly TrendEvent[] = [];
  /** What the cache covers; null when nothing is cached. */
  private eventCacheBound: TimeSpan | null = null;
  private currentRangeOfInterest: TimeSpan | null = null;
  private activeRequest: EventRequest | null = null;
  private eventsVisible = false;
  private retryDelayMs = 0;
  private filterName = '';
  private eventSource: TrendEventSource | null = null;
  private _hasEventSources = false;
  private readonly log = trendLog(this.logger);

  constructor(
    private readonly logger: TrendLogger,
    eventSourcePromise: Promise<TrendEventSource> | null,
  ) {
    eventSourcePromise?.then((source) => this.useEventSource(source)).catch(() => {});
  }

  initialize(dataModel: DataModel): void {
    dataModel.trendLayout.addSignalListener('bottomLaneHeight', (_name, height: number) => {
      this.eventsVisible = height !== 0;
      if (this.eventsVisible) this.followWindow(dataModel.trazel?.xRange);
    });
    dataModel.timeData.addSignalListener(
      'visibleDateWindow',
      (_name, start: number | null, end: number | null) => {
        if (this.eventsVisible) this.followWindow([start, end]);
      },
    );
  }

  /** The cached events between two times, including those at either. */
  eventsInRange([low, high]: TimeSpan): TrendEvent[] {
    const events: TrendEvent[] = [];
    for (let i = this.relaxedBinaryIndexOf(low, this.eventCache); i < this.eventCache.length; i++) {
      const event = this.eventCache[i] as TrendEvent;
      if (event.timestamp > high) break;
      events.push(event);
    }
    return events;
  }

  applyFilter(filterName: string): void {
    if (filterName.toLowerCase() === this.filterName.toLowerCase()) return;
    this.filterName = filterName;
    this.clearAllEventsFromCache();
    this.abandonAnyActiveRequest();
    if (this.currentRangeOfInterest) this.prepareCacheForTimeRange(...this.currentRangeOfInterest);
  }

  get hasEventSources(): boolean {
    return this._hasEventSources;
  }

  setAndFireHasEventSources(hasEventSources: boolean): void {
    this._hasEventSources = hasEventSources;
    this.hasEventSourcesChanged.dispatch(hasEventSources);
  }

  fireEventDataReplaced(range: TimeSpan): void {
    this.eventDataReplaced.dispatch(range);
  }

  clearAllEventsFromCache(): void {
    const bound = this.eventCacheBound;
    if (!bound) return;
    this.eventCache = [];
    this.eventCacheBound = null;
    this.fireEventDataReplaced(bound);
  }

  abandonAnyActiveRequest(): void {
    this.activeRequest?.cancel();
    this.activeRequest = null;
  }

  prepareCacheForTimeRange(start: number, end: number): void {
    if (start > end) throw new Error('Start time occurs after end time.');
    this.currentRangeOfInterest = [start, end];
    if (!this.eventSource) {
      this.log.warn`Awaiting Event Source, could not request events.`;
      return;
    }
    const piece = missingPiece(this.eventCacheBound, [start, end]);
    if (this.activeRequest || !this.eventsVisible || !piece) return;
    const request = this.requestEvents(...piece.span, this.filterName, piece.replace);
    this.activeRequest = request;
    request.done.then(
      () => {
        this.activeRequest = null;
        this.prepareCacheForTimeRange(...(this.currentRangeOfInterest as TimeSpan));
      },
      () => {},
    );
  }

  requestEvents(start: number, end: number, filterName: string, replaceOnSuccess = false): EventRequest {
    const cancelling = new AbortController();
    return {
      done: this.fetchEvents([start, end], filterName, replaceOnSuccess, cancelling.signal),
      cancel: () => {
        this.log.info`Cancelling request for events`;
        cancelling.abort();
      },
    };
  }

  updateCacheBounds(start: number, end: number): void {
    const [low, high] = this.eventCacheBound ?? [start, end];
    this.eventCacheBound = [Math.min(low, start), Math.max(high, end)];
  }

  /** The first event at the time or after it, which is also where an event of that time would go. */
  relaxedBinaryIndexOf(time: number, events: readonly TrendEvent[]): number {
    let low = 0;
    let high = events.length;
    while (low < high) {
      const middle = (low + high) >>> 1;
      if ((events[middle] as TrendEvent).timestamp < time) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  delay(milliseconds: number): Promise<void> {
    return new Promise((resolve) => setTimeout(resolve, milliseconds));
  }

  private async useEventSource(source: TrendEventSource): Promise<void> {
    this.eventSource = source;
    if (this.currentRangeOfInterest) this.prepareCacheForTimeRange(...this.currentRangeOfInterest);
    this.setAndFireHasEventSources(await source.hasEventSources);
  }

  /** Asks for a new window's events. One without ends, as during a zoom's reset, is soon followed by a real one. */
  private followWindow([start, end]: TrendRange = [null, null]): void {
    if (start != null && end != null) this.prepareCacheForTimeRange(start, end);
  }

  private async fetchEvents(
    span: TimeSpan,
    filterName: string,
    replace: boolean,
    cancelled: AbortSignal,
  ): Promise<void> {
    try {
      const events = await this.eventSource?.getEventList(...span, filterName);
      if (!events) throw new Error('no events received');
      if (cancelled.aborted) {
        this.log.debug`Got ${events.length} event(s) for cancelled request. Discarding`;
      } else if (this.storeEvents(events, span, replace)) {
        this.retryDelayMs = 0;
      } else {
        this.log.error`Event lists could not be joined.`;
        await this.delay(this.nextRetryDelay());
      }
    } catch (error) {
      if (!cancelled.aborted) {
        const retryDelayMs = this.nextRetryDelay();
        const text = error instanceof Error ? error.message : error;
        this.log.error`Event request failed: ${text}, retry in ${retryDelayMs}ms`;
        await this.delay(retryDelayMs);
      }
    }
    if (cancelled.aborted) throw new Error('Request is abandoned');
  }

  private nextRetryDelay(): number {
    this.retryDelayMs = Math.min(this.retryDelayMs * 2 || FIRST_RETRY_MS, LONGEST_RETRY_MS);
    return this.retryDelayMs;
  }

  /** False when the events belong neither before nor after the cached ones. */
  private storeEvents(events: readonly TrendEvent[], span: TimeSpan, replace: boolean): boolean {
    const bound = this.eventCacheBound;
    const [first, last] = [events[0], events.at(-1)];
    if (replace || !bound) {
      this.eventCache = events;
      this.eventCacheBound = span;
      if (bound) this.fireEventDataReplaced(bound);
    } else if (first && last) {
      if (bound[1] <= first.timestamp) this.eventCache = [...this.eventCache, ...events];
      else if (last.timestamp <= bound[0]) this.eventCache = [...events, ...this.eventCache];
      else return false;
    }
    this.updateCacheBounds(...span);
    this.dropDistantEvents();
    this.fireEventDataReplaced(span);
    return true;
  }

  /** A trend that follows live data for months must not keep them all. */
  private dropDistantEvents(): void {
    if (!this.eventCacheBound || !this.currentRangeOfInterest) return;
    const [start, end] = this.currentRangeOfInterest;
    const margin = KEPT_WINDOWS * (end - start);
    const kept: TimeSpan = [
      Math.max(this.eventCacheBound[0], start - margin),
      Math.min(this.eventCacheBound[1], end + margin),
    ];
    if (kept[0] > kept[1]) return;
    this.eventCache = this.eventsInRange(kept);
    this.eventCacheBound = kept;
  }
}

/** What to ask for so that the cache covers the range, or null; a range wider on both sides takes two passes. */
function missingPiece(cached: TimeSpan | null, [start, end]: TimeSpan): PieceToRequest | null {
  if (!cached) return { span: [start, end], replace: true };
  const [low, high] = cached;
  if (low <= start && end <= high) return null;
  const isPanRight = low < start && start <= high && high < end;
  const isPanLeft = low < end && end <= high && start < low;
  const isZoomOut = start < low && high < end;
  if (isPanRight || isZoomOut) return { span: [high, end], replace: false };
  if (isPanLeft) return { span: [start, low], replace: false };
  return { span: [start, end], replace: true };
}
