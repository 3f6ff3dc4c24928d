/*
 * These tests drive the tab counts of a list through `ListDouble`, which records what is sent and
 * lets a test answer by hand. Each test subscribes a list with the tabs All and New, answers their
 * two requests in an order of its own, and then checks the further requests or the events that
 * follow. Time is faked, so that keep-alives come when a test moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answer, ListDouble } from '#hosts/server/ListDouble.ts';
import { NotifSubscribeRequest } from '#services/wire/generated/Notification.js';

const tab = (name: string, filterDef: string) => ({ name, label: name, filterDef, color: '', default: '' });

let list: ListDouble;
beforeEach(() => {
  vi.useFakeTimers();
  list = new ListDouble();
  list.collection.baseFilter = 'x';
  list.collection.filters = [];
  // The empty assignment before this one must not settle the tabs, or these two would be ignored.
  list.collection.filters = [tab('All', ''), tab('New', 'y')];
});
afterEach(() => vi.useRealTimers());

/** The requests of the tabs; the list's own comes first. */
function subscribe(filterScope?: string) {
  list.subscribe(filterScope);
  // The list sends its own SUBSCRIBE first, so the tabs' requests start at the second place, in
  // the order of the tabs.
  const [, all, recent] = list.sent('SUBSCRIBE');
  if (!all || !recent) throw new Error('The tabs are not counted');
  return { all, recent };
}

test('counts every tab and tells their total once it is known', () => {
  const { all, recent } = subscribe();
  const requests = [all, recent].map((request) => request.read(NotifSubscribeRequest));
  // All has no filter of its own and keeps the bare base filter; New has `y` joined to it.
  expect(requests).toMatchObject([
    { view: { position: 0, size: 0 }, sort: null, filter: { baseFilter: { filter: 'x' } } },
    { view: { position: 0, size: 0 }, sort: null, filter: { baseFilter: { filter: 'x and y' } } },
  ]);
  const changed = vi.fn();
  list.dataModels.updateCountsSubscriber.add(changed);
  answer(recent, { notifCounts: [{ type: 1, totalFilteredCount: 3 }, { totalFilteredCount: 1 }] });
  // New counts 3 + 1 = 4 over its kinds. All is still null, so no total has been told yet.
  expect(list.collection.getFilterCounts()).toEqual([null, 4]);
  answer(all, { notifCounts: [{ type: 2, totalFilteredCount: 6 }] });
  // An empty refusal counts nothing.
  answer(all, { status: { status: 1 } });
  // One call for each tab's counts; the refusal adds a third answer but no third call.
  expect(changed).toHaveBeenCalledTimes(2);
  // The total is 6 + 4 = 10, told once. The second event comes from the refusal.
  expect(list.events).toMatchObject([
    { name: 'notificationlistchange', details: { totalNotificationCount: 10 }, bubbles: true },
    { details: { errorType: 'disconnect' } },
  ]);
});

test('counts in other equipment, as soon as the server has named the subscription', () => {
  const { all, recent } = subscribe('equipment');
  answer(all, { subscriptionId: '1' });
  list.accessor.equipmentFilters = ['PUMP1'];
  const places = { equipmentFilters: { filters: ['PUMP1'] }, entityFilters: null };
  const modified = () => list.sent('MODIFY').map((request) => request.read(NotifSubscribeRequest));
  // Only All has an id by now, so a single MODIFY goes out. It changes the places, while the tab's
  // filter stays and no view is asked for.
  expect(modified()).toMatchObject([
    { subscriptionId: '1', view: null, filter: { ...places, baseFilter: { filter: 'x' } } },
  ]);
  // The change that New had to hold back goes out once its subscription has a name to modify.
  answer(recent, { subscriptionId: '2' });
  expect(modified().slice(1)).toMatchObject([
    { subscriptionId: '2', view: null, filter: { ...places, baseFilter: { filter: 'x and y' } } },
  ]);
});

test('a list that is asked for anew counts no longer for its earlier filter', () => {
  const { all, recent } = subscribe();
  answer(all, { subscriptionId: '1' });
  list.collection.baseFilter = 'z';
  list.accessor.reload();
  // This answer comes after the reload, when its subscription is no longer wanted. The id is still
  // needed, since without it nothing could be cancelled at the server.
  answer(recent, { subscriptionId: '2' });
  const ended = list.sent('CANCEL').map((request) => request.read(NotifSubscribeRequest).subscriptionId);
  expect(ended).toEqual(['1', '2']);
});

test('keeps its subscriptions alive until they are deleted, and renews one that the server has forgotten', () => {
  const { all, recent } = subscribe();
  answer(all, { subscriptionId: '1' });
  recent.fail();
  expect(list.takeErrors()).toEqual(['disconnect']);
  vi.advanceTimersByTime(30_000);
  expect(list.last('KEEPALIVE').read(NotifSubscribeRequest).subscriptionId).toBe('1');
  // Refusing the keep-alive plays a server that has forgotten subscription 1: the old request
  // closes and an equal one is sent.
  answer(list.last('KEEPALIVE'), { status: { status: 1 } });
  expect(all.isOpen).toBe(false);
  const again = list.last('SUBSCRIBE');
  expect(again.read(NotifSubscribeRequest)).toEqual(all.read(NotifSubscribeRequest));
  answer(again, { subscriptionId: '2' });
  list.accessor.disconnect();
  expect(list.last('CANCEL').read(NotifSubscribeRequest).subscriptionId).toBe('2');
  vi.advanceTimersByTime(60_000);
  // The one keep-alive is that from before the renewal; a further minute after disconnecting adds
  // none.
  expect(list.sent('KEEPALIVE')).toHaveLength(1);
});
