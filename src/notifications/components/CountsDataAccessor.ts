import { map, merge, Subject, take, takeUntil } from 'rxjs';
import type { FilterTabDefinition } from '#notifications/interfaces/definitions.ts';
import { ErrorType, KeepAliveIntervalMs } from '#notifications/interfaces/IConstants.ts';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { ignoreFailure } from '#services/services/ignoreFailure.ts';
import {
  type NotifFilter,
  type NotifSubscribeResponse,
  NotifSubscribeType,
} from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { DataModels } from './DataModels/DataModels.ts';
import { joinFilters } from './DataModels/joinFilters.ts';
import { NotificationUtils } from './NotificationUtils.ts';
import { reportSilence } from './reportSilence.ts';
import { cancelLate, isAccepted, subscriptionIdOf, wholeAnswer } from './subscriptionAnswers.ts';

interface CountSubscription {
  tab: FilterTabDefinition;
  filter: Fields<NotifFilter>;
  /** The filter changed before the server had answered. */
  isFilterPending?: boolean;
  /** Absent until the server has answered. */
  id?: string;
  keepAliveTimer?: ReturnType<typeof setInterval>;
}

/** Has the server count what each filter tab would show: subscriptions to pages without notifications. */
export class CountsDataAccessor {
  private notificationType: NotifSubscribeType = NotifSubscribeType.NOTIFSUBSCRIBETYPE_UNKNOWN;
  private subscriptions: CountSubscription[] = [];
  private readonly deleted = new Subject<void>();

  constructor(
    private readonly dataModels: DataModels,
    private readonly notificationService: NotificationOperations,
    private readonly eventManagerService: NotificationOperations,
    private readonly filters: FilterTabDefinition[],
  ) {}

  get service(): NotificationOperations {
    return NotificationUtils.isEventNotificationType(this.notificationType)
      ? this.eventManagerService
      : this.notificationService;
  }

  /** Takes the place of the counts of an earlier list. */
  startFilterCountSubscriptions(
    notificationFilter: Fields<NotifFilter>,
    fields: string[],
    notificationType: NotifSubscribeType,
  ): void {
    this.deleteCountsSubscriptions();
    this.notificationType = notificationType;
    const places = placesOf(notificationFilter);
    const { baseFilter } = this.dataModels.notificationsDataModelCollection;
    for (const tab of this.filters) {
      const filter = { ...places, baseFilter: { filter: joinFilters(baseFilter, tab.filterDef) } };
      const subscription: CountSubscription = { tab, filter };
      this.subscriptions.push(subscription);
      this.service
        .createNotifSubscription(fields, notificationType, { position: 0, size: 0 }, undefined, filter)
        .pipe(
          map(wholeAnswer),
          cancelLate(this.service),
          reportSilence(() => this.dataModels.signalErrorEvent(ErrorType.FailedToConnectError)),
          takeUntil(this.deleted),
        )
        .subscribe({
          next: (answer) => this.onAnswer(subscription, answer),
          error: () => this.signalDisconnect(),
        });
    }
  }

  /** Counts in other equipment or assets. */
  updateFilterCountsSubscription(filter: Fields<NotifFilter>): void {
    const places = placesOf(filter);
    for (const subscription of this.subscriptions) {
      subscription.filter = { ...places, baseFilter: subscription.filter.baseFilter };
      subscription.isFilterPending = true;
    }
    this.sendPendingFilters();
  }

  keepAliveCountSubscription(id: string): void {
    ignoreFailure(
      this.service.keepAliveNotifSubscription(id).pipe(
        take(1),
        reportSilence(() => this.signalDisconnect()),
      ),
    );
  }

  deleteCountsSubscriptions(): void {
    const { subscriptions } = this;
    this.forgetSubscriptions();
    for (const { id } of subscriptions) {
      if (id) ignoreFailure(this.service.deleteNotifSubscription(id).pipe(take(1)));
    }
  }

  disconnect(): void {
    this.deleteCountsSubscriptions();
  }

  dispose(): void {
    this.forgetSubscriptions();
  }

  private onAnswer(subscription: CountSubscription, answer: NotifSubscribeResponse): void {
    const accepted = isAccepted(answer);
    if (!accepted) this.signalDisconnect();
    const id = subscriptionIdOf(answer);
    if (id && !subscription.id) {
      subscription.id = id;
      subscription.keepAliveTimer = setInterval(
        () => this.keepAliveCountSubscription(id),
        KeepAliveIntervalMs,
      );
      this.sendPendingFilters();
    }
    // An empty refusal counts nothing, which is not the same as none.
    if (accepted || answer.notifCounts.length) {
      const collection = this.dataModels.notificationsDataModelCollection;
      collection.updateFilterCount(subscription.tab, answer.notifCounts);
    }
  }

  private sendPendingFilters(): void {
    const updates = this.subscriptions
      .filter(({ id, isFilterPending }) => id && isFilterPending)
      .map((subscription) => {
        subscription.isFilterPending = false;
        const { id, filter } = subscription;
        return this.service.updateNotifSubscription(id, undefined, undefined, filter).pipe(take(1));
      });
    merge(...updates)
      .pipe(reportSilence(() => this.signalDisconnect()))
      .subscribe({
        next: (answer) => {
          if (!isAccepted(answer)) this.signalDisconnect();
        },
        error: () => this.signalDisconnect(),
      });
  }

  private signalDisconnect(): void {
    this.dataModels.signalErrorEvent(ErrorType.DisconnectError);
  }

  private forgetSubscriptions(): void {
    this.deleted.next();
    for (const { keepAliveTimer } of this.subscriptions) clearInterval(keepAliveTimer);
    this.subscriptions = [];
  }
}

function placesOf({ equipmentFilters, entityFilters }: Fields<NotifFilter>): Fields<NotifFilter> {
  return { equipmentFilters, entityFilters };
}
