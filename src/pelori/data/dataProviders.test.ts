/*
 * Runs the data providers against a server double that is made anew for each test. The double
 * notes the requests that reach it, and a test answers one through the callback that replyTo hands
 * out. Taking the noted requests empties the list, so each such expectation covers what was asked
 * since the one before.
 */
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { bus } from '#pelori/page/Bus.ts';
import { EquipmentListProvider } from './EquipmentListProvider.ts';
import { GenericDataWriter } from './GenericDataWriter.ts';
import { PointHistoryProvider } from './PointHistoryProvider.ts';
import { ServerDataProvider } from './ServerDataProvider.ts';
import { ViewDefinitionProvider } from './ViewDefinitionProvider.ts';

let server: ServerDataDouble;
beforeEach(() => {
  server = new ServerDataDouble();
});
afterEach(() => void vi.restoreAllMocks());

test('an edited list is deleted only once its successor exists', () => {
  const edited = vi.fn();
  const announced = vi.fn();
  const subscription = bus.subscribe('assetmodelchanged', announced);
  EquipmentListProvider.editList('$LIST01', 'Pumps', 'Field', ['P1', 'P2'], edited);
  const reply = server.replyTo('updateEquipmentList');
  expect(server.takeRequests()).toEqual([['updateEquipmentList', null, 'Field', 'Pumps', ['P1', 'P2']]]);

  // An empty id means that no successor was made: the model is fetched again, the caller hears the
  // empty id, and $LIST01 stays undeleted.
  reply('');
  expect(server.takeRequests()).toEqual([['getAssetModel']]);
  reply('$LIST02');
  server.replyTo('deleteEquipmentList')(true);
  server.replyTo('getAssetModel')({ assets: null, lists: null });
  subscription.dispose();
  // The new id fetches the model at once, and the confirmed deletion fetches it again. Of the
  // three fetches in this test one is answered, hence the single announcement.
  expect(server.takeRequests()).toEqual([
    ['getAssetModel'],
    ['deleteEquipmentList', '$LIST01'],
    ['getAssetModel'],
  ]);
  expect(edited.mock.calls).toEqual([[''], ['$LIST02']]);
  expect(announced).toHaveBeenCalledExactlyOnceWith({ assets: null, lists: null });
});

test('an asset model that was asked for earlier never replaces a later one', () => {
  const announced = vi.fn();
  const subscription = bus.subscribe('assetmodelchanged', announced);
  const [first, second, third] = [1, 2, 3].map((model) => {
    EquipmentListProvider.getAssetModel();
    const reply = server.replyTo('getAssetModel');
    return () => reply(model);
  });
  // Model 2 arrives first and is announced. Model 1 was asked for before it and is dropped, while
  // 3 was asked for later and still counts.
  for (const answer of [second, first, third]) answer?.();
  subscription.dispose();
  expect(announced.mock.calls).toEqual([[2], [3]]);
});

test('a write command reaches the point of its element; other commands reach none', () => {
  GenericDataWriter.initialise();
  const source = { dataRefPoint: ko.observable('PUMP1'), dataRefParam: 'SP', _types: {} };
  const typed = { ...source, _types: { value: ko.observable('real8') } };
  const write = (value: unknown, customAction = 'WriteValue') => ({ customAction, value });
  // Falsy values such as 0 and false are real values and get written; null is not. The action's
  // name must match in case, and a message lacking its source or parameters is passed over without
  // an error.
  for (const message of [
    { source: typed, parameters: write(0), metaData: { label: ko.observable('Setpoint') } },
    { source, parameters: write(false) },
    { source, parameters: write(null) },
    { source, parameters: write(1, 'writevalue') },
    { parameters: write(1) },
    { source },
    undefined,
  ]) {
    bus.publish('command.Custom', message);
  }
  // A type or label that the element doesn't have goes out as an empty text.
  expect(server.takeRequests()).toEqual([
    ['writePointData', 'PUMP1', 'SP', 0, 'real8', 'Setpoint', '', ''],
    ['writePointData', 'PUMP1', 'SP', false, '', '', '', ''],
  ]);
});

test('the sample modes are looked up when they are needed; the mobile host has none', () => {
  expect(ServerDataProvider.proxy).not.toHaveBeenCalled();
  expect(PointHistoryProvider.HistorySampleMode).toBeUndefined();
  const HistorySampleMode = { SAMPLE_MODE_SNAPSHOT: 0, SAMPLE_MODE_AVERAGE: 1 } as const;
  // The second read sees the replaced proxy, so the modes must not be remembered from the first.
  vi.mocked(ServerDataProvider.proxy).mockReturnValue({ constants: { HistorySampleMode } } as never);
  expect(PointHistoryProvider.HistorySampleMode).toBe(HistorySampleMode);
});

test('only a view that exists is released', () => {
  ViewDefinitionProvider.destroyView(null);
  ViewDefinitionProvider.destroyView('v1');
  expect(server.takeRequests()).toEqual([['destroyView', 'v1']]);
});
