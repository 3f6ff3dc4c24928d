import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { safeArray, safeArrayItems } from '#hosts/station/SafeArrayDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { type DirectData, GenericDataProvider } from './GenericDataProvider.ts';

const { numeric, time } = GenericDataProvider.dataTypes;

let station: StationDouble;
beforeEach(() => {
  station = new StationDouble().install();
  GenericDataProvider.initialise();
});
afterEach(() => {
  GenericDataProvider.uninitialise();
  station.remove();
});

function subscriptionTo(point: string, dataType: number = numeric) {
  const updates: DirectData['source'][] = [];
  const subscription = GenericDataProvider.createParameterOffsetSubscription(
    point,
    'NAME',
    0,
    dataType,
    ({ source }) => updates.push(source),
  );
  return { subscription, updates };
}
const sent = (member: string) => station.argumentsOf(`parent.SimpleDataSource.${member}`);

test.each([
  { param: 'name', rate: 1 },
  { param: 'H5SF', rate: 1 },
  { param: 'XH5SF', rate: 15 },
  { param: 'h1m_H1H', rate: 15 },
  { param: 'h24he', rate: 60 },
])('$param is sampled every $rate s', ({ param, rate }) => {
  const { updateRate, parameterIndex } = GenericDataProvider.createParameterOffsetSubscription(
    'TANK1',
    param,
    3,
    numeric,
    () => {},
  );
  expect({ updateRate, parameterIndex }).toEqual({ updateRate: rate, parameterIndex: 3 });
});

test('a change of quality or range leaves the value that the element shows', () => {
  const { subscription, updates } = subscriptionTo('TANK1');
  GenericDataProvider.subscribe(subscription);
  const id = Number(subscription.serverId);
  station.dataSource.update([
    [id, 0, 0],
    [id, 1603, 50],
  ]);
  station.dataSource.update([[id, 1600, 192]]);
  station.dataSource.update([[id, 0, 12.5]]);
  const range = { rangeLow: {}, rangeHigh: { data: 50 } };
  expect(updates).toEqual([
    { value: { data: 0 }, ...range },
    { value: { data: 0 }, ...range, quality: 192 },
    { value: { data: 12.5 }, ...range },
  ]);
});

test('times arrive as times', () => {
  const { subscription, updates } = subscriptionTo('TANK1', time);
  GenericDataProvider.subscribe(subscription);
  const id = Number(subscription.serverId);
  const noon = new Date(2024, 4, 1, 12, 0, 0);
  const changes: [number, number, unknown][] = [
    [id, 1600, 192],
    [id, 0, safeArray([noon, 250], 1)],
    [id, 1600, 0],
    [id, 0, Number.NaN],
  ];
  for (const change of changes) station.dataSource.update([change]);
  const shown = new Date(noon.getTime() + 250);
  expect(updates.map(({ value }) => value.data)).toEqual([null, shown, shown, Number.NaN]);
});

test('a list takes one call each way; refused, ended and failing subscriptions disturb no other', () => {
  const [first, refused, last] = ['TANK1', 'TANK;2', 'TANK3'].map((point) => subscriptionTo(point));
  if (!first || !refused || !last) throw new Error();
  const all = [first, refused, last].map(({ subscription }) => subscription);
  GenericDataProvider.subscribe(all);
  expect(all.map(({ serverId }) => serverId)).toEqual([1, null, 2]);

  first.subscription.onDataUpdate = () => {
    throw new Error('broken element');
  };
  station.dataSource.update([
    [1, 0, 5],
    [7, 0, 6],
    [2, 0, 7],
  ]);
  expect(last.updates).toHaveLength(1);

  GenericDataProvider.unsubscribe(all);
  GenericDataProvider.unsubscribe(all);
  GenericDataProvider.unsubscribe(first.subscription);
  expect(
    sent('UnsubscribeList').map(([, ids]) => safeArrayItems(ids as ReturnType<typeof safeArray>)),
  ).toEqual([[1, 2]]);
  expect(sent('Unsubscribe')).toEqual([]);
  station.dataSource.update([[2, 0, 8]]);
  expect(last.updates).toHaveLength(1);
});

test('without a registration nothing is asked of the station', () => {
  GenericDataProvider.uninitialise();
  GenericDataProvider.uninitialise();
  station.host.parent.SimpleDataSource.Register = vi.fn(() => null);
  expect(() => GenericDataProvider.initialise()).toThrow('could not register datasource');
  const { subscription } = subscriptionTo('TANK1');
  GenericDataProvider.subscribe(subscription);
  GenericDataProvider.unsubscribe([subscription]);
  expect(subscription.serverId).toBeNull();
  expect(sent('Subscribe')).toEqual([]);
});
