/*
 * Keeps the count of one filter tab current through a subscription whose page size is 0. The
 * current filter lives in one field, read both when subscribing and when changing a running
 * subscription. Counts from the answers go to the shared notifications collection under this tab.
 */
import type { FilterTabDefinition } from '#notifications/interfaces/definitions.ts';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import type {
  NotifFilter,
  NotifSubscribeResponse,
  NotifSubscribeType,
} from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { DataModels } from './DataModels/DataModels.ts';
import { KeptSubscription } from './KeptSubscription.ts';
import { isAccepted } from './subscriptionAnswers.ts';

const NO_NOTIFICATIONS = { position: 0, size: 0 };

/** Has the server count what one filter tab would show: a subscription to a page without notifications. */
export class TabCount {
  private readonly subscription: KeptSubscription;

  constructor(
    private readonly dataModels: DataModels,
    private readonly service: NotificationOperations,
    private readonly tab: FilterTabDefinition,
    private readonly fields: string[],
    private readonly type: NotifSubscribeType,
    private filter: Fields<NotifFilter>,
  ) {
    this.subscription = new KeptSubscription(dataModels, {
      // A renewal reads the filter as it is at that moment, so it asks for the places chosen last
      // and not for those given at construction.
      renew: () => this.subscribe(),
      onAnswer: (answer) => this.onAnswer(answer),
    });
  }

  subscribe(): void {
    const { service, fields, type, filter } = this;
    this.subscription.open(
      service,
      service.createNotifSubscription(fields, type, NO_NOTIFICATIONS, undefined, filter),
    );
  }

  /** Counts in other equipment or assets. */
  changePlaces(places: Fields<NotifFilter>): void {
    // The tab's own base filter comes after the spread, so it wins over one in the new places.
    // Storing the result before the change lets a later renewal use it too.
    this.filter = { ...places, baseFilter: this.filter.baseFilter };
    this.subscription.change({ filter: this.filter });
  }

  close(): void {
    this.subscription.close();
  }

  private onAnswer(answer: NotifSubscribeResponse): void {
    // An empty refusal counts nothing, which is not the same as none.
    if (!isAccepted(answer) && !answer.notifCounts.length) return;
    this.dataModels.notificationsDataModelCollection.updateFilterCount(this.tab, answer.notifCounts);
  }
}
