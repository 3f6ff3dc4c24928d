/*
 * Keeps the flags that list the events of a span, and tells listeners when one comes, goes or
 * changes. `add` reads the span from the model's event cache, so `initialize` must have run before
 * it. New event data reach the flags through `checkAndUpdateEventDetailLists`, and an event lane
 * of height zero closes them all. The flags report selection and highlighting back through the
 * methods here, so one subscription covers every flag. Only pinned flags are saved, and a loaded
 * one returns under its old id.
 */
import { Signal } from '#core/utils/Signal.ts';
import type { DataModel } from './DataModel.ts';
import { EventDetailData, type EventDetailState } from './EventDetailData.ts';
import { type FlagPoleCollection, FlagPoleType } from './FlagPole.ts';
import { guid } from './guid.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import type { TrendEvent } from './TrendEventSource.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

interface EventDetailCollectionState {
  eventDetails?: Record<string, EventDetailState>;
}

/** The flags that are open over the event lane, by id. */
export class EventDetailCollectionData implements FlagPoleCollection<EventDetailData>, IPersistConfiguration {
  readonly poleType = FlagPoleType.EventDetail;
  readonly added = new Signal<[eventDetail: EventDetailData]>();
  readonly removed = new Signal<[id: string]>();
  readonly changed = new Signal();
  readonly selectedEventsChanged = new Signal();
  readonly highlightedEventsChanged = new Signal();

  protected _dataModel!: DataModel;
  private readonly items = new Map<string, EventDetailData>();
  private readonly log = trendLog(this.logger);

  constructor(private readonly logger: TrendLogger) {}

  initialize(dataModel: DataModel): void {
    this._dataModel = dataModel;
    // The cache has already changed when this is raised, so a flag that reads its span again gets
    // the new events.
    dataModel.events.eventDataReplaced.add((range) => this.checkAndUpdateEventDetailLists(range));
    dataModel.trendLayout.addSignalListener('bottomLaneHeight', (_name, height: number) => {
      // Closes pinned flags too, and they do not reopen when the lane gets its height back.
      if (height === 0) this.removeAll();
    });
  }

  item(id: string): EventDetailData | null {
    return this.items.get(id) ?? null;
  }

  eventDetail(id: string): EventDetailData | null {
    return this.item(id);
  }

  get count(): number {
    return this.items.size;
  }

  /** Opens a flag for the events between start and end, if there are any, in place of those not pinned. */
  add(date: number, startDate: number, endDate: number): EventDetailData | null {
    const events = this._dataModel.events.eventsInRange([startDate, endDate]);
    const unpinned = [...this.items.values()].filter((item) => !item.isPinned);
    // Removes without `changed`, so that closing several flags and opening another raises it just
    // once, below.
    for (const item of unpinned) this.removeADataModel(item.id);

    const eventDetail = events.length > 0 ? this.open(events, date, startDate, endDate) : null;
    // A span without events still closes the unpinned flags, which counts as a change; if nothing
    // closed or opened, listeners hear nothing.
    if (unpinned.length > 0 || eventDetail) this.fireChanged();
    return eventDetail;
  }

  /** Stores an event detail without announcing it. */
  createADataModel(
    id: string = guid(),
    date: number | null = null,
    startDate = date ?? 0,
    endDate = startDate,
  ): EventDetailData | null {
    // The flag that already has the id stays as it is, and callers must expect null.
    if (this.items.has(id)) {
      this.log.error`Duplicate id detected.`;
      return null;
    }
    const eventDetail = new EventDetailData(this, this.logger, id);
    eventDetail.date = date;
    // Without a span both ends fall on the date, so a date of 500 gives [500, 500]; without a date
    // as well, both are 0.
    eventDetail.setSelectAreaRange([startDate, endDate]);
    this.items.set(id, eventDetail);
    return eventDetail;
  }

  removeAll(): void {
    // Goes through a copy of the ids and raises `removed` and `changed` for each flag.
    for (const id of [...this.items.keys()]) this.remove(id);
  }

  remove(id: string): boolean {
    if (!this.items.has(id)) return false;
    this.removeADataModel(id);
    this.fireChanged();
    return true;
  }

  /** Raises `removed` but not `changed`. */
  removeADataModel(id: string): void {
    // Deletes first, so a listener of `removed` no longer finds the flag; an unknown id raises
    // nothing.
    if (this.items.delete(id)) this.fireRemoved(id);
  }

  getEventDetailRanges(): [start: number, end: number][] {
    return Array.from(this.items.values(), (item) => item.getSelectAreaRange());
  }

  fireAdded(eventDetail: EventDetailData): void {
    this.added.dispatch(eventDetail);
  }

  fireRemoved(id: string): void {
    this.removed.dispatch(id);
  }

  fireChanged(): void {
    this.changed.dispatch();
  }

  fireSelectedEventsChanged(): void {
    this.selectedEventsChanged.dispatch();
  }

  fireHighlightedEventsChanged(): void {
    this.highlightedEventsChanged.dispatch();
  }

  /** At most one for each event detail: the highlighted event before the selected one. */
  getSelectedEventIds(): TrendEvent['id'][] {
    // With one flag highlighting 7 and selecting 5, a second only selecting 6 and a third with
    // neither, the result is [7, 6].
    return Array.from(this.items.values(), (item) => item.highlightedEventId ?? item.selectedEventId).filter(
      (id) => id != null,
    );
  }

  checkAndUpdateEventDetailLists(range: [start: number, end: number]): void {
    // The check itself raises `updated` on each flag the range meets, so it has to run for all of
    // them; stopping at the first hit would leave the others with old lists.
    const updated = [...this.items.values()].filter((item) => item.checkAndUpdateEventList(range));
    if (updated.length > 0) this.fireSelectedEventsChanged();
  }

  loadConfiguration(state: EventDetailCollectionState | null): void {
    for (const [id, entry] of Object.entries(state?.eventDetails ?? {})) {
      const eventDetail = this.createADataModel(id, entry.date, ...(entry.selectAreaRange ?? []));
      if (!eventDetail) continue;
      // Comes before `added`, so that listeners find the flag pinned and with its selection.
      eventDetail.loadConfiguration(entry);
      this.fireAdded(eventDetail);
    }
  }

  saveConfiguration(): EventDetailCollectionState {
    const pinned = [...this.items.values()].filter((item) => item.isPinned);
    return {
      eventDetails: Object.fromEntries(pinned.map((item) => [item.persistName, item.saveConfiguration()])),
    };
  }

  get persistName(): string {
    return 'EventDetailCollection';
  }

  private open(
    events: TrendEvent[],
    date: number,
    startDate: number,
    endDate: number,
  ): EventDetailData | null {
    const single = events.length === 1 ? events[0] : undefined;
    // A lone event draws the flag to its own time: opened at 500 with a single event at 480, it
    // stands at 480.
    const eventDetail = this.createADataModel(guid(), single?.timestamp ?? date, startDate, endDate);
    if (!eventDetail) return null;
    // The flag is stored by now, so listeners of the `selectedEventsChanged` raised here for a
    // lone event find its id, although `added` is still to come.
    eventDetail.selectedEventId = single?.id ?? null;
    eventDetail.isSingleShown = single != null;
    this.fireAdded(eventDetail);
    return eventDetail;
  }
}
