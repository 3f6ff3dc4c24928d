/*
 * Checks what the notification services put on the wire and what they hand back, with a bus double
 * in place of the server. The double records each request once its stream is subscribed, and a
 * test decodes that request, replies through it and looks at what the subscriber received. The
 * second test sends an action through the event manager service, whose requests go out under a
 * topic of their own.
 */
import { expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import {
  NotifActionRequest,
  NotifActionType,
  NotifSubscribeRequest,
  NotifSubscribeResponse,
  NotifSubscribeType,
} from '#services/wire/generated/Notification.js';
import { EventManagerService } from './EventManagerService.ts';
import { NotificationService } from './NotificationService.ts';

test('a request is fixed at the call and carries only the parts that it was given', () => {
  const bus = new BusDouble();
  const service = new NotificationService(bus);
  const filter = { baseFilter: { filter: 'priority > 1' } };
  const pages = vi.fn();
  const list = service.createNotifSubscription(
    ['Source'],
    NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS,
    { position: 0, size: 0 },
    null,
    filter,
  );
  // The request must have taken its copy of the filter by now: the decoded request below still
  // reads 'priority > 1' although it is sent after this change.
  filter.baseFilter.filter = 'changed later';
  expect(bus.requests).toEqual([]);
  list.subscribe(pages);
  const request = bus.last('Notification::SubscribeNotifications::NotifSubscribeRequest');
  expect(request.read(NotifSubscribeRequest)).toEqual({
    clientVersion: 1,
    type: 1,
    function: 1,
    fieldNames: ['Source'],
    view: { position: 0, size: 0 },
    sort: null,
    filter: { baseFilter: { filter: 'priority > 1' }, equipmentFilters: null, entityFilters: null },
    subscriptionId: '0',
  });
  // This id is 2^64 - 1 and the cookie below is 2^53 + 1. As a JavaScript number the cookie would
  // round to 9007199254740992, so both have to come through as texts.
  request.reply(NotifSubscribeResponse, { subscriptionId: '18446744073709551615', status: {} });
  request.reply(NotifSubscribeResponse, { notifications: [{ cookie: '9007199254740993' }] });
  expect(pages.mock.calls).toMatchObject([
    [{ subscriptionId: '18446744073709551615', status: { status: 0 }, notifications: [], view: null }],
    [{ status: null, notifications: [{ cookie: '9007199254740993', fields: [] }] }],
  ]);

  service.updateNotifSubscription('5', null, null, null).subscribe();
  service.keepAliveNotifSubscription('5').subscribe();
  service.deleteNotifSubscription(null).subscribe();
  const [, ...others] = bus.requests;
  // Comparing the encoded bytes proves that null parts are left out, which a decoded request could
  // not show as clearly: the null id of the delete reads the same as one never given.
  expect(others.map(({ payload }) => payload.value)).toEqual([
    NotifSubscribeRequest.encode({ clientVersion: 1, function: 2, subscriptionId: '5' }),
    NotifSubscribeRequest.encode({ clientVersion: 1, function: 4, subscriptionId: '5' }),
    NotifSubscribeRequest.encode({ clientVersion: 1, function: 3 }),
  ]);
  for (const other of others) other.reply(NotifSubscribeResponse, { status: {} });
  // Each was answered once. The subscription's stream goes on waiting for pages, while modify,
  // keep-alive and cancel complete with their first reply.
  expect(bus.requests.map(({ isOpen }) => isOpen)).toEqual([true, false, false, false]);
});

test('events go to the event manager', () => {
  const bus = new BusDouble();
  new EventManagerService(bus)
    .actionNotifications(['9007199254740993'], NotifActionType.NOTIFACTIONTYPE_ACK)
    .subscribe();
  expect(bus.last('EventManager::ActionNotifications::NotifActionRequest').read(NotifActionRequest)).toEqual({
    cookies: ['9007199254740993'],
    action: 2,
  });
});
