import { DataModels } from '#notifications/components/DataModels/DataModels.ts';
import { NotificationsDataAccessor } from '#notifications/components/NotificationsDataAccessor.ts';
import { PageState } from '#notifications/components/PageLiveness.ts';
import type { NotificationListEvent } from '#notifications/interfaces/NotificationListEvent.ts';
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
  readonly bus = new BusDouble();
  readonly dataModels = new DataModels(new SubscriptionService(this.bus));
  readonly accessor = new NotificationsDataAccessor(
    this.dataModels,
    new NotificationService(this.bus),
    new EventManagerService(this.bus),
  );
  readonly events: NotificationListEvent[] = [];
  /** Names of the states that the page has had. */
  readonly states: (keyof typeof PageState | undefined)[] = [];

  constructor() {
    this.dataModels.initialise(this.accessor);
    this.dataModels.eventSubscriber.add((event) => this.events.push(event));
    const names = Object.keys(PageState) as (keyof typeof PageState)[];
    this.dataModels.stateSubscriber.add((state) => this.states.push(names[state]));
  }

  get collection() {
    return this.dataModels.notificationsDataModelCollection;
  }

  /** The kinds of error reported since the last look. */
  takeErrors(): string[] {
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
    return this.last('SUBSCRIBE');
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
  return bus.requests.filter(
    (request) =>
      request.topic.endsWith('::NotifSubscribeRequest') &&
      request.read(NotifSubscribeRequest).function === wanted,
  );
}

export function answer(request: RequestDouble, fields: Fields<NotifSubscribeResponse> = {}): void {
  request.reply(NotifSubscribeResponse, { status: {}, ...fields });
}
