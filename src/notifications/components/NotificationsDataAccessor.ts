import { TimeoutError, take, timeout } from 'rxjs';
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
import { ignoreFailure } from '#services/services/ignoreFailure.ts';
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
import { KeptSubscription } from './KeptSubscription.ts';
import { NotificationUtils } from './NotificationUtils.ts';
import { isAccepted } from './subscriptionAnswers.ts';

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
  private _countsDataAccessor: CountsDataAccessor | undefined;
  private readonly subscription: KeptSubscription;

  constructor(
    private readonly _dataModels: DataModels,
    private readonly _notificationService: NotificationOperations,
    private readonly _eventManagerService: NotificationOperations,
  ) {
    this.subscription = new KeptSubscription(_dataModels, {
      renew: () => this.createNotifSubscription(),
      onAnswer: (answer, isCurrent) => this.onAnswer(answer, isCurrent),
      onState: (state) => _dataModels.signalState(state),
    });
  }

  get service(): NotificationOperations {
    return NotificationUtils.isEventNotificationType(this._subscribedType ?? this._notificationType)
      ? this._eventManagerService
      : this._notificationService;
  }

  /** Asks for the page as everything stands now. */
  createNotifSubscription(): void {
    const type = this._notificationType;
    const fieldNames = this.getFieldsFromColumn();
    const { filterRequest } = this;
    this._subscribedType = type;
    this.subscription.open(
      this.service,
      this.service.createNotifSubscription(fieldNames, type, this.view, this.sortRequest, filterRequest),
    );
    this._countsDataAccessor?.startFilterCountSubscriptions(filterRequest, fieldNames, type);
  }

  /** What is left out stays as it is. */
  updateNotifSubscription(
    view?: Fields<NotifView>,
    sort?: Fields<NotifSort>,
    filter?: Fields<NotifFilter>,
  ): void {
    this.subscription.change({ view, sort, filter });
  }

  /** Gives up whatever there is and asks anew. */
  reload(): void {
    this.subscription.restart();
  }

  deleteNotifSubscription(): void {
    // The server may know which one is meant before the page does.
    if (this.subscription.status === SubscriptionStatus.Requested) {
      ignoreFailure(this.service.deleteNotifSubscription(undefined).pipe(take(1)));
    }
    this.subscription.close();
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
      this.subscription.status === SubscriptionStatus.Inactive &&
      this._notificationType !== NotifSubscribeType.NOTIFSUBSCRIBETYPE_UNKNOWN &&
      this._columns.length > 0 &&
      this._listItemTemplate !== '' &&
      this._filterScope !== undefined;
    if (isReady) this.createNotifSubscription();
  }

  getFieldsFromColumn(): string[] {
    return this._columns.map(({ name }) => name);
  }

  /** Completes once. The answer says nothing of the outcome, which shows with the next page; nor does a refusal. */
  actionNotifications(cookies: string[], action: NotifActionType, onCompleteCb = () => {}): void {
    this.service
      .actionNotifications(cookies, action)
      .pipe(take(1), timeout(KeepAliveIntervalMs))
      .subscribe({
        next: () => this._dataModels.signalAnswer(),
        complete: onCompleteCb,
        error: (error) => {
          if (error instanceof TimeoutError) this._dataModels.signalErrorEvent(ErrorType.DisconnectError);
          onCompleteCb();
        },
      });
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
  }

  dispose(): void {
    this.subscription.close();
    this._countsDataAccessor?.deleteCountsSubscriptions();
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
    if (this._filterScope === FilterScope.Equipment) this.updateEquipmentFilters(names);
  }

  set entityFilters(names: string[]) {
    if (holdsSameNames(names, this._entityFilters)) return;
    this._entityFilters = names;
    if (this._filterScope === FilterScope.Asset) this.updateEntityFilters(names);
  }

  /** One of `FilterScope`, in any case. It counts from the next subscription on. */
  set filterScope(value: string) {
    const scope = Object.values(FilterScope).find((known) => known === value.toLowerCase());
    this._filterScope = scope ?? this._filterScope;
    this.startSubscribeIfReady();
  }

  private get view(): NotifView {
    return this._dataModels.notificationsDataModelCollection.view;
  }

  private get sortRequest(): Fields<NotifSort> | undefined {
    return this._sort && this._sortDirection ? { value: `${this._sort} ${this._sortDirection}` } : undefined;
  }

  private get filterRequest(): Fields<NotifFilter> {
    const baseFilter = { filter: this._dataModels.notificationsDataModelCollection.getFullSqlFilter() };
    switch (this._filterScope) {
      case FilterScope.Equipment:
        return { baseFilter, equipmentFilters: { filters: this._equipmentFilters } };
      case FilterScope.Asset:
        return { baseFilter, entityFilters: { filters: this._entityFilters } };
      default:
        return { baseFilter };
    }
  }

  private sendSort(): void {
    const { sortRequest } = this;
    if (sortRequest?.value) this.updateSort(sortRequest.value);
  }

  private updatePlaces(filter: Fields<NotifFilter>): void {
    this.updateNotifSubscription(undefined, undefined, filter);
    this._countsDataAccessor?.updateFilterCountsSubscription(filter);
  }

  private onAnswer(answer: NotifSubscribeResponse, isCurrent: boolean): void {
    // An empty refusal is no page: the operator would read that there are no alarms.
    if (!isAccepted(answer) && !answer.notifications.length) return;
    // An old page must not take the host back to where it was.
    const page = isCurrent ? answer : { ...answer, view: null, notifCounts: [] };
    this._dataModels.signalUpdate(this._dataModels.notificationsDataModelCollection.consumeResponse(page));
  }
}

function holdsSameNames(names: string[], held: string[]): boolean {
  return names.length === held.length && names.every((name) => held.includes(name));
}
