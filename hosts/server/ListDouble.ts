/*
 * Builds the data side of a notification list on a recording bus, so that a test can act as page
 * and server in turn. The constructor ties models, accessor and default services to one bus, then
 * records the events and page states that come out. A test sets the list up with subscribe,
 * answers the request that this returns, and later answers changes with follow. Requests are found
 * by reading back what the bus has recorded.
 */
import { DataModels } from '#notifications/components/DataModels/DataModels.ts';
import { NotificationsDataAccessor } from '#notifications/components/NotificationsDataAccessor.ts';
import type { NotificationListEvent } from '#notifications/interfaces/NotificationListEvent.ts';
import { PageState } from '#notifications/interfaces/PageState.ts';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { EventManagerService } from '#services/services/EventManagerService.ts';
import { NotificationService } from '#services/services/NotificationService.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import {
  NotifSubscribeFunction,
  NotifSubscribeRequest,
  NotifSubscribeResponse,
} from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { BusDouble, type RequestDouble } from './BusDouble.ts';

type RequestKind = 'SUBSCRIBE' | 'MODIFY' | 'KEEPALIVE' | 'CANCEL';

/** A list without its element, for tests that play its server. */
export class ListDouble {
  readonly dataModels: DataModels;
  readonly accessor: NotificationsDataAccessor;
  readonly events: NotificationListEvent[] = [];
  /** Names of the states that the page has had. */
  readonly states: (keyof typeof PageState | undefined)[] = [];

  /** @param notifications stands between the list and the bus */
  constructor(
    readonly bus = new BusDouble(),
    notifications: NotificationOperations = new NotificationService(bus),
  ) {
    // A caller that passes its own notifications should build them on this same bus, or their
    // requests won't be found by last and sent.
    this.dataModels = new DataModels(new SubscriptionService(bus));
    this.accessor = new NotificationsDataAccessor(
      this.dataModels,
      notifications,
      new EventManagerService(bus),
    );
    // Models and accessor need each other: the accessor is built with the models and only then
    // handed back to them.
    this.dataModels.initialise(this.accessor);
    this.dataModels.eventSubscriber.add((event) => this.events.push(event));
    const names = Object.keys(PageState) as (keyof typeof PageState)[];
    // Turns a state into its name by position, which holds only while PageState's values count
    // from 0 in the order of its keys.
    this.dataModels.stateSubscriber.add((state) => this.states.push(names[state]));
  }

  get collection() {
    return this.dataModels.notificationsDataModelCollection;
  }

  /** The kinds of error reported since the last look. */
  takeErrors(): string[] {
    // Empties the array in place, so events that aren't errors are dropped as well.
    const events = this.events.splice(0);
    return events.flatMap(({ details }) => ('errorType' in details ? [details.errorType] : []));
  }

  /** Meets every condition of a subscription. */
  subscribe(filterScope = 'system'): RequestDouble {
    this.accessor.notificationType = 'alarms';
    this.accessor.listItemTemplate = 'app-alarm-item-card';
    this.accessor.columns = [
      { name: 'Time', label: 'Time' },
      { name: 'Source', label: 'Point' },
    ];
    this.accessor.filterScope = filterScope;
    // The request must have gone out by the time the last property is set; if there is none, this
    // throws.
    return this.last('SUBSCRIBE');
  }

  /** Confirms the latest change and sends its page. */
  follow(page: Fields<NotifSubscribeResponse> = {}): void {
    answer(this.last('MODIFY'));
    // The page travels on the oldest subscription, not on the MODIFY request, which has just had a
    // reply of its own.
    const [subscription] = this.sent('SUBSCRIBE');
    if (subscription) answer(subscription, page);
  }

  /** The latest request of a kind, of the list and its counts alike. */
  last(kind: RequestKind): RequestDouble {
    const found = this.sent(kind).at(-1);
    if (!found) throw new Error(`No ${kind} was sent`);
    return found;
  }

  sent(kind: RequestKind): RequestDouble[] {
    return notificationRequests(this.bus, kind);
  }
}

export function notificationRequests(bus: BusDouble, kind: RequestKind): RequestDouble[] {
  const wanted = NotifSubscribeFunction[`NOTIFSUBFUNC_${kind}`];
  // The topic is tested first because read would decode any other payload as a
  // NotifSubscribeRequest.
  return bus.requests.filter(
    (request) =>
      request.topic.endsWith('::NotifSubscribeRequest') &&
      request.read(NotifSubscribeRequest).function === wanted,
  );
}

export function answer(request: RequestDouble, fields: Fields<NotifSubscribeResponse> = {}): void {
  // A status given in the fields replaces the empty one.
  request.reply(NotifSubscribeResponse, { status: {}, ...fields });
}
