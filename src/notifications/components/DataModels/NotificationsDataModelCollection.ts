/*
 * Holds the page of notifications between the server and the host. Answers come in through
 * `consumeResponse`, which updates the notifications by cookie, then the counts and the view, and
 * reports the page if either of the last two calls for it. Wishes of the host go the other way:
 * paging and filter setters record the new state first and then ask the data accessor. The filter
 * tabs are set once, and their counts arrive separately through `updateFilterCount`.
 */
import type { FilterTabDefinition, PointDataItem } from '#notifications/interfaces/definitions.ts';
import { Events } from '#notifications/interfaces/IConstants.ts';
import type { NotificationListEvent } from '#notifications/interfaces/NotificationListEvent.ts';
import type { PointValueOperations } from '#notifications/interfaces/services.ts';
import {
  type Notif,
  type NotifActionType,
  type NotifCounts,
  NotifCountType,
  type NotifSubscribeResponse,
  type NotifView,
} from '#services/wire/generated/Notification.js';
import type { DataModels, NotificationListUpdate } from './DataModels.ts';
import { joinFilters } from './joinFilters.ts';
import { NotificationDataModel } from './NotificationDataModel.ts';

type FilterTab = Pick<FilterTabDefinition, 'label' | 'filterDef' | 'color'> & {
  /** Null until the server has counted: what isn't known must not read as no alarms. */
  count: number | null;
};

/** The page of notifications as the server last reported it, with the filter tabs over it. */
export class NotificationsDataModelCollection {
  /** What the operator reads for each field, by the field's name in lower case. */
  fieldLabels: ReadonlyMap<string, string> = new Map();
  /**
   * By cookie, in the order of first arrival; the place on the page is in each notification's
   * `position`.
   */
  private readonly notifications = new Map<string, NotificationDataModel>();
  private _pointData: PointDataItem[] = [];

  /** The page last asked for, or reported since then. The host gives a reported page back, and that is no request. */
  view: Readonly<NotifView> = { position: 0, size: 5 };
  /**
   * Set while an answer is taken in and cleared by the report, so that new counts and a new view
   * together make one event.
   */
  private isPageEventDue = false;
  /**
   * The keys also decide which kinds are counted at all; counts of other kinds are ignored.
   */
  private readonly filteredCounts: Record<NotifCountType, number> = {
    [NotifCountType.NOTIFCOUNTTYPE_UNACKED]: 0,
    [NotifCountType.NOTIFCOUNTTYPE_ACK]: 0,
    [NotifCountType.NOTIFCOUNTTYPE_SHELVED]: 0,
    [NotifCountType.NOTIFCOUNTTYPE_SUPPRESSED]: 0,
    [NotifCountType.NOTIFCOUNTTYPE_STALE]: 0,
    [NotifCountType.NOTIFCOUNTTYPE_EVENT]: 0,
  };

  private readonly filterTabs = new Map<string, FilterTab>();
  private _defaultFilterVal: string | undefined;
  private _currentFilterVal: string | undefined = '';
  private _baseFilter = '';

  constructor(
    private readonly dataModels: DataModels,
    private readonly pointDataService: PointValueOperations,
  ) {}

  /** A function of its own, since the cards keep it. */
  readonly actionNotifications = (
    cookies: string[],
    action: NotifActionType,
    onCompleteCb?: () => void,
  ): void => {
    // Without a data accessor nothing is sent, and `onCompleteCb` isn't called here either.
    this.dataModels.dataAccessor?.actionNotifications(cookies, action, onCompleteCb);
  };

  readonly signalEvent = (event: NotificationListEvent): void => {
    this.dataModels.signalEvent(event);
  };

  /** Takes over an answer of the server, which is always a whole page. */
  consumeResponse(response: NotifSubscribeResponse): NotificationListUpdate {
    this.processNotifications(response.notifications, response.fieldNames);
    this.updateNotificationCounts(response.notifCounts);
    this.updateView(response.view);
    // Comes after the counts and the view, because the report reads both.
    if (this.isPageEventDue) this.updatePagination();
    return { notifications: this.getNotifications() };
  }

  processNotifications(notifications: Notif[], fieldNames: string[]): void {
    const listed = new Set(notifications.map(({ cookie }) => cookie));
    // What the answer no longer lists: with 1, 2 and 3 held and 3 and 1 sent, cookie 2 goes.
    const gone = [...this.notifications.keys()].filter((cookie) => !listed.has(cookie));
    notifications.forEach((notification, position) => {
      this.updateNotification(notification, fieldNames, position);
    });
    for (const cookie of gone) this.removeNotification(cookie);
  }

  updateNotification(notification: Notif, fieldNames: string[], position: number): void {
    const { cookie } = notification;
    const held = this.notifications.get(cookie);
    // The object is kept for as long as its cookie stays on the page, so its point subscription
    // and those who hold it carry on.
    if (held) {
      held.update(notification, fieldNames, position);
      return;
    }
    const added = new NotificationDataModel(
      this.pointDataService,
      this._pointData,
      cookie,
      (changed) => this.dataModels.signalPointDataUpdate(changed),
      (errorType) => this.dataModels.signalErrorEvent(errorType),
    );
    // Entered before `initialise`, which can already subscribe points, so the notification is part
    // of the page by then.
    this.notifications.set(cookie, added);
    added.initialise(this.fieldLabels, notification, fieldNames, position);
  }

  removeNotification(cookie: string): void {
    const notification = this.notifications.get(cookie);
    // Ends the live values at the server before the notification is disposed of and forgotten.
    notification?.disconnect();
    notification?.dispose();
    this.notifications.delete(cookie);
  }

  updateView(view: NotifView | null): void {
    if (!view) return;
    this.view = view;
    // Due even if the view is the same as before; null, by contrast, means that the server
    // reported none.
    this.isPageEventDue = true;
  }

  /** Moves the page; the new one comes with the server's next answer. */
  changePage(itemOffset: number): void {
    // The host gives back each page it is told of. Without this comparison every report would
    // cause a request, and that another report.
    if (itemOffset !== this.view.position) this.requestView(itemOffset, this.view.size);
  }

  get viewPosition(): number {
    return this.view.position;
  }

  get viewSize(): number {
    return this.view.size;
  }

  /** Asks for a first page of another size. */
  set viewSize(size: number) {
    // `size > 0` also turns away NaN, which would otherwise differ from every size and be
    // requested.
    if (size > 0 && size !== this.view.size) this.requestView(0, size);
  }

  updatePagination(): void {
    // Cleared before the event goes out, since listeners may call back into this collection.
    // `DataModels` also calls this when an error is over, with no flag set.
    this.isPageEventDue = false;
    this.signalEvent({
      name: Events.ChangeEvent,
      details: {
        itemOffset: this.viewPosition,
        pageSize: this.viewSize,
        totalItems: this.totalFilteredNotifications,
      },
    });
  }

  /** A kind that is left out keeps its count. */
  updateNotificationCounts(receivedNotifCounts: NotifCounts[]): void {
    // Only the total is compared, as the report carries nothing else: going from 3 and 4 to 4 and
    // 3 stays at 7 and is not reported.
    const before = this.totalFilteredNotifications;
    for (const { type, totalFilteredCount } of receivedNotifCounts) {
      if (type in this.filteredCounts) this.filteredCounts[type] = totalFilteredCount;
    }
    if (this.totalFilteredNotifications !== before) this.isPageEventDue = true;
  }

  get totalFilteredNotifications(): number {
    return sum(Object.values(this.filteredCounts));
  }

  /** From the bottom of the page to its top. */
  getNotifications(): NotificationDataModel[] {
    // Sorts a copy in descending order, so positions 0, 1, 2 come out as 2, 1, 0.
    return [...this.notifications.values()].sort((one, other) => (other.position ?? 0) - (one.position ?? 0));
  }

  set pointData(pointData: PointDataItem[]) {
    // Kept for notifications still to come, which get it on construction; those already held are
    // told one by one.
    this._pointData = pointData;
    for (const notification of this.notifications.values()) notification.pointData = pointData;
  }

  /** The first tabs stay; an empty list leaves them open. */
  set filters(filters: FilterTabDefinition[]) {
    if (this.filterTabs.size) return;
    for (const { name, label, filterDef, color, default: isDefault } of filters) {
      // Takes a boolean as well as a text in any case. If several tabs are marked, the last one is
      // the default.
      if (String(isDefault).toLowerCase() === 'true') this._defaultFilterVal = name;
      this.filterTabs.set(name, { label, filterDef, color, count: null });
    }
    // An empty list starts no counting but is still signalled below.
    if (filters.length) this.dataModels.dataAccessor?.initialiseCountsDataAccessor(filters);
    this.dataModels.signalFilterUpdate();
  }

  updateFilterCount(filter: FilterTabDefinition, receivedNotifCounts: NotifCounts[]): void {
    const tab = this.filterTabs.get(filter.name);
    if (!tab) return;
    // Replaces the tab's count with the sum over the kinds received: 3 and 1 make 4. An empty list
    // makes 0, which is known, unlike null.
    tab.count = sum(receivedNotifCounts.map(({ totalFilteredCount }) => totalFilteredCount));
    // The tabs hear of every count, even while the total has to wait for the others.
    this.dataModels.signalCountsUpdate();
    const counts = this.getFilterCounts();
    const known = counts.filter((count) => count !== null);
    // A total without one of the tabs would look complete.
    if (known.length < counts.length) return;
    this.signalEvent({
      name: Events.ChangeEvent,
      details: { totalNotificationCount: sum(known) },
      bubbles: true,
    });
  }

  getFilterVals(): string[] {
    return [...this.filterTabs.keys()];
  }

  getFilterDisplayNames(): string[] {
    return [...this.filterTabs.values()].map(({ label }) => label);
  }

  getFilterColors(): { name: string; color: string }[] {
    return [...this.filterTabs].map(([name, { color }]) => ({ name, color }));
  }

  getFilterCounts(): (number | null)[] {
    return [...this.filterTabs.values()].map(({ count }) => count);
  }

  get defaultFilterVal(): string | undefined {
    return this._defaultFilterVal;
  }

  get currentFilterVal(): string | undefined {
    return this._currentFilterVal;
  }

  /** Shows the first page of another tab. */
  set currentFilterVal(name: string | undefined) {
    if (name === this._currentFilterVal) return;
    this._currentFilterVal = name;
    // Set before the request, so that the host's call for page 0 after a change of tab isn't taken
    // as another move.
    this.view = { ...this.view, position: 0 };
    // The second argument is true for a new tab and false for a new base filter, which leaves
    // `view` as it is.
    this.dataModels.dataAccessor?.updateSqlFilter(this.getFullSqlFilter(), true);
  }

  get baseFilter(): string {
    return this._baseFilter;
  }

  set baseFilter(baseFilter: string) {
    // Not compared with the old value: setting the same filter again still reaches the data
    // accessor.
    this._baseFilter = baseFilter;
    this.dataModels.dataAccessor?.updateSqlFilter(this.getFullSqlFilter(), false);
  }

  getFullSqlFilter(): string {
    // Base filter `x` and a tab filter `y` give `x and y`. A name that belongs to no tab adds
    // nothing.
    return joinFilters(this._baseFilter, this.filterTabs.get(this._currentFilterVal ?? '')?.filterDef);
  }

  disconnect(): void {
    // The notifications stay in the map; this ends their live values and not the page.
    for (const notification of this.notifications.values()) notification.disconnect();
  }

  dispose(): void {
    for (const notification of this.notifications.values()) notification.dispose();
  }

  private requestView(position: number, size: number): void {
    // Recorded before the server answers, so that asking for the same page again sends nothing.
    // The view in a later answer replaces it.
    this.view = { position, size };
    this.dataModels.dataAccessor?.updateView(position, size);
  }
}

/**
 * Starts from 0, so that no counts at all add up to 0 instead of throwing.
 */
function sum(counts: number[]): number {
  return counts.reduce((total, count) => total + count, 0);
}
