import { afterEach, beforeEach, expect, test } from 'vitest';
import { safeArray, safeArrayItems } from '#hosts/station/SafeArrayDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import {
  DirectDataSourceCallback,
  DirectDataSourceWrapper,
  type DirectDataUpdate,
  Subscription,
} from './DirectDataSourceWrapper.ts';

class Receiver extends DirectDataSourceCallback {
  static updates: DirectDataUpdate[] = [];
  static override onDataUpdate(update: DirectDataUpdate) {
    return Receiver.updates.push(update);
  }
}

let station: StationDouble;
let wrapper: DirectDataSourceWrapper;

beforeEach(() => {
  station = new StationDouble();
  station.dataSource.lowestIndex = 1;
  station.install();
  Receiver.updates = [];
  wrapper = new DirectDataSourceWrapper();
  wrapper.initialise(Receiver);
});
afterEach(() => station.remove());

function subscriptionTo(point: string, param = 'PV'): Subscription {
  const subscription = new Subscription(() => {});
  subscription.initialiseParamIndex(point, param, null, null, null);
  return subscription;
}

test('changes of one object come as one record, whatever the lowest index', () => {
  station.dataSource.update([
    [7, 0, 12.5],
    [7, 1600, 192],
    [8, 1606, 1],
    [9, 0, null],
    [10, 1602, 0],
  ]);
  station.dataSource.update([[8, 1606, 1]]);
  station.dataSource.update([]);
  expect(Receiver.updates).toEqual([
    {
      7: { value: { data: 12.5 }, quality: 192, rangeLow: {}, rangeHigh: {} },
      10: { value: {}, rangeLow: { data: 0 }, rangeHigh: {} },
    },
    {},
  ]);
});

test('entries without a value are skipped', () => {
  Receiver.UpdateList(safeArray([1, 2]), safeArray([0, 0], 5), safeArray([3.5], -1));
  expect(Receiver.updates).toEqual([{ 1: { value: { data: 3.5 }, rangeLow: {}, rangeHigh: {} } }]);
});

test('a subscription is written as the station parses it', () => {
  const subscription = subscriptionTo('SINEWAVE1', 'NAME');
  const text = '1;0|0|0|0|0|0|0|0|0|{e};SINEWAVE1,NAME,0,0,0,0,0,0,0,0,0,0\t0\t0\t5;1';
  expect(subscription.serialize()).toBe(text);
  subscription.initialiseParamIndex('SINEWAVE1', 'NAME', 8, 3, 0);
  expect(subscription.serialize()).toBe(text.replace('1;0', '0;8').replace('NAME,0', 'NAME,3'));
});

test('a name that would rewrite the request is refused, the others keep their places', () => {
  const names = ['A', 'B;1', 'C', 'D,PV', 'E\t1', 'F'];
  expect(wrapper.subscribeList(names.map((name) => subscriptionTo(name)))).toEqual([
    1,
    null,
    2,
    null,
    null,
    3,
  ]);
  expect(wrapper.subscribe(subscriptionTo('A', 'PV;1'))).toBeNull();
  expect(station.argumentsOf('parent.SimpleDataSource.Subscribe')).toEqual([]);
  const [cookie, sent] = station.argumentsOf('parent.SimpleDataSource.SubscribeList')[0] ?? [];
  expect(cookie).toBe(1);
  expect(safeArrayItems(sent as ReturnType<typeof safeArray>)).toEqual(
    ['A', 'C', 'F'].map((name) => subscriptionTo(name).serialize()),
  );
  expect(station.argumentsOf('log.LogMessageFunctional')).toHaveLength(4);
});

test('a registration ends once, and a failed one says why', () => {
  wrapper.dispose();
  wrapper.dispose();
  expect(station.argumentsOf('parent.SimpleDataSource.UnRegister')).toEqual([[1]]);

  const failure = 'DirectDataSourceWrapper::initialise | StationNumber 1 | could not register datasource';
  station.host.parent.SimpleDataSource.Register = () => null;
  expect(() => wrapper.initialise(Receiver)).toThrow(new Error(failure));
  station.host.parent.SimpleDataSource.Register = () => {
    throw new Error('busy');
  };
  expect(() => wrapper.initialise(Receiver)).toThrow(`${failure} | Error: busy`);
  station.remove();
  expect(() => wrapper.initialise(Receiver)).toThrow('StationNumber -1 | could not register datasource | ');
  expect(wrapper.cookie).toBeNull();
});
