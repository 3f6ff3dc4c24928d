import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answer, ListDouble } from '#hosts/server/ListDouble.ts';
import {
  NotifActionRequest,
  NotifActionResponse,
  NotifActionType,
  NotifSubscribeRequest,
} from '#services/wire/generated/Notification.js';

const FAILED = { status: { status: 1 } };

let list: ListDouble;
beforeEach(() => {
  vi.useFakeTimers();
  list = new ListDouble();
});
afterEach(() => vi.useRealTimers());

test('subscribes once everything is known, with all that was asked for until then', () => {
  list.collection.baseFilter = 'priority > 1';
  list.collection.changePage(20);
  list.collection.viewSize = 10;
  list.accessor.sort = 'time';
  list.accessor.sortDirection = 'Descending';
  list.accessor.equipmentFilters = ['PUMP1'];
  expect(list.bus.requests).toEqual([]);

  const create = list.subscribe('Equipment');
  expect(create.read(NotifSubscribeRequest)).toMatchObject({
    type: 1,
    fieldNames: ['Time', 'Source'],
    view: { position: 0, size: 10 },
    sort: { value: 'time DESC' },
    filter: { baseFilter: { filter: 'priority > 1' }, equipmentFilters: { filters: ['PUMP1'] } },
  });
  answer(create, { subscriptionId: '7' });
  expect(list.sent('MODIFY')).toEqual([]);
});

test('changes wait until the server has named the subscription, then leave as one', () => {
  const create = list.subscribe();
  list.collection.viewSize = 10;
  list.collection.changePage(20);
  list.collection.baseFilter = 'priority > 2';
  list.accessor.sort = 'source';
  list.accessor.sortDirection = 'ascending';
  answer(create, { subscriptionId: '0' });
  expect(list.sent('MODIFY')).toEqual([]);

  answer(create, { subscriptionId: '18446744073709551615' });
  answer(create, { subscriptionId: '18446744073709551615' });
  expect(list.sent('MODIFY').map((request) => request.read(NotifSubscribeRequest))).toMatchObject([
    {
      subscriptionId: '18446744073709551615',
      view: { position: 20, size: 10 },
      sort: { value: 'source ASC' },
      filter: { baseFilter: { filter: 'priority > 2' }, equipmentFilters: null, entityFilters: null },
    },
  ]);
});

test('while subscribed, only what differs is sent', () => {
  const create = list.subscribe();
  answer(create, { subscriptionId: '7' });
  list.accessor.sort = 'time';
  list.accessor.sortDirection = 'descending';
  list.follow();
  list.accessor.sortDirection = 'DESCENDING';
  list.accessor.sortDirection = 'sideways';
  list.accessor.filterScope = 'asset';
  list.accessor.notificationType = 'localevents';
  list.accessor.equipmentFilters = ['PUMP1'];
  list.accessor.entityFilters = ['A', 'B'];
  list.accessor.entityFilters = ['B', 'A'];
  list.follow();
  vi.advanceTimersByTime(30_000);
  expect(list.sent('SUBSCRIBE')).toHaveLength(1);
  expect(list.sent('MODIFY').map((request) => request.read(NotifSubscribeRequest))).toMatchObject([
    { sort: { value: 'time DESC' }, view: null, filter: null },
    { sort: null, filter: { baseFilter: null, entityFilters: { filters: ['A', 'B'] } } },
  ]);
  // The subscription stays with the service that holds it.
  expect(list.last('KEEPALIVE').topic).toMatch(/^Notification::/);
});

test('events are served by the event manager', () => {
  list.accessor.notificationType = 'LocalEvents';
  list.accessor.notificationType = 'nothing known';
  list.accessor.listItemTemplate = 'app-alarm-event-item-card';
  list.accessor.columns = [{ name: 'Time', label: '' }];
  list.accessor.filterScope = 'system';
  expect(list.last('SUBSCRIBE').read(NotifSubscribeRequest).type).toBe(7);
  answer(list.last('SUBSCRIBE'), { subscriptionId: '7' });
  vi.advanceTimersByTime(30_000);
  list.accessor.disconnect();
  expect(list.bus.requests.map(({ topic }) => topic.split('::')[0])).toEqual(Array(3).fill('EventManager'));
});

test('a change waits until the one before it is answered, and leaves with all that was chosen meanwhile', () => {
  const create = list.subscribe();
  answer(create, { subscriptionId: '7' });
  list.accessor.sortDirection = 'ascending';
  list.accessor.sort = 'source';
  list.collection.changePage(5);
  list.collection.baseFilter = 'priority > 2';
  list.collection.changePage(10);
  answer(list.last('MODIFY'));
  expect(list.sent('MODIFY')).toHaveLength(1);
  // This page is still the first one, and the host needn't hear of it.
  answer(create, { view: { position: 0, size: 5 }, notifCounts: [{ type: 1, totalFilteredCount: 3 }] });
  expect(list.events).toEqual([]);
  const [, next] = list.sent('MODIFY').map((request) => request.read(NotifSubscribeRequest));
  const wanted = { view: { position: 10, size: 5 }, filter: { baseFilter: { filter: 'priority > 2' } } };
  expect(next).toMatchObject({ ...wanted, sort: null });

  list.accessor.sort = 'time';
  vi.advanceTimersByTime(10_000);
  expect(list.takeErrors()).toEqual(['disconnect']);
  expect(list.sent('MODIFY')).toHaveLength(2);
  expect(list.last('SUBSCRIBE').read(NotifSubscribeRequest)).toMatchObject({
    ...wanted,
    sort: { value: 'time ASC' },
  });
});

test('a request that is lost is sent again, and days of silence leave nothing behind', () => {
  const waiting = (kind: 'SUBSCRIBE' | 'KEEPALIVE') => list.sent(kind).filter(({ isOpen }) => isOpen);
  list.subscribe();
  vi.advanceTimersByTime(60_000);
  expect(list.sent('SUBSCRIBE')).toHaveLength(2);
  vi.advanceTimersByTime(3_600_000);
  expect(waiting('SUBSCRIBE').length).toBeLessThan(15);
  answer(list.last('SUBSCRIBE'), { subscriptionId: '7' });
  vi.advanceTimersByTime(3_600_000);
  expect(waiting('KEEPALIVE')).toHaveLength(1);
  expect(list.takeErrors()).toEqual(['failedtoconnect', 'disconnect']);
});

test('reports a server that does not answer, and goes on with a late answer', () => {
  const create = list.subscribe();
  vi.advanceTimersByTime(50_000);
  expect(list.takeErrors()).toEqual(['failedtoconnect']);
  answer(create, { subscriptionId: '7' });
  const answeredAt = Date.now();
  expect(list.events.splice(0)).toMatchObject([{ name: 'notificationlistchange' }]);
  vi.advanceTimersByTime(40_000);
  expect(list.events.splice(0)).toMatchObject([
    { details: { errorType: 'disconnect', lastAnswerTime: answeredAt } },
  ]);
  // The next accepted keep-alive is enough for the host to hear that all is well.
  vi.advanceTimersByTime(20_000);
  answer(list.last('KEEPALIVE'));
  expect(list.events).toMatchObject([{ details: { pageSize: 5 } }]);
  expect(list.states).toEqual(['Lost', 'Live', 'Lost', 'Live']);
});

test('a refusal is reported and leaves the page as it is', () => {
  const create = list.subscribe();
  const page = { fieldNames: ['Source'], notifications: [{ cookie: '1' }] };
  answer(create, { ...FAILED, subscriptionId: '7', ...page });
  answer(create, FAILED);
  expect(list.takeErrors()).toEqual(['disconnect']);
  expect(list.collection.getNotifications()).toHaveLength(1);
  answer(create);
  expect(list.collection.getNotifications()).toEqual([]);
});

test('the page is live only when it is the one that was asked for last', () => {
  const create = list.subscribe();
  answer(create, { subscriptionId: '7' });
  list.collection.baseFilter = 'priority > 2';
  // Still from before the change.
  answer(create);
  answer(list.last('MODIFY'));
  expect(list.states).toEqual(['Live', 'Asked']);
  answer(create);
  expect(list.states.splice(0)).toEqual(['Live', 'Asked', 'Live']);

  list.collection.changePage(5);
  answer(create);
  answer(list.last('MODIFY'));
  vi.advanceTimersByTime(1999);
  expect(list.states).toEqual(['Asked']);
  // No other page follows, so it was the one.
  vi.advanceTimersByTime(1);
  expect(list.states.splice(0)).toEqual(['Asked', 'Live']);

  list.collection.changePage(10);
  answer(list.last('MODIFY'));
  vi.advanceTimersByTime(10_000);
  const again = list.last('SUBSCRIBE');
  expect(again.read(NotifSubscribeRequest).view).toEqual({ position: 10, size: 5 });
  answer(again, { subscriptionId: '8' });
  expect(list.states).toEqual(['Asked', 'Live']);
});

test('a page from before it was turned is known by its place, and takes the host nowhere', () => {
  const create = list.subscribe();
  const place = { position: 0, size: 5 };
  answer(create, { subscriptionId: '7', view: place, notifCounts: [{ type: 1, totalFilteredCount: 20 }] });
  list.events.splice(0);
  list.states.splice(0);
  list.collection.changePage(10);
  const old = { view: place, notifCounts: [{ type: 1, totalFilteredCount: 3 }] };
  answer(create, old);
  answer(list.last('MODIFY'));
  vi.advanceTimersByTime(2000);
  answer(create, old);
  expect(list.events).toEqual([]);
  expect(list.states).toEqual(['Asked']);
  answer(create, { view: { position: 10, size: 5 } });
  expect(list.states).toEqual(['Asked', 'Live']);
});

test.each([
  { when: 'after its confirmation', early: [0], late: [0, 15] },
  { when: 'before its confirmation', early: [0, 15], late: [] },
])('another page than the one asked for is taken over when it comes $when', ({ early, late }) => {
  const create = list.subscribe();
  const tell = (position: number) => answer(create, { subscriptionId: '7', view: { position, size: 5 } });
  tell(0);
  list.collection.changePage(40);
  early.forEach(tell);
  answer(list.last('MODIFY'));
  late.forEach(tell);
  vi.advanceTimersByTime(2000);
  expect(list.states).toEqual(['Live', 'Asked', 'Live']);
  expect(list.collection.viewPosition).toBe(15);
});

test('a page is taken over also when the server gives no larger one', () => {
  const create = list.subscribe();
  const view = { position: 0, size: 20 };
  answer(create, { subscriptionId: '7', view });
  list.collection.viewSize = 50;
  list.follow({ view });
  expect(list.states).toEqual(['Live', 'Asked', 'Live']);
  expect(list.collection.viewSize).toBe(20);
});

test.each([
  { name: 'forgotten at the next keep-alive', lose: () => answer(list.last('KEEPALIVE'), FAILED) },
  {
    name: 'refused when it changes',
    lose: () => {
      list.accessor.sort = 'source';
      answer(list.last('MODIFY'), FAILED);
    },
  },
  { name: 'ended', lose: () => list.last('SUBSCRIBE').replies.complete(), isLost: true },
  { name: 'failed', lose: () => list.last('SUBSCRIBE').fail(), isLost: true },
])('a subscription that is $name comes back, however often it is refused', ({ lose, isLost = false }) => {
  list.collection.viewSize = 10;
  list.accessor.sortDirection = 'ascending';
  answer(list.subscribe(), { subscriptionId: '7' });
  vi.advanceTimersByTime(30_000);
  lose();
  expect(list.states.at(-1)).toBe(isLost ? 'Lost' : 'Asked');
  if (isLost) vi.advanceTimersByTime(30_000);
  for (let attempt = 1; attempt <= 3; attempt++) {
    expect(list.sent('SUBSCRIBE')).toHaveLength(1 + attempt);
    answer(list.last('SUBSCRIBE'), FAILED);
    expect(list.states.at(-1)).toBe('Lost');
    vi.advanceTimersByTime(30_000);
  }
  // The host hears of the first failure, not of every refusal after it.
  expect(list.takeErrors().length).toBeLessThan(2);
  const again = list.last('SUBSCRIBE');
  expect(again.read(NotifSubscribeRequest).view).toEqual({ position: 0, size: 10 });
  answer(again, { subscriptionId: '8' });
  vi.advanceTimersByTime(30_000);
  expect(list.last('KEEPALIVE').read(NotifSubscribeRequest).subscriptionId).toBe('8');
  expect(list.states.at(-1)).toBe('Live');
});

test('acts on notifications and tells when that is done; only silence is reported', () => {
  const onComplete = vi.fn();
  const { NOTIFACTIONTYPE_ACK } = NotifActionType;
  const act = () =>
    list.collection.actionNotifications(['9007199254740993'], NOTIFACTIONTYPE_ACK, onComplete);
  act();
  const request = list.bus.last('Notification::ActionNotifications');
  expect(request.read(NotifActionRequest)).toEqual({ cookies: ['9007199254740993'], action: 2 });
  request.reply(NotifActionResponse, {});
  act();
  list.bus.last('Notification::ActionNotifications').fail();
  expect(onComplete).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(30_000);
  expect(list.takeErrors()).toEqual([]);
  act();
  vi.advanceTimersByTime(30_000);
  expect(list.takeErrors()).toEqual(['disconnect']);
  expect(onComplete).toHaveBeenCalledTimes(3);
});

test('leaves nothing behind', () => {
  const create = list.subscribe();
  answer(create, { subscriptionId: '7' });
  list.accessor.disconnect();
  list.accessor.dispose();
  expect(list.last('CANCEL').read(NotifSubscribeRequest).subscriptionId).toBe('7');
  expect(create.isOpen).toBe(false);
  vi.advanceTimersByTime(90_000);
  expect(list.sent('KEEPALIVE')).toEqual([]);
});

test('what was given up before the server had named it is cancelled once it has', () => {
  list.collection.filters = [{ name: 'New', label: 'New', filterDef: 'x', color: '', default: 'true' }];
  list.subscribe();
  const requests = list.sent('SUBSCRIBE');
  list.accessor.disconnect();
  list.accessor.dispose();
  requests.forEach((request, index) => {
    answer(request, { subscriptionId: String(index + 7) });
  });
  const cancelled = list.sent('CANCEL').map((request) => request.read(NotifSubscribeRequest).subscriptionId);
  expect(cancelled.slice(1)).toEqual(['7', '8']);
  expect(requests.map(({ isOpen }) => isOpen)).toEqual([false, false]);
  vi.advanceTimersByTime(90_000);
  expect(list.sent('SUBSCRIBE'), 'never asked for again').toEqual(requests);
});
