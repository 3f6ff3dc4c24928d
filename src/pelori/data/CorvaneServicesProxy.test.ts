import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { logLines } from '#hosts/faults/logLines.ts';
import { BusDouble, type RequestDouble } from '#hosts/server/BusDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { NotificationZoneViewModel } from '#pelori/notices/NotificationZoneViewModel.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PageAddress } from '#pelori/page/PageAddress.ts';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
import {
  CreateCursorRequest,
  CursorUpdate,
  LockTableRequest,
  TableLockOperation,
  UpdateCursorRequest,
  ViewDefinition,
  ViewDefOptions,
} from '#services/wire/generated/EquipmentServices.js';
import { PointValueType, WritePointRequest, WritePointResponse } from '#services/wire/generated/PointData.js';
import { CorvaneServicesProxy } from './CorvaneServicesProxy.ts';

const WRITE = 'PointData::WritePointData';

let server: BusDouble;
let library: GRPCWebCorvaneServicesPelori;
let proxy: CorvaneServicesProxy;
let errors: unknown[];

/** Requires nothing and is ready at once, as the demonstration library is. */
class ReadyServices extends GRPCWebCorvaneServicesPelori {
  override isReady = true;
  override getRequirements = () => [];
  override register = () => this.createServices(server);
}

beforeEach(() => {
  vi.useFakeTimers();
  errors = logLines('error');
  server = new BusDouble();
  library = new ReadyServices();
  proxy = new CorvaneServicesProxy(library);
});

afterEach(() => {
  for (const notice of [...zone.notifications()]) zone.hideNotification(notice);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const zone = new NotificationZoneViewModel();
const titles = () => zone.notifications().map(({ title }) => title);

const rows = (updateId: number) => ({ totalRows: 1, updateId, rows: [] });
const cursorUpdate = (updateId: number) => ({
  cursorId: 'cursor1',
  updateInfo: JSON.stringify(rows(updateId)),
});

function openTable(onUpdate = vi.fn()) {
  proxy.createTableCursor('Pumps', { column: 'Name' }, null, 0, 20, onUpdate);
  const table = server.last('EquipmentManager::CreateTableCursor');
  table.reply(CursorUpdate, cursorUpdate(1));
  return { table, onUpdate };
}

test('a library that requires nothing serves requests at once', () => {
  expect(proxy.isLoaded()).toBe(true);
  const onView = vi.fn();
  proxy.getViewDefinition({ point: 'P101' }, null, onView);
  const request = server.last('EquipmentManager::GetViewDefinition');
  expect(request.read(ViewDefOptions)).toMatchObject({ context: '{"point":"P101"}', options: '{}' });
  request.reply(ViewDefinition, { id: 'view1', def: '{"pageParts":[]}' });
  expect(onView.mock.calls).toEqual([['view1', { pageParts: [] }]]);
});

test('a table gets each update, keeps an unchanged sort and is locked by the operator', () => {
  const { table, onUpdate } = openTable();
  expect(table.read(CreateCursorRequest)).toMatchObject({ sort: '{"column":"Name"}', filter: '{}' });
  table.reply(CursorUpdate, cursorUpdate(2));
  expect(onUpdate.mock.calls).toEqual([
    ['cursor1', rows(1)],
    ['cursor1', rows(2)],
  ]);

  const onMoved = vi.fn();
  proxy.updateTableCursor('Pumps', null, null, 20, 20, onMoved);
  const update = server.last('EquipmentManager::UpdateTableCursor');
  expect(update.read(UpdateCursorRequest)).toMatchObject({ sort: '{}', filter: '{}', offset: 20 });
  update.reply(CursorUpdate, { cursorId: 'cursor1', updateInfo: '{"rows":' });
  expect(onMoved.mock.calls).toEqual([[null]]);
  expect(errors).toEqual([
    expect.stringMatching(/^CorvaneServicesProxy::updateTableCursor ID cursor1 \| Invalid JSON: \w/),
    '{"rows":',
  ]);

  for (const [state, lockOperation] of [
    [2, TableLockOperation.LOCKROWS],
    [1, TableLockOperation.UNLOCKROWS],
  ] as const) {
    proxy.setTableLockedState('cursor1', 2, state);
    expect(server.last('EquipmentManager::SetTableLockedState').read(LockTableRequest)).toMatchObject({
      lockOperation,
    });
  }
});

test('a table that is silent for too long is reported once, its rows as old, and follows the plant again', () => {
  const reports = () => errors.filter((text) => `${text}`.includes('createTableCursor | onError: | ')).length;
  const { table, onUpdate } = openTable();
  vi.advanceTimersByTime(45_000);
  expect(reports()).toBe(1);
  table.reply(CursorUpdate, cursorUpdate(2));
  vi.advanceTimersByTime(20_000);
  expect(reports()).toBe(2);
  expect(onUpdate.mock.calls).toEqual([
    ['cursor1', rows(1)],
    ['cursor1', null],
    ['cursor1', rows(2)],
    ['cursor1', null],
  ]);

  proxy.destroyCursor('cursor1');
  vi.advanceTimersByTime(45_000);
  expect(reports()).toBe(2);
});

test('one update that cannot be read is lost; the first, and a second in a row, leave the table without rows', () => {
  const onUpdate = vi.fn();
  proxy.createTableCursor('Pumps', null, null, 0, 20, onUpdate);
  const table = server.last('EquipmentManager::CreateTableCursor');
  const seen = ['{', '{}', '{', '{}', '{', '{'].map((updateInfo) => {
    onUpdate.mockClear();
    table.reply(CursorUpdate, { cursorId: 'cursor1', updateInfo });
    return onUpdate.mock.lastCall?.[1];
  });
  expect(seen).toEqual([null, {}, undefined, {}, undefined, null]);
});

test('a table is told when the server gives it up, refuses to open it or to change it', () => {
  const { table, onUpdate } = openTable();
  const onChange = vi.fn();
  proxy.updateTableCursor('Pumps', null, null, 20, 20, onChange);
  server.last('EquipmentManager::UpdateTableCursor').fail();
  expect(onChange).toHaveBeenCalledExactlyOnceWith(null);
  table.fail();
  expect(onUpdate).toHaveBeenLastCalledWith('cursor1', null);
  const onRefused = vi.fn();
  proxy.createTableCursor('Wells', null, null, 0, 20, onRefused);
  server.last('EquipmentManager::CreateTableCursor').fail();
  expect(onRefused).toHaveBeenCalledExactlyOnceWith(null, null);
});

test('names each value that was not written, until its next try', () => {
  const write = (param: string, name: string) => {
    proxy.writePointData('P101', param, 120, 'real4', name, '120');
    return server.last(WRITE);
  };
  write('SP', 'Speed').reply(WritePointResponse, { status: 5 });
  write('HI', 'Limit').fail();
  expect(titles()).toEqual(['Speed of P101: 120 was not accepted', 'Limit of P101: 120 was not confirmed']);
  write('SP', 'Speed').reply(WritePointResponse, { status: 0 });
  expect(titles()).toEqual(['Limit of P101: 120 was not confirmed']);
});

test('a write is sent in its type, and its result comes back', () => {
  const onWritten = vi.fn();
  proxy.writePointData('P101', 'SP', 42.5, 'real8', null, null, null, onWritten);
  const request = server.last(WRITE);
  expect(request.read(WritePointRequest)).toMatchObject({
    pointParam: { pointName: 'P101', parameterName: 'SP' },
    rawValue: { dble: 42.5 },
    writeType: PointValueType.DT_DBLE,
  });
  request.reply(WritePointResponse, { status: 4 });
  expect(onWritten.mock.calls).toEqual([[expect.objectContaining({ status: 4 })]]);
});

test('tokens that stay due are fetched ever more rarely, one request at a time, and end no notice', async () => {
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({}));
  vi.spyOn(library, 'updateUser').mockImplementation(() => library.publishEvent('TokenRefreshRequired'));
  library.isReady = false;
  library.publishEvent('ErrorCreateSessionTimeout');
  library.publishEvent('TokenRefreshRequired');
  library.publishEvent('TokenRefreshRequired');
  await vi.advanceTimersByTimeAsync(13_000);
  expect(fetch).toHaveBeenCalledTimes(4);
  expect(titles()).toEqual(['Cannot connect to server']);
  library.publishEvent('Ready');
  expect(titles()).toEqual([]);
});

test('the page is loaded anew once the server has pages and sessions again, not only data', async () => {
  vi.stubGlobal('location', { href: 'http://server/station/' });
  const reload = vi.spyOn(PageAddress, 'reload').mockReturnValue();
  const status: Record<string, number> = {};
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    async (url) => new Response('<!DOCTYPE html>', { status: status[String(url)] ?? 200 }),
  );
  for (const url of ['http://server/station/', EquipmentAppOptions.sessionInfoUrl]) {
    status[url] = 502;
    library.publishEvent('PageRefreshRequired');
    await vi.advanceTimersByTimeAsync(100);
    expect(reload).not.toHaveBeenCalled();
    delete status[url];
  }
  library.publishEvent('PageRefreshRequired');
  await vi.advanceTimersByTimeAsync(100);
  expect(reload).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});

test('tokens that could not be fetched are asked for again', async () => {
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new Error('Busy')).mockResolvedValue(Response.json({}));
  const updateUser = vi.spyOn(library, 'updateUser').mockReturnValue();
  library.publishEvent('TokenRefreshRequired');
  await vi.advanceTimersByTimeAsync(100);
  expect(titles()).toEqual(['Cannot connect to server']);
  await vi.advanceTimersByTimeAsync(2000);
  expect(updateUser).toHaveBeenCalledOnce();
  expect(titles()).toEqual([]);
});

const loseConnection = () => library.publishEvent('Disconnected');

test.each([
  { name: 'its type is unknown', type: 'bool', status: 11 },
  { name: 'the server refuses it', after: () => server.last(WRITE).fail(), status: 1 },
  { name: 'the server never answers', after: () => vi.advanceTimersByTime(20_000), status: 1 },
  { name: 'the connection is lost before its reply', after: loseConnection, status: 1 },
  { name: 'the connection is lost already', before: loseConnection, status: 1 },
  { name: 'the page gives up its connection', after: () => server.last(WRITE).replies.complete(), status: 1 },
])('a write tells its caller that it failed when $name', ({ type = 'int4', before, after, status }) => {
  before?.();
  const onWritten = vi.fn();
  proxy.writePointData('P101', 'SP', 1, type, null, null, null, onWritten);
  after?.();
  expect(onWritten.mock.calls).toEqual([[{ status }]]);
});

test.each([
  {
    end: 'accepts',
    answer: (write: RequestDouble) => write.reply(WritePointResponse, { status: 0 }),
    status: 0,
  },
  { end: 'refuses', answer: (write: RequestDouble) => write.fail(), status: 1 },
  { end: 'leaves unanswered', answer: () => vi.advanceTimersByTime(19_000), status: 1 },
])(
  'the last value entered is the last to leave, also when the server $end the first',
  ({ answer, status }) => {
    const heard: string[] = [];
    const sent = () =>
      server.requests.map((request) => {
        const { pointParam, rawValue } = request.read(WritePointRequest);
        return `${pointParam?.parameterName}=${rawValue?.int4}`;
      });
    const write = (param: string, value: number) =>
      proxy.writePointData('P101', param, value, 'int4', null, null, null, (result) =>
        heard.push(`${value}: ${result.status} after ${sent().at(-1)}`),
      );
    write('SP', 60);
    vi.advanceTimersByTime(1000);
    write('SP', 70);
    write('HI', 90);
    expect(sent()).toEqual(['SP=60', 'HI=90']);
    server.last(WRITE).reply(WritePointResponse, { status: 0 });
    answer(server.requests[0] as RequestDouble);
    write('SP', 80);
    expect(titles()).toEqual([]);
    server.last(WRITE).reply(WritePointResponse, { status: 0 });
    server.last(WRITE).reply(WritePointResponse, { status: 5 });
    expect(sent()).toEqual(['SP=60', 'HI=90', 'SP=70', 'SP=80']);
    expect(heard).toEqual([
      '90: 0 after HI=90',
      `60: ${status} after HI=90`,
      '70: 0 after SP=70',
      '80: 5 after SP=80',
    ]);
    expect(titles()).toEqual(['SP of P101: 80 was not accepted']);
    expect(proxy['latestAnswers'].size).toBe(0);
  },
);

test('a write that waits for another when the connection is lost never leaves, and is named to the operator', () => {
  const heard = vi.fn();
  for (const value of [60, 70]) proxy.writePointData('P101', 'SP', value, 'int4', null, null, null, heard);
  loseConnection();
  expect(heard.mock.calls).toEqual([[{ status: 1 }], [{ status: 1 }]]);
  expect(server.requests).toHaveLength(1);
  expect(titles()).toEqual(['SP of P101: 70 was not confirmed', 'Connection to the server has been lost']);
  proxy.writePointData('P101', 'SP', 80, 'int4');
  expect(titles()).toEqual(['SP of P101: 80 was not confirmed', 'Connection to the server has been lost']);
});

test('a failed request is logged, told to the station and answered all the same', () => {
  const station = new StationDouble().install();
  const onModel = vi.fn();
  proxy.getAssetModel(onModel);
  server.last('PointData::GetAssetModel').fail('No model');
  const text = 'CorvaneServicesProxy::getAssetModel | onError:';
  expect(errors).toEqual([`${text} | Error: No model`, expect.stringContaining('at ')]);
  expect(station.calls).toContainEqual({ member: 'SilverlightServices.RaiseError', args: [text] });
  expect(onModel.mock.calls).toEqual([[null]]);
  Object.assign(station.host.SilverlightServices as object, {
    RaiseError: () => {
      throw new Error('Busy');
    },
  });
  proxy.getAssetModel(onModel);
  server.last('PointData::GetAssetModel').fail('No model');
  expect(onModel.mock.calls, 'when the station refuses to hear of it').toEqual([[null], [null]]);

  errors.length = 0;
  proxy.destroyView('view1');
  proxy.dispose();
  server.last('EquipmentManager::DestroyView').fail('The page has gone');
  expect(errors).toEqual([]);
  station.remove();
});

test('what a page gives up after the connection was lost is no failure', () => {
  openTable();
  loseConnection();
  proxy.destroyCursor('cursor1');
  proxy.destroyView('view1');
  expect(errors).toEqual([]);
});

test('a table and its view stay until the server has made the list of its rows, and then have their own time', () => {
  openTable();
  const later = () => server.requests.slice(1).map(({ topic }) => topic.split('::')[1]);
  proxy.createNavigationList('cursor1', 1, 0, 60);
  proxy.destroyCursor('cursor1');
  proxy.destroyView('view1');
  vi.advanceTimersByTime(19_000);
  expect(later()).toEqual(['CreateNavigationList']);
  server.last('EquipmentManager::CreateNavigationList').fail();
  vi.advanceTimersByTime(19_000);
  expect(later()).toEqual(['CreateNavigationList', 'DestroyCursor', 'DestroyView']);
  expect(server.requests.map(({ isOpen }) => isOpen)).toEqual([false, false, true, true]);
});

test.each([
  { end: 'a refusal', fail: (request: RequestDouble) => request.fail() },
  { end: 'silence', fail: () => vi.advanceTimersByTime(20_000) },
])('every request is answered after $end, and given up', ({ fail }) => {
  const { table } = openTable();
  const answers = vi.fn();
  const ask = (name: string, request: (answer: (...reply: unknown[]) => void) => void) =>
    request((...reply) => answers(name, ...reply));
  ask('view', (answer) => proxy.getViewDefinition({ point: 'P1' }, null, answer));
  ask('rows', (answer) => proxy.updateTableCursor('Pumps', null, null, 0, 5, answer));
  ask('lock', (answer) => proxy.setTableLockedState('cursor1', 1, Constants.TABLE_LOCK_STATE_LOCKED, answer));
  ask('neighbours', (answer) => proxy.createNavigationList('cursor1', 1, 0, 60, answer));
  ask('save', (answer) => proxy.updateEquipmentList('L1', null, null, [], answer));
  ask('delete', (answer) => proxy.deleteEquipmentList('L1', answer));
  ask('texts', (answer) => proxy.getEnumValues([], answer));
  const requests = server.requests.filter((request) => request !== table);
  for (const request of requests) if (request.isOpen) fail(request);
  expect(answers.mock.calls).toEqual([
    ['view', null, null],
    ['rows', null],
    ['lock', null],
    ['neighbours', '', null],
    ['save', ''],
    ['delete', false],
    ['texts', null],
  ]);
  expect(requests.filter(({ isOpen }) => isOpen)).toEqual([]);
});
