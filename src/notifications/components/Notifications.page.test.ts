import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import { answer, notificationRequests } from '#hosts/server/ListDouble.ts';
import { EventManagerService } from '#services/services/EventManagerService.ts';
import { NotificationService } from '#services/services/NotificationService.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import { NotifSubscribeRequest } from '#services/wire/generated/Notification.js';
import { Notifications } from './Notifications.ts';

/** The attributes in the order in which the host sets them. */
const ATTRIBUTES = {
  itemoffset: '0',
  notificationtype: 'Alarms',
  basefilter: 'x',
  listitemtemplate: 'app-alarm-item-card',
  viewsize: '10',
  sort: 'time',
  sortdirection: 'descending',
  columns: '[null,{"label":"Nameless"},{"name":"Time","label":"Time"}]',
  pointdata: '',
  filters: '[{"name":"new","label":"New","filterDef":"y","color":"","default":""}]',
  equipmentfilters: '["PUMP1"]',
  entityfilters: '["PUMP1"]',
  filterscope: 'equipment',
};

const bus = new BusDouble();
const services = [
  new NotificationService(bus),
  new EventManagerService(bus),
  new SubscriptionService(bus),
] as const;
const onEvent = vi.fn();
let element: HTMLElement;
beforeEach(() => {
  Notifications.register(...services);
  element = document.createElement('zk-notifications');
  document.body.append(element);
  for (const name of ['notificationlistchange', 'notificationlisterror']) {
    document.body.addEventListener(name, onEvent);
    element.addEventListener(name, onEvent);
  }
});
afterEach(() => {
  for (const name of ['notificationlistchange', 'notificationlisterror']) {
    document.body.removeEventListener(name, onEvent);
  }
  element.remove();
  bus.requests.length = 0;
  onEvent.mockReset();
});

function setAttributes(changes: Partial<typeof ATTRIBUTES> = {}): void {
  for (const [name, value] of Object.entries({ ...ATTRIBUTES, ...changes }))
    element.setAttribute(name, value);
}

const sent = (kind: Parameters<typeof notificationRequests>[1]) =>
  notificationRequests(bus, kind).map((request) => request.read(NotifSubscribeRequest));

test('the attributes make one subscription, and only a changed one changes it', () => {
  setAttributes();
  const equipmentFilters = { filters: ['PUMP1'] };
  expect(sent('SUBSCRIBE')).toMatchObject([
    {
      type: 1,
      fieldNames: ['Time'],
      view: { position: 0, size: 10 },
      sort: { value: 'time DESC' },
      filter: { baseFilter: { filter: 'x' }, equipmentFilters, entityFilters: null },
    },
    { view: { position: 0, size: 0 }, filter: { baseFilter: { filter: 'x and y' }, equipmentFilters } },
  ]);
  const [list] = notificationRequests(bus, 'SUBSCRIBE');
  if (list) answer(list, { subscriptionId: '7', view: { position: 0, size: 10 } });
  setAttributes();
  setAttributes({ itemoffset: '10' });
  for (const [name, value] of [
    ['itemoffset', 'next'],
    ['viewsize', 'all'],
    ['columns', ''],
    ['columns', '{}'],
    ['equipmentfilters', 'PUMP1'],
    ['listitemtemplate', 'recommendation-item-card'],
  ] as const) {
    element.setAttribute(name, value);
  }
  expect(sent('MODIFY')).toMatchObject([{ view: { position: 10, size: 10 }, sort: null, filter: null }]);

  list?.fail();
  setAttributes();
  expect(sent('SUBSCRIBE')).toHaveLength(4);
});

test('the host sends the list to the same page again when the list has moved since', () => {
  setAttributes({ itemoffset: '20' });
  const [list] = notificationRequests(bus, 'SUBSCRIBE');
  const show = (position: number) =>
    list && answer(list, { subscriptionId: '7', view: { position, size: 10 } });
  show(20);
  const asked = sent('MODIFY').length;
  setAttributes({ itemoffset: '20' });
  expect(sent('MODIFY')).toHaveLength(asked);
  show(10);
  setAttributes({ itemoffset: '20' });
  expect(sent('MODIFY').slice(asked)).toMatchObject([{ view: { position: 20, size: 10 } }]);
});

test('events reach the host, the total also what surrounds it', () => {
  setAttributes();
  const [list, tab] = notificationRequests(bus, 'SUBSCRIBE');
  if (list) answer(list, { view: { position: 0, size: 10 } });
  if (tab) answer(tab, { notifCounts: [{ type: 1, totalFilteredCount: 3 }] });
  list?.fail();
  const total = ['notificationlistchange', { totalNotificationCount: 3 }];
  expect(onEvent.mock.calls.map(([{ type, detail }]) => [type, detail])).toEqual([
    ['notificationlistchange', { itemOffset: 0, pageSize: 10, totalItems: 0 }],
    total,
    total,
    ['notificationlisterror', { errorType: 'disconnect', lastAnswerTime: expect.any(Number) }],
  ]);
});

test('a list that leaves the page gives up its subscriptions; back in the page it starts again', () => {
  setAttributes();
  notificationRequests(bus, 'SUBSCRIBE').forEach((request, index) => {
    answer(request, { subscriptionId: String(index + 1) });
  });
  element.remove();
  expect(sent('CANCEL').map(({ subscriptionId }) => subscriptionId)).toEqual(['1', '2']);
  onEvent.mockReset();
  for (const request of notificationRequests(bus, 'CANCEL')) request.fail();
  expect(onEvent).not.toHaveBeenCalled();
  document.body.append(element);
  const [first, , again] = sent('SUBSCRIBE');
  expect(again).toEqual(first);
  window.dispatchEvent(new Event('pagehide'));
  expect(sent('CANCEL')).toHaveLength(3);
});
