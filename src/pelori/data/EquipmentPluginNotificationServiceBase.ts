import { map, Observable } from 'rxjs';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { bus } from '#pelori/page/Bus.ts';
import type { Constants } from '#pelori/page/Constants.ts';
import {
  NotifActionResponse,
  type NotifActionType,
  type NotifFilter,
  type NotifSort,
  NotifSubscribeResponse,
  type NotifSubscribeType,
  type NotifView,
} from '#services/wire/generated/Notification.js';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import { equipmentPlugin, type NotificationMethod } from './EquipmentPlugin.ts';
import type { RelayIds } from './RelayIds.ts';

export interface NotificationResponseMessage {
  relayId: number;
  /** Whatever is zero or empty may be missing, at any depth. */
  response: Fields<NotifSubscribeResponse> | Fields<NotifActionResponse>;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.TOPIC_NOTIFICATION_RESPONSE]: NotificationResponseMessage;
    [Constants.TOPIC_EVENT_MANAGER_RESPONSE]: NotificationResponseMessage;
  }
}

type Part<Value> = Fields<Value> | null | undefined;

/**
 * Notifications through the mobile app. A request leaves at the call; its stream yields every response that the app
 * publishes under the request's relay id. It ends only with one that can't be read, as an error.
 */
export abstract class EquipmentPluginNotificationServiceBase implements NotificationOperations {
  /** @param hostMethods the app's method for each operation */
  protected constructor(
    private readonly responseTopic:
      | typeof Constants.TOPIC_NOTIFICATION_RESPONSE
      | typeof Constants.TOPIC_EVENT_MANAGER_RESPONSE,
    private readonly relayIds: RelayIds,
    private readonly hostMethods: Readonly<Record<keyof NotificationOperations, NotificationMethod>>,
  ) {}

  /** Yields the first page and every later one. */
  createNotifSubscription(
    fieldNames: string[],
    type: NotifSubscribeType,
    view: Part<NotifView>,
    sort: Part<NotifSort>,
    filter: Part<NotifFilter>,
  ): Observable<NotifSubscribeResponse> {
    return this.request(NotifSubscribeResponse, 'createNotifSubscription', {
      fieldNames,
      type,
      view,
      sort,
      filter,
    });
  }

  /** A part that is absent stays as it was. */
  updateNotifSubscription(
    subscriptionId: string | null | undefined,
    view: Part<NotifView>,
    sort: Part<NotifSort>,
    filter: Part<NotifFilter>,
  ): Observable<NotifSubscribeResponse> {
    return this.request(NotifSubscribeResponse, 'updateNotifSubscription', {
      subscriptionId,
      view,
      sort,
      filter,
    });
  }

  keepAliveNotifSubscription(subscriptionId: string | null | undefined): Observable<NotifSubscribeResponse> {
    return this.request(NotifSubscribeResponse, 'keepAliveNotifSubscription', { subscriptionId });
  }

  deleteNotifSubscription(subscriptionId: string | null | undefined): Observable<NotifSubscribeResponse> {
    return this.request(NotifSubscribeResponse, 'deleteNotifSubscription', { subscriptionId });
  }

  actionNotifications(cookies: string[], action: NotifActionType): Observable<NotifActionResponse> {
    return this.request(NotifActionResponse, 'actionNotifications', { cookies, action });
  }

  private request<Response>(
    type: MessageType<Response>,
    operation: keyof NotificationOperations,
    payload: object,
  ): Observable<Response> {
    const relayId = this.relayIds.getNext();
    equipmentPlugin()[this.hostMethods[operation]](JSON.stringify({ relayId, ...payload }));
    const responses = new Observable<Fields<Response>>((subscriber) => {
      this.relayIds.inUse.add(relayId);
      const subscription = bus.subscribe(this.responseTopic, ({ relayId: id, response }) => {
        if (id === relayId) subscriber.next(response as Fields<Response>);
      });
      return () => {
        subscription.dispose();
        this.relayIds.inUse.delete(relayId);
      };
    });
    // On its way through the bytes of the wire a record gets the fields that it lacks.
    return responses.pipe(map((response) => type.decode(type.encode(response))));
  }
}
