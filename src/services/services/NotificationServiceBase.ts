import { map, type Observable } from 'rxjs';
import { log } from '#services/utils/log.ts';
import {
  NotifActionRequest,
  NotifActionResponse,
  type NotifActionType,
  type NotifFilter,
  type NotifSort,
  NotifSubscribeFunction,
  NotifSubscribeRequest,
  NotifSubscribeResponse,
  type NotifSubscribeType,
  type NotifView,
} from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { MessageBus } from './MessageBus.ts';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

type Part<Value> = Fields<Value> | null | undefined;

/**
 * Pages of notifications, their counts and the actions on them. A request is fixed at the call and leaves when its
 * stream is subscribed; a part that is absent stays off the wire, and the server leaves that part as it was. The
 * caller keeps its subscriptions alive. Ids and cookies are 64-bit numbers, so texts.
 */
export class NotificationServiceBase extends ServiceBase {
  static readonly ClientVersion = 1;

  constructor(
    lumeo: MessageBus,
    private readonly _serviceName: string,
  ) {
    super(lumeo);
  }

  /** Yields the first page and every later one. */
  createNotifSubscription(
    fieldNames: string[],
    type: NotifSubscribeType,
    view: Part<NotifView>,
    sort: Part<NotifSort>,
    filter: Part<NotifFilter>,
  ): Observable<NotifSubscribeResponse> {
    log.info`NotificationService::createNotifSubscription`;
    return this.subscribe(
      { function: NotifSubscribeFunction.NOTIFSUBFUNC_SUBSCRIBE, type, fieldNames, view, sort, filter },
      true,
    );
  }

  /** Yields the server's confirmation; the page itself arrives through the subscription's own stream. */
  updateNotifSubscription(
    subscriptionId: string | null | undefined,
    view: Part<NotifView>,
    sort: Part<NotifSort>,
    filter: Part<NotifFilter>,
  ): Observable<NotifSubscribeResponse> {
    log.info`NotificationService::updateNotifSubscription`;
    return this.subscribe({
      function: NotifSubscribeFunction.NOTIFSUBFUNC_MODIFY,
      view,
      sort,
      filter,
      subscriptionId,
    });
  }

  keepAliveNotifSubscription(subscriptionId: string | null | undefined): Observable<NotifSubscribeResponse> {
    log.info`NotificationService::keepAliveNotifSubscription`;
    return this.subscribe({ function: NotifSubscribeFunction.NOTIFSUBFUNC_KEEPALIVE, subscriptionId });
  }

  deleteNotifSubscription(subscriptionId: string | null | undefined): Observable<NotifSubscribeResponse> {
    log.info`NotificationService::deleteNotifSubscription | subscriptionId: ${subscriptionId}`;
    return this.subscribe({ function: NotifSubscribeFunction.NOTIFSUBFUNC_CANCEL, subscriptionId });
  }

  /** Yields once the server has taken the action; its effect arrives through the subscriptions. */
  actionNotifications(cookies: string[], action: NotifActionType): Observable<NotifActionResponse> {
    log.info`NotificationService::actionNotifications`;
    return sendRequest(
      this.lumeo,
      `${this._serviceName}::ActionNotifications::NotifActionRequest`,
      NotifActionRequest,
      { cookies, action },
    ).pipe(map((reply) => NotifActionResponse.decode(reply.value)));
  }

  private subscribe(
    fields: Fields<NotifSubscribeRequest>,
    multiResponse = false,
  ): Observable<NotifSubscribeResponse> {
    return sendRequest(
      this.lumeo,
      `${this._serviceName}::SubscribeNotifications::NotifSubscribeRequest`,
      NotifSubscribeRequest,
      { clientVersion: NotificationServiceBase.ClientVersion, ...fields },
      multiResponse,
    ).pipe(map((reply) => NotifSubscribeResponse.decode(reply.value)));
  }
}
