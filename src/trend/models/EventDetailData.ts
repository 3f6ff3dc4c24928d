import { Signal } from '#core/utils/Signal.ts';
import type { EventDetailCollectionData } from './EventDetailCollectionData.ts';
import type { FlagPole, FlagPoleType } from './FlagPole.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import type { TrendEvent } from './TrendEventSource.ts';
import type { TrendLogger } from './TrendLogger.ts';

type EventId = TrendEvent['id'];

export interface EventDetailState {
  date: number | null;
  selectAreaRange?: [start: number, end: number];
  selectedEventId: EventId | null;
  isSingleShown: boolean;
}

/** A flag over a span of the event lane that lists the events in it. */
export class EventDetailData implements FlagPole, IPersistConfiguration {
  readonly positionChanged = new Signal<[date: number | null, y: number | null]>();
  /** Raised when new event data touch the span. */
  readonly updated = new Signal();
  /** Without effect: the flag stands on the event lane. */
  y: number | null = 1;
  /** A pinned flag stays when another one is opened, and is saved. */
  isPinned = false;
  /** Shows one event in place of a list. */
  isSingleShown = false;
  selectAreaStart = 0;
  selectAreaEnd = 0;

  private _date: number | null = null;
  private _selectedEventId: EventId | null = null;
  private _highlightedEventId: EventId | null = null;

  constructor(
    private readonly collection: EventDetailCollectionData,
    protected readonly logger: TrendLogger,
    readonly id: string,
  ) {}

  get date(): number | null {
    return this._date;
  }

  set date(date: number | null) {
    if (date === this._date) return;
    this._date = date;
    this.firePositionChanged();
  }

  get selectedEventId(): EventId | null {
    return this._selectedEventId;
  }

  set selectedEventId(id: EventId | null) {
    if (id === this._selectedEventId) return;
    this._selectedEventId = id;
    this.collection.fireSelectedEventsChanged();
  }

  get highlightedEventId(): EventId | null {
    return this._highlightedEventId;
  }

  set highlightedEventId(id: EventId | null) {
    if (id === this._highlightedEventId) return;
    this._highlightedEventId = id;
    this.collection.fireHighlightedEventsChanged();
  }

  getSelectAreaRange(): [start: number, end: number] {
    return [this.selectAreaStart, this.selectAreaEnd];
  }

  setSelectAreaRange([start, end]: [start: number, end: number]): void {
    this.selectAreaStart = start;
    this.selectAreaEnd = end;
  }

  get poleType(): FlagPoleType {
    return this.collection.poleType;
  }

  delete(): void {
    this.collection.remove(this.id);
  }

  firePositionChanged(): void {
    this.positionChanged.dispatch(this._date, this.y);
  }

  /** Raises `updated` when the range meets the span, and tells whether it does. */
  checkAndUpdateEventList([start, end]: [start: number, end: number]): boolean {
    const isMet = end >= this.selectAreaStart && start <= this.selectAreaEnd;
    if (isMet) this.updated.dispatch();
    return isMet;
  }

  /** Only pinned event details are stored. */
  loadConfiguration(state: EventDetailState): void {
    this.isPinned = true;
    this.isSingleShown = state.isSingleShown;
    this.selectedEventId = state.selectedEventId;
  }

  saveConfiguration(): EventDetailState {
    return {
      date: this._date,
      selectAreaRange: this.getSelectAreaRange(),
      selectedEventId: this._selectedEventId,
      isSingleShown: this.isSingleShown,
    };
  }

  get persistName(): string {
    return this.id;
  }
}
