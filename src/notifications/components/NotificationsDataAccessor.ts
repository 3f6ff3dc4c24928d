import { map, type Observable, Subject, take, takeUntil } from 'rxjs';
import type { ColumnDefinition, FilterTabDefinition } from '#notifications/interfaces/definitions.ts';
import {
  ErrorType,
  FilterScope,
  KeepAliveIntervalMs,
  NotificationType,
  SortDirection,
} from '#notifications/interfaces/IConstants.ts';
import { SubscriptionStatus } from '#notifications/interfaces/SubscriptionStatus.ts';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import {
  type NotifActionType,
  type NotifFilter,
  type NotifSort,
  type NotifSubscribeResponse,
  NotifSubscribeType,
  type NotifView,
} from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { CountsDataAccessor } from './CountsDataAccessor.ts';
import type { DataModels } from './DataModels/DataModels.ts';
import { NotificationUtils } from './NotificationUtils.ts';
import { reportSilence } from './reportSilence.ts';
import { cancelLate, isAccepted, subscriptionIdOf, wholeAnswer } from './subscriptionAnswers.ts';

interface PendingNotifUpdate {
  view?: Fields<NotifView>;
  sort?: Fields<NotifSort>;
  filter?: Fields<NotifFilter>;
}

const SUBSCRIBE_TYPES: Readonly<Record<string, NotifSubscribeType>> = {
  [NotificationType.Alarms]: NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS,
  [NotificationType.SystemAlarms]: NotifSubscribeType.NOTIFSUBSCRIBETYPE_SYSTEMALARMS,
  [NotificationType.Alerts]: NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALERTS,
  [NotificationType.Messages]: NotifSubscribeType.NOTIFSUBSCRIBETYPE_MESSAGES,
  [NotificationType.AllAlarms]: NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALLALARMS,
  [NotificationType.Recommendations]: NotifSubscribeType.NOTIFSUBSCRIBETYPE_RECOMMENDATIONS,
  [NotificationType.LocalEvents]: NotifSubscribeType.NOTIFSUBSCRIBETYPE_LOCALEVENTS,
  [NotificationType.GlobalEvents]: NotifSubscribeType.NOTIFSUBSCRIBETYPE_GLOBALEVENTS,
};

const SORT_DIRECTIONS: Readonly<Record<string, string>> = {
  [SortDirection.Ascending]: SortDirection.Asc,
  [SortDirection.Descending]: SortDirection.Desc,
};

/** Keeps one page of notifications subscribed, as the element's attributes ask for it. */
export class NotificationsDataAccessor {
  private _subscriptionId: string | undefined;
  private _subscriptionStatus: SubscriptionStatus = SubscriptionStatus.Inactive;
  private _notificationType: NotifSubscribeType = NotifSubscribeType.NOTIFSUBSCRIBETYPE_UNKNOWN;
  /** The type of the latest subscription; a type set later counts from the next one on. */
  private _subscribedType: NotifSubscribeType | undefined;
  private _sort = '';
  private _sortDirection = '';
  private _columns: ColumnDefinition[] = [];
  private _equipmentFilters: string[] = [];
  private _entityFilters: string[] = [];
  private _listItemTemplate = '';
  private _filterScope: FilterScope | undefined;
  private _keepAliveIntervalId: ReturnType<typeof setInterval> | undefined;
  /** What was asked for while there was no subscription to change. */
  private _pendingUpdate: PendingNotifUpdate | null = null;
  private _countsDataAccessor: CountsDataAccessor | undefined;
  private readonly disposed = new Subject<void>();

  constructor(
    private readonly _dataModels: DataModels,
    private readonly _notificationService: NotificationOperations,
    private readonly _eventManagerService: NotificationOperations,
  ) {}

  get service(): NotificationOperations {
    return NotificationUtils.isEventNotificationType(this._subscribedType ?? this._notificationType)
      ? this._eventManagerService
      : this._notificationService;
  }

  get subscriptionStatus(): SubscriptionStatus {
    return this._subscriptionStatus;
  }

  createNotifSubscription(): void {
    const collection = this._dataModels.notificationsDataModelCollection;
    const type = this._notificationType;
    const fieldNames = this.getFieldsFromColumn();
    const filter: Fields<NotifFilter> = {
      baseFilter: { filter: collection.getFullSqlFilter() },
      ...(this._filterScope === FilterScope.Equipment && {
        equipmentFilters: { filters: this._equipmentFilters },
      }),
      ...(this._filterScope === FilterScope.Asset && { entityFilters: { filters: this._entityFilters } }),
    };
    const view = {
      position: collection.viewPosition,
      size: collection.viewSize,
      ...this._pendingUpdate?.view,
    };
    // This request says all that was waiting; sent later, it would bring an old sort or filter back.
    this._pendingUpdate = null;
    this._subscriptionStatus = SubscriptionStatus.Requested;
    this._subscribedType = type;
    this.service
      .createNotifSubscription(fieldNames, type, view, this.sortRequest, filter)
      .pipe(
        map(wholeAnswer),
        cancelLate(this.service),
        reportSilence(() => this._dataModels.signalErrorEvent(ErrorType.FailedToConnectError)),
        takeUntil(this.disposed),
      )
      .subscribe({
        next: (answer) => this.onAnswer(answer),
        error: () => {
          this.forgetSubscription();
          this.signalDisconnect();
        },
        complete: () => this.forgetSubscription(),
      });
    this._countsDataAccessor?.startFilterCountSubscriptions(filter, fieldNames, type);
  }

  /** What is left out stays as it is. */
  updateNotifSubscription(
    view?: Fields<NotifView>,
    sort?: Fields<NotifSort>,
    filter?: Fields<NotifFilter>,
  ): void {
    if (this._subscriptionStatus === SubscriptionStatus.Active) {
      this.send(this.service.updateNotifSubscription(this._subscriptionId, view, sort, filter));
      return;
    }
    const pending = this._pendingUpdate ?? {};
    this._pendingUpdate = {
      view: view ? { ...pending.view, ...view } : pending.view,
      sort: sort ?? pending.sort,
      filter: filter ? { ...pending.filter, ...filter } : pending.filter,
    };
  }

  keepAliveNotifSubscription(): void {
    if (this._subscriptionStatus !== SubscriptionStatus.Active) return;
    this.send(this.service.keepAliveNotifSubscription(this._subscriptionId));
  }

  deleteNotifSubscription(): void {
    if (this._subscriptionStatus === SubscriptionStatus.Inactive) return;
    clearInterval(this._keepAliveIntervalId);
    this.service
      .deleteNotifSubscription(this._subscriptionId)
      .pipe(take(1))
      .subscribe({
        next: (answer) => this.checkStatus(answer),
        error: () => this.signalDisconnect(),
      });
    this._countsDataAccessor?.deleteCountsSubscriptions();
  }

  initialiseCountsDataAccessor(filters: FilterTabDefinition[]): void {
    this._countsDataAccessor ??= new CountsDataAccessor(
      this._dataModels,
      this._notificationService,
      this._eventManagerService,
      filters,
    );
  }

  startSubscribeIfReady(): void {
    const isReady =
      this._subscriptionStatus === SubscriptionStatus.Inactive &&
      this._notificationType !== NotifSubscribeType.NOTIFSUBSCRIBETYPE_UNKNOWN &&
      this._columns.length > 0 &&
      this._listItemTemplate !== '' &&
      this._filterScope !== undefined;
    if (isReady) this.createNotifSubscription();
  }

  getFieldsFromColumn(): string[] {
    return this._columns.map(({ name }) => name);
  }

  /** A refusal is not reported: the card goes on showing the state that the server gives it. */
  actionNotifications(cookies: string[], action: NotifActionType): void {
    this.service
      .actionNotifications(cookies, action)
      .pipe(
        take(1),
        reportSilence(() => this.signalDisconnect()),
      )
      .subscribe({ error: () => {} });
  }

  updateView(position: number, size: number): void {
    this.updateNotifSubscription({ position, size });
  }

  updateSort(value: string): void {
    this.updateNotifSubscription(undefined, { value });
  }

  updateSqlFilter(value: string, resetView: boolean): void {
    this.updateNotifSubscription(resetView ? { position: 0 } : undefined, undefined, {
      baseFilter: { filter: value },
    });
  }

  updateEquipmentFilters(filters: string[]): void {
    this.updatePlaces({ equipmentFilters: { filters } });
  }

  updateEntityFilters(filters: string[]): void {
    this.updatePlaces({ entityFilters: { filters } });
  }

  disconnect(): void {
    this.deleteNotifSubscription();
    this._countsDataAccessor?.disconnect();
  }

  dispose(): void {
    this.disposed.next();
    this.forgetSubscription();
    this._countsDataAccessor?.dispose();
  }

  /** One of `NotificationType`, in any case; any other text leaves the type as it was. */
  set notificationType(value: string) {
    this._notificationType = SUBSCRIBE_TYPES[value.toLowerCase()] ?? this._notificationType;
    this.startSubscribeIfReady();
  }

  set listItemTemplate(value: string) {
    this._listItemTemplate = value;
    this.startSubscribeIfReady();
  }

  set sort(value: string) {
    if (value === this._sort) return;
    this._sort = value;
    this.sendSort();
  }

  set sortDirection(value: string) {
    const direction = SORT_DIRECTIONS[value.toLowerCase()] ?? this._sortDirection;
    if (direction === this._sortDirection) return;
    this._sortDirection = direction;
    this.sendSort();
  }

  set columns(columns: ColumnDefinition[]) {
    this._columns = columns;
    this.updateFieldLabelsFromColumns();
    this.startSubscribeIfReady();
  }

  updateFieldLabelsFromColumns(): void {
    this._dataModels.notificationsDataModelCollection.fieldLabels = new Map(
      this._columns.map(({ name, label }) => [name.toLowerCase(), label]),
    );
  }

  set equipmentFilters(names: string[]) {
    if (holdsSameNames(names, this._equipmentFilters)) return;
    this._equipmentFilters = names;
    if (this.isSubscribedIn(FilterScope.Equipment)) this.updateEquipmentFilters(names);
  }

  set entityFilters(names: string[]) {
    if (holdsSameNames(names, this._entityFilters)) return;
    this._entityFilters = names;
    if (this.isSubscribedIn(FilterScope.Asset)) this.updateEntityFilters(names);
  }

  /** One of `FilterScope`, in any case. It counts from the next subscription on. */
  set filterScope(value: string) {
    const scope = Object.values(FilterScope).find((known) => known === value.toLowerCase());
    this._filterScope = scope ?? this._filterScope;
    this.startSubscribeIfReady();
  }

  private get sortRequest(): Fields<NotifSort> | undefined {
    return this._sort && this._sortDirection ? { value: `${this._sort} ${this._sortDirection}` } : undefined;
  }

  private sendSort(): void {
    const { sortRequest } = this;
    if (!sortRequest?.value || this._subscriptionStatus === SubscriptionStatus.Inactive) return;
    this.updateSort(sortRequest.value);
  }

  private isSubscribedIn(scope: FilterScope): boolean {
    return this._filterScope === scope && this._subscriptionStatus !== SubscriptionStatus.Inactive;
  }

  private updatePlaces(filter: Fields<NotifFilter>): void {
    this.updateNotifSubscription(undefined, undefined, filter);
    this._countsDataAccessor?.updateFilterCountsSubscription(filter);
  }

  private onAnswer(answer: NotifSubscribeResponse): void {
    const isUsable = this.checkStatus(answer) || answer.notifications.length > 0;
    const subscriptionId = subscriptionIdOf(answer);
    if (this._subscriptionStatus !== SubscriptionStatus.Active && subscriptionId) {
      this._subscriptionId = subscriptionId;
      this._subscriptionStatus = SubscriptionStatus.Active;
      this._keepAliveIntervalId = setInterval(() => this.keepAliveNotifSubscription(), KeepAliveIntervalMs);
    }
    // An empty refusal is no page: the operator would read that there are no alarms.
    if (isUsable) {
      const update = this._dataModels.notificationsDataModelCollection.consumeResponse(answer);
      this._dataModels.signalUpdate(update);
    }
    this.sendPendingUpdate();
  }

  private sendPendingUpdate(): void {
    if (!this._pendingUpdate || this._subscriptionStatus !== SubscriptionStatus.Active) return;
    const { view, sort, filter } = this._pendingUpdate;
    this._pendingUpdate = null;
    this.updateNotifSubscription(view, sort, filter);
  }

  /** Sends a request whose answer says only whether the server accepts it. */
  private send(answers: Observable<NotifSubscribeResponse>): void {
    answers
      .pipe(
        take(1),
        reportSilence(() => this.signalDisconnect()),
      )
      .subscribe({
        next: (answer) => this.checkStatus(answer),
        error: () => this.signalDisconnect(),
      });
  }

  private checkStatus(answer: NotifSubscribeResponse): boolean {
    const accepted = isAccepted(answer);
    if (!accepted) this.signalDisconnect();
    return accepted;
  }

  private signalDisconnect(): void {
    this._dataModels.signalErrorEvent(ErrorType.DisconnectError);
  }

  private forgetSubscription(): void {
    clearInterval(this._keepAliveIntervalId);
    this._subscriptionId = undefined;
    this._subscriptionStatus = SubscriptionStatus.Inactive;
  }
}

function holdsSameNames(names: string[], held: string[]): boolean {
  return names.length === held.length && names.every((name) => held.includes(name));
}
