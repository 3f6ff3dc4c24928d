import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { RequestDouble } from '#hosts/server/BusDouble.ts';
import { answer, ListDouble } from '#hosts/server/ListDouble.ts';
import { EquipmentPluginSubscriptionService } from '#pelori/data/EquipmentPluginSubscriptionService.ts';
import {
  ErrorState,
  type PointValue,
  PointValueFields,
  PointValueType,
  SubscribeFunction,
  SubscribeRequest,
  SubscribeResponse,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { PointDataAccessor } from './PointDataAccessor.ts';

const ALL =
  PointValueFields.FIELD_STATUS |
  PointValueFields.FIELD_VALUE |
  PointValueFields.FIELD_TYPE |
  PointValueFields.FIELD_UNITS;

let list: ListDouble;
let page: RequestDouble;
beforeEach(() => {
  vi.useFakeTimers();
  list = new ListDouble();
  page = list.subscribe();
  list.collection.pointData = [
    { name: 'AdvicesText', path: '{source}.ADVICE' },
    { name: 'AlarmCount', path: '{source}.ALARMS' },
  ];
});
afterEach(() => vi.useRealTimers());

function show(...sources: string[]): void {
  answer(page, {
    fieldNames: ['Source'],
    notifications: sources.map((text, index) => ({
      cookie: String(index + 1),
      fields: [{ valueType: 1, value: { text } }],
    })),
  });
}

/** What was sent about lists of points, keep-alives aside. */
function requests(): RequestDouble[] {
  return list.bus.requests.filter(
    (request) =>
      request.topic.startsWith('PointData') &&
      request.read(SubscribeRequest).function !== SubscribeFunction.SUBFUNC_KEEPALIVE,
  );
}

function report(request: RequestDouble | undefined, ...itemValues: Fields<PointValue>[]): void {
  const { function: subscribeFunction } = request?.read(SubscribeRequest) ?? {};
  request?.reply(SubscribeResponse, {
    listId: '9007199254740993',
    function: subscribeFunction,
    itemValues: itemValues.map((value) => ({ fields: ALL, ...value })),
  });
}

const shown = (name: string) => list.collection.getNotifications()[0]?.getPointParameterValue(name);

test('shows the live values of the point that a notification names', () => {
  show('');
  expect(requests()).toEqual([]);
  show('P1');
  const [create] = requests();
  expect(create?.read(SubscribeRequest)).toMatchObject({
    listPeriod: 1000,
    items: [{ itemId: 'P1.ADVICE' }, { itemId: 'P1.ALARMS' }],
  });
  expect(shown('advicestext')).toBeNull();
  const changed = vi.fn();
  list.dataModels.updatePointDataSubscriber.add(changed);
  report(
    create,
    { itemId: 'P1.ADVICE', type: PointValueType.DT_CHAR, value: { text: 'Reduce feed' } },
    { itemId: 'P1.ALARMS', type: PointValueType.DT_INT8, value: { int8: '0' }, units: 'Alarms' },
  );
  expect(changed).toHaveBeenCalledWith(list.collection.getNotifications()[0]);
  expect(shown('ADVICESTEXT')).toMatchObject({ pointName: 'P1', paramName: 'ADVICE', value: 'Reduce feed' });
  expect(shown('alarmcount')).toMatchObject({ value: 0, units: 'Alarms' });

  report(
    create,
    { itemId: 'P1.ADVICE', type: PointValueType.DT_ENUM, value: { enumeration: { ordinal: 1 } } },
    { itemId: 'P1.ALARMS', status: ErrorState.ACCESS_DENIED, units: 'Alarms' },
  );
  expect(shown('advicestext')).toMatchObject({ value: null });
  expect(shown('alarmcount')).toMatchObject({ value: null, units: 'Alarms' });
});

test('another point is subscribed once the server has named the list, and never shown with the old values', () => {
  show('P1');
  show('P2');
  show('P3');
  const [create] = requests();
  expect(requests()).toHaveLength(1);
  // An id is enough, whether or not values come with it.
  report(create);
  expect(shown('advicestext')).toBeNull();
  expect(
    requests()
      .slice(1)
      .map((request) => request.read(SubscribeRequest)),
  ).toMatchObject([
    {
      function: SubscribeFunction.SUBFUNC_MODIFY,
      listId: '9007199254740993',
      items: [{ itemId: 'P3.ADVICE' }, {}],
    },
  ]);
});

test('a notification that leaves the page gives its list up, at the latest when the server names it', () => {
  show('P1', 'P2');
  const [first, second] = requests();
  report(first, { itemId: 'P1.ADVICE' });
  show();
  const cancelled = () =>
    requests().filter(
      (request) => request.read(SubscribeRequest).function === SubscribeFunction.SUBFUNC_CANCEL,
    );
  expect(cancelled()).toHaveLength(1);
  report(second, { itemId: 'P2.ADVICE' });
  expect(cancelled()).toHaveLength(2);
  for (const request of cancelled()) report(request);
  vi.advanceTimersByTime(60_000);
  expect(list.takeErrors()).toEqual([]);
});

test('reports values that are no longer live, and subscribes again', () => {
  show('P1');
  const [create] = requests();
  report(create, { itemId: 'P1.ADVICE', type: PointValueType.DT_CHAR, value: { text: 'Reduce feed' } });
  create?.fail();
  list.takeErrors();
  vi.advanceTimersByTime(30_000);
  expect(list.takeErrors()).toEqual(['disconnect']);
  expect(shown('advicestext')).toBeNull();
  const again = requests().at(-1);
  expect(again?.read(SubscribeRequest)).toEqual(create?.read(SubscribeRequest));
  report(again, { itemId: 'P1.ADVICE' });
  show('P2');
  requests().at(-1)?.fail();
  expect(list.takeErrors()).toEqual(['disconnect']);
  show('P2');
  expect(requests().at(-1)?.read(SubscribeRequest)).toMatchObject({
    function: SubscribeFunction.SUBFUNC_SUBSCRIBE,
    items: [{ itemId: 'P2.ADVICE' }, {}],
  });
  report(requests().at(-1), { itemId: 'P2.ADVICE' });
  show('P3');
  requests().at(-1)?.fail();
  const sent = requests().length;
  // Nobody wants these values any more.
  show('');
  vi.advanceTimersByTime(30_000);
  expect(requests()).toHaveLength(sent);
});

test.each([
  { name: 'refused', lose: () => requests()[0]?.fail() },
  { name: 'lost', lose: () => {} },
])('a request that is $name is sent again, for the points of by then', ({ lose }) => {
  show('P1');
  lose();
  show('P2');
  vi.advanceTimersByTime(30_000);
  const [, again] = requests();
  expect(again?.read(SubscribeRequest)).toMatchObject({
    function: SubscribeFunction.SUBFUNC_SUBSCRIBE,
    items: [{ itemId: 'P2.ADVICE' }, {}],
  });
  report(again, { itemId: 'P2.ADVICE', type: PointValueType.DT_CHAR, value: { text: 'Reduce feed' } });
  expect(shown('advicestext')).toMatchObject({ value: 'Reduce feed' });
  expect(list.takeErrors()).toEqual([]);
});

test('a service without live values shows none and reports no trouble', () => {
  const report = vi.fn();
  const accessor = new PointDataAccessor(new EquipmentPluginSubscriptionService(), report, report);
  accessor.createPointDataSubscription([{ pointName: 'P1', parameterName: 'PV' }]);
  vi.advanceTimersByTime(60_000);
  accessor.disconnect();
  vi.advanceTimersByTime(60_000);
  expect(report).not.toHaveBeenCalled();
});
