import { merge, Observable, of, Subject, startWith, takeUntil } from 'rxjs';
import { AlarmUtils } from '#core/utils/AlarmUtils.ts';
import type { Handler } from '#services/wendrel/App.ts';
import { DataUtils } from '#services/wendrel/DataUtils.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import {
  type Field,
  NotifActionRequest,
  NotifActionResponse,
  NotifCountType,
  NotifFieldValueType,
  type NotifFilter,
  NotifSubscribeFunction,
  NotifSubscribeRequest,
  NotifSubscribeResponse,
  NotifSubscribeType,
  SubscribeStatusType,
} from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { FieldValue, NotificationRecord, Notifications } from './Notifications.ts';
import { compareFields, parseFilter } from './notificationFilter.ts';

interface OpenSubscription {
  request: NotifSubscribeRequest;
  modified: Subject<void>;
  cancelled: Subject<void>;
}

let lastSubscriptionId = 0;

/** Pages of notifications, their counts and the actions on them, for the notification service and the event manager. */
export class NotificationSubscriptions {
  private readonly open = new Map<string, OpenSubscription>();

  constructor(private readonly notifications: Notifications) {}

  readonly SubscribeNotifications: Handler = (payload) => {
    const request = NotifSubscribeRequest.decode(payload.value);
    if (request.function === NotifSubscribeFunction.NOTIFSUBFUNC_SUBSCRIBE) return this.subscribe(request);
    const subscription = this.open.get(request.subscriptionId);
    if (!subscription) return of(reply({ status: { status: SubscribeStatusType.NOTIFSUBSTATUS_FAILED } }));
    if (request.function === NotifSubscribeFunction.NOTIFSUBFUNC_MODIFY) {
      subscription.request = modified(subscription.request, request);
      // The page that was asked for follows on the subscription's own number.
      setTimeout(() => subscription.modified.next());
    }
    if (request.function === NotifSubscribeFunction.NOTIFSUBFUNC_CANCEL) subscription.cancelled.next();
    return of(reply({ status: {}, subscriptionId: request.subscriptionId }));
  };

  readonly ActionNotifications: Handler = (payload) => {
    const { cookies, action } = NotifActionRequest.decode(payload.value);
    this.notifications.act(cookies, action);
    return of(ProtoUtils.buildAnyMessage(NotifActionResponse, 'kyv.NotifActionResponse', { status: {} }));
  };

  private subscribe(request: NotifSubscribeRequest): Observable<Any> {
    return new Observable((subscriber) => {
      const subscriptionId = String(++lastSubscriptionId);
      const subscription = { request, modified: new Subject<void>(), cancelled: new Subject<void>() };
      this.open.set(subscriptionId, subscription);
      const updates = merge(subscription.modified, this.notifications.changes)
        .pipe(startWith(null), takeUntil(subscription.cancelled))
        .subscribe({
          next: () => subscriber.next(reply({ ...this.page(subscription.request), subscriptionId })),
          complete: () => subscriber.complete(),
        });
      return () => {
        updates.unsubscribe();
        this.open.delete(subscriptionId);
      };
    });
  }

  private page({
    type,
    fieldNames,
    view,
    sort,
    filter,
  }: NotifSubscribeRequest): Fields<NotifSubscribeResponse> {
    const all = this.notifications.records.filter((record) => isListed(record, type));
    let filtered: NotificationRecord[];
    try {
      filtered = all.filter(isWanted(filter));
    } catch {
      return { status: { status: SubscribeStatusType.NOTIFSUBSTATUS_FAILED } };
    }
    const [sortField = '', direction] = sort?.value.toLowerCase().split(' ') ?? [];
    if (sortField) {
      const sign = direction === 'desc' ? -1 : 1;
      filtered.sort((one, other) => sign * compareFields(one.fields[sortField], other.fields[sortField]));
    }
    const { position = 0, size = 0 } = view ?? {};
    return {
      status: {},
      fieldNames,
      notifications: filtered.slice(position, position + size).map(({ cookie, state, fields }) => ({
        cookie,
        state,
        fields: fieldNames.map((name) => fieldOf(fields[name.toLowerCase()])),
      })),
      notifCounts: Object.values(NotifCountType)
        .filter((kind) => kind !== NotifCountType.NOTIFCOUNTTYPE_UNKNOWN)
        .map((kind) => ({
          type: kind,
          totalUnfilteredCount: all.filter((record) => kindOf(record) === kind).length,
          totalFilteredCount: filtered.filter((record) => kindOf(record) === kind).length,
        })),
      view: { position, size },
    };
  }
}

/** A change replaces only what it carries; a view without a size moves the page. */
function modified(
  old: NotifSubscribeRequest,
  { view, sort, filter }: NotifSubscribeRequest,
): NotifSubscribeRequest {
  return {
    ...old,
    view: view ? { position: view.position, size: view.size || (old.view?.size ?? 0) } : old.view,
    sort: sort ?? old.sort,
    filter: {
      baseFilter: filter?.baseFilter ?? old.filter?.baseFilter ?? null,
      equipmentFilters: filter?.equipmentFilters ?? old.filter?.equipmentFilters ?? null,
      entityFilters: filter?.entityFilters ?? old.filter?.entityFilters ?? null,
    },
  };
}

function isListed({ type }: NotificationRecord, wanted: NotifSubscribeType): boolean {
  const isAlarm =
    type === NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS ||
    type === NotifSubscribeType.NOTIFSUBSCRIBETYPE_SYSTEMALARMS;
  return type === wanted || (isAlarm && wanted === NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALLALARMS);
}

function isWanted(filter: NotifFilter | null): (record: NotificationRecord) => boolean {
  const matches = parseFilter(filter?.baseFilter?.filter ?? '');
  const places = filter?.equipmentFilters?.filters ?? filter?.entityFilters?.filters;
  if (!places) return matches;
  const points = new Set([...places, ...DataUtils.allPointsIn(...places).map(({ name }) => name)]);
  return (record) => matches(record) && points.has(String(record.fields.source));
}

function kindOf({ type, state }: NotificationRecord): NotifCountType {
  if (
    type === NotifSubscribeType.NOTIFSUBSCRIBETYPE_LOCALEVENTS ||
    type === NotifSubscribeType.NOTIFSUBSCRIBETYPE_GLOBALEVENTS
  ) {
    return NotifCountType.NOTIFCOUNTTYPE_EVENT;
  }
  const alarm = AlarmUtils.createAlarm(state);
  if (alarm.shelved) return NotifCountType.NOTIFCOUNTTYPE_SHELVED;
  return alarm.acknowledged ? NotifCountType.NOTIFCOUNTTYPE_ACK : NotifCountType.NOTIFCOUNTTYPE_UNACKED;
}

function fieldOf(value: FieldValue | undefined): Fields<Field> {
  if (value instanceof Date) {
    // The lists show the server's clock: the time as if it were UTC.
    const ms = value.getTime() - value.getTimezoneOffset() * 60_000;
    const time = { seconds: String(Math.floor(ms / 1000)), nanos: (ms % 1000) * 1e6 };
    return { valueType: NotifFieldValueType.NOTIFVALUETYPE_TIME, value: { time } };
  }
  if (typeof value === 'number')
    return { valueType: NotifFieldValueType.NOTIFVALUETYPE_DBLE, value: { dbl: value } };
  if (value === undefined) return { valueType: NotifFieldValueType.NOTIFVALUETYPE_UNKNOWN };
  return { valueType: NotifFieldValueType.NOTIFVALUETYPE_TEXT, value: { text: value } };
}

function reply(response: Fields<NotifSubscribeResponse>): Any {
  return ProtoUtils.buildAnyMessage(NotifSubscribeResponse, 'kyv.NotifSubscribeResponse', response);
}
