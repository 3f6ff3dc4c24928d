/*
 * These tests check how a list's collection takes over the server's answers and how it turns the
 * wishes of the host into requests. Each starts from a subscription that the server has already
 * named, so that changes go out as MODIFY requests. Answers are fed in by hand; pages, field
 * values, events and requests are then compared. `list.follow` answers the latest change, which
 * lets a held-back one go out.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { RequestDouble } from '#hosts/server/BusDouble.ts';
import { answer, ListDouble } from '#hosts/server/ListDouble.ts';
import { type NotifFieldValue, NotifSubscribeRequest } from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';

const tab = (name: string, filterDef: string, isDefault = '') => ({
  name,
  label: `Only ${name}`,
  filterDef,
  color: 'red',
  default: isDefault,
});

let list: ListDouble;
let subscription: RequestDouble;
beforeEach(() => {
  list = new ListDouble();
  subscription = list.subscribe();
  answer(subscription, { subscriptionId: '7' });
  // Drops what the setup caused, so that a test sees just its own events.
  list.events.length = 0;
});

const modified = () => list.sent('MODIFY').map((request) => request.read(NotifSubscribeRequest));

test('every answer is a whole page', () => {
  const pages: string[][] = [];
  // Cookies are copied at each signal, because the notifications themselves change with later
  // answers.
  list.dataModels.updateSubscriber.add(({ notifications }) =>
    pages.push(notifications.map(({ cookie }) => cookie)),
  );
  const show = (...cookies: string[]) =>
    answer(subscription, {
      fieldNames: ['Source'],
      notifications: cookies.map((cookie) => ({
        cookie,
        state: Number(cookie),
        fields: [{ valueType: 1, value: { text: `P${cookie}` } }],
      })),
    });
  show('1', '2', '3');
  // The page runs from bottom to top, so the last entry is the one at position 0, here cookie 1.
  const first = list.collection.getNotifications().at(-1);
  show('3', '1');
  show();
  // Cookies 3 and 1 are sent with positions 0 and 1, and are therefore listed as 1, 3. An empty
  // answer empties the page.
  expect(pages).toEqual([['3', '2', '1'], ['1', '3'], []]);
  // The object from the first page was updated in place by the second answer, which moved it from
  // 0 to 1. The third removed it from the page but left its values.
  expect(first).toMatchObject({ cookie: '1', state: 1, position: 1 });
  expect(first?.getFieldValue('SOURCE')).toBe('P1');
  expect(first?.getFieldLabel('source')).toBe('Point');
});

// Several rows hold falsy values (an empty text, 0, false), which must not be taken for missing
// ones. 9007199254740993 is 2^53 + 1, which a number would round.
test.each<[string, number, Fields<NotifFieldValue>, unknown]>([
  ['text', 1, { text: '' }, ''],
  ['int4', 2, { int4: 0 }, 0],
  ['int8', 3, { int8: '-5' }, -5],
  ['int8 beyond a number', 3, { int8: '9007199254740993' }, '9007199254740993'],
  ['dbl', 4, { dbl: 0.5 }, 0.5],
  ['uint4', 6, { uint4: 4294967295 }, 4294967295],
  ['uint8', 7, { uint8: '6' }, 6],
  ['boolean', 8, { boolean: false }, false],
  ['an unknown type', 99, { text: 'x' }, ''],
  ['seconds as a time', 2, { int4: 86400 }, 86400],
])('a field of type %s', (_name, valueType, value, expected) => {
  // The same field is sent under two names, to show that the name `Time` alone makes it a date.
  answer(subscription, {
    fieldNames: ['Value', 'Time'],
    notifications: [
      {
        cookie: '1',
        fields: [
          { valueType, value },
          { valueType, value },
        ],
      },
    ],
  });
  const [notification] = list.collection.getNotifications();
  expect(notification?.getFieldValue('value')).toBe(expected);
  // Type 2 is read as seconds, so 86400 gives 86,400,000 ms; the other rows fall back to the
  // epoch.
  const time = valueType === 2 ? Number(expected) * 1000 : 0;
  expect(notification?.getFieldValue('time')).toEqual(new Date(time));
});

test('a time has milliseconds', () => {
  // 1,500,000 ns are 1.5 ms, and `Date` drops the half.
  const value = { time: { seconds: '86400', nanos: 1_500_000 } };
  answer(subscription, {
    fieldNames: ['TIME'],
    notifications: [{ cookie: '1', fields: [{ valueType: 5, value }] }],
  });
  const [notification] = list.collection.getNotifications();
  expect(notification?.getFieldValue('time')).toEqual(new Date('1970-01-02T00:00:00.001Z'));
});

test('tells page and total when the server reports them', () => {
  answer(subscription, {
    notifCounts: [
      { type: 1, totalFilteredCount: 3 },
      { type: 6, totalFilteredCount: 4 },
    ],
  });
  // Kind 6 is unchanged and kind 0 isn't among those counted, so the total stays 3 + 4 = 7 and no
  // event follows.
  answer(subscription, {
    notifCounts: [
      { type: 6, totalFilteredCount: 4 },
      { type: 0, totalFilteredCount: 9 },
    ],
  });
  answer(subscription, { view: { position: 5, size: 5 } });
  // A reported view is told to the host even if it equals the one before, hence the second event
  // for the same page.
  answer(subscription, { view: { position: 5, size: 5 } });
  const page = { itemOffset: 5, pageSize: 5, totalItems: 7 };
  expect(list.events.map(({ details }) => details)).toEqual([{ ...page, itemOffset: 0 }, page, page]);
  expect(list.events[0]?.bubbles).toBeUndefined();
});

test('asks for pages and sizes, and settles when the host follows every report', () => {
  // The host's page bar sets every page that it is told of.
  list.dataModels.eventSubscriber.add(({ details }) => {
    // Errors and tab totals carry no page, so there is nothing to give back.
    if (!('itemOffset' in details)) return;
    list.collection.changePage(details.itemOffset);
    list.collection.viewSize = details.pageSize;
  });
  // 5 is the present size, and the others, NaN included, fail the test for being above 0.
  for (const size of [5, 0, -1, Number.NaN]) list.collection.viewSize = size;
  list.collection.changePage(0);
  expect(modified()).toEqual([]);

  const views = [
    { position: 5, size: 5 },
    { position: 0, size: 20 },
  ];
  list.collection.changePage(5);
  // Position 10 is never sent: the request for 5 is still unanswered, and size 20 replaces the
  // waiting one with a first page.
  list.collection.changePage(10);
  list.collection.viewSize = 20;
  for (const view of views) list.follow({ view });
  expect(modified().map(({ view }) => view)).toEqual(views);
  expect(list.collection.view).toMatchObject({ position: 0, size: 20 });

  // The host hears of the page once more when an error is over. That must not turn it back.
  list.dataModels.signalErrorEvent('disconnect');
  list.collection.changePage(20);
  // Accepting the change ends the error and reports the page again. The report has to name
  // position 20, which was just asked for; an older one would be given back by the host as a
  // fourth request.
  answer(list.last('MODIFY'));
  expect(modified()).toHaveLength(3);
});

test('filters by the tab chosen and by what the host asks for', () => {
  const { collection } = list;
  const configured = vi.fn();
  list.dataModels.updateFilterSubscriber.add(configured);
  collection.filters = [];
  collection.filters = [tab('New', 'y', 'true'), tab('All', ''), tab('Late', 'z', 'TRUE')];
  collection.filters = [tab('Other', '')];
  // The empty list and the first real one each give a signal; the third is ignored, as tabs are
  // there already.
  expect(configured).toHaveBeenCalledTimes(2);
  expect(collection.getFilterVals()).toEqual(['New', 'All', 'Late']);
  expect(collection.getFilterDisplayNames()[0]).toBe('Only New');
  expect(collection.getFilterColors()[1]).toEqual({ name: 'All', color: 'red' });
  // Both New and Late are marked as default, and the later one wins.
  expect(collection.defaultFilterVal).toBe('Late');

  const choices = [
    () => collection.changePage(5),
    () => {
      collection.currentFilterVal = 'New';
      collection.currentFilterVal = 'New';
      // Choosing the tab has already put the view at 0, so this asks for nothing more.
      collection.changePage(0);
    },
    () => {
      collection.baseFilter = 'x';
    },
    () => {
      collection.currentFilterVal = 'All';
    },
    () => {
      collection.currentFilterVal = undefined;
    },
  ];
  // Each choice is answered before the next, or waiting changes would merge into one request.
  for (const choose of choices) {
    choose();
    list.follow();
  }
  // The first request is the page move. A tab goes back to position 0, while a new base filter
  // sends no view. All and no tab at all both leave the base filter alone.
  expect(modified().slice(1)).toMatchObject([
    { view: { position: 0, size: 0 }, filter: { baseFilter: { filter: 'y' } } },
    { view: null, filter: { baseFilter: { filter: 'x and y' } } },
    { view: { position: 0 }, filter: { baseFilter: { filter: 'x' } } },
    { view: { position: 0 }, filter: { baseFilter: { filter: 'x' } } },
  ]);
});
