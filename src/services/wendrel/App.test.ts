import { type Observable, Subscription } from 'rxjs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  CreateCursorRequest,
  CursorDestroyed,
  CursorUpdate,
  DestroyCursorRequest,
  LockTableRequest,
  NavListCreate,
  NavListRequest,
  NavListUpdate,
  UpdateCursorRequest,
  ViewDefinition,
  ViewDefOptions,
  ViewKeptAlive,
} from '#services/wire/generated/EquipmentServices.js';
import { Any } from '#services/wire/generated/Lumeo.js';
import { AssetModel } from '#services/wire/generated/PointData.js';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import { App } from './App.ts';
import type { Plugin } from './Plugin.ts';
import { ProtoUtils } from './ProtoUtils.ts';

let published: { key: string; reply: Any }[];
let log: string[];
let app: App;
let open: Subscription;

beforeEach(() => {
  vi.useFakeTimers();
  published = [];
  log = [];
  open = new Subscription();
  const plugin: Plugin = {
    setInterval: (handler, timeout) => setInterval(handler, timeout),
    setTimeout: (handler, timeout) => setTimeout(handler, timeout),
    clearInterval: (handle) => clearInterval(handle),
    logError: (message) => log.push(`error ${message}`),
    logWarn: (message) => log.push(`warn ${message}`),
    logInfo: (message) => log.push(`info ${message}`),
    publishMessage: (key, data) =>
      published.push({ key, reply: Any.decode(ProtoUtils.decodeStringToBytes(data)) }),
  };
  app = new App(plugin);
});
afterEach(() => {
  open.unsubscribe();
  vi.useRealTimers();
});

const errors = () => log.filter((line) => line.startsWith('error'));

function payload<Value>(type: MessageType<Value>, fields: Fields<Value>): Any {
  return ProtoUtils.buildAnyMessage(type, 'kyv.Request', fields);
}

/** The replies that come while the request is made. */
function ask<Reply>(replyType: MessageType<Reply>, replies: Observable<Any>): Reply[] {
  const received: Reply[] = [];
  open.add(replies.subscribe((reply) => received.push(replyType.decode(reply.value))));
  return received;
}

function viewDefinition(context: object) {
  const [reply] = ask(
    ViewDefinition,
    app.send(
      'EquipmentManager::GetViewDefinition::ViewDefOptions',
      payload(ViewDefOptions, { context: JSON.stringify(context) }),
    ),
  );
  return { id: reply?.id, ...JSON.parse(reply?.def || '{}') };
}

function createCursor(tableDef: string, fields: Fields<CreateCursorRequest> = {}) {
  return ask(
    CursorUpdate,
    app.send(
      'EquipmentManager::CreateTableCursor::CreateCursorRequest',
      payload(CreateCursorRequest, { tableDef, ...fields }),
    ),
  );
}

function updateCursor(cursorId: string, fields: Fields<UpdateCursorRequest>) {
  const [reply] = ask(
    CursorUpdate,
    app.send(
      'EquipmentManager::UpdateTableCursor::UpdateCursorRequest',
      payload(UpdateCursorRequest, { cursorId, ...fields }),
    ),
  );
  return JSON.parse(reply?.updateInfo ?? 'null');
}

describe('view definitions', () => {
  test.each([
    { context: {}, name: 'Assets', parts: ['Wells', 'Ovens', 'Test', 'Pumps'] },
    { context: { point: '$OIL' }, name: 'Oil and Gas', parts: ['Wells', 'Pumps'] },
    { context: { point: '$LIST01' }, name: 'My Day', parts: ['Wells'] },
    { context: { point: '$METER' }, name: 'Durnaby', parts: [] },
  ])('the summary of $name shows $parts', ({ context, name, parts }) => {
    const { id, viewContext, pageParts, contentLinks } = viewDefinition(context);
    expect(id).toBe('ViewDefinition1');
    expect(viewContext).toEqual({
      pointName: context.point ?? '$ASSETMODEL',
      pointType: 'asset',
      viewName: name,
      viewLabel: name,
    });
    expect(pageParts.map((part: { label: string }) => part.label)).toEqual(parts);
    expect(contentLinks).toBeUndefined();
  });

  test.each([
    { point: 'Well05', label: 'Detail', parts: ['Key Parameters'], links: [true, false, false] },
    { point: 'Well05', view: 'trend', label: 'Trend', parts: ['trend'], links: [false, true, false] },
    { point: 'OvenCap01', label: '', parts: [], links: [] },
    {
      point: 'test',
      view: 'trend',
      label: '',
      parts: ['Alarms', 'Alarms RTN', 'Alarms Other', 'State Icons'],
      links: [false],
    },
    {
      point: 'pumpwg030sup001',
      view: 'meter',
      label: 'Meter',
      parts: ['Summary', 'Gas Composition'],
      links: [false, false, true],
    },
    { point: 'pumpwg030sup001', view: 'other', label: '', parts: [], links: [false, false, false] },
  ])('the detail of $point, view $view, shows $parts', ({ point, view, label, parts, links }) => {
    const { viewContext, pageParts, contentLinks } = viewDefinition({ point, view });
    expect(viewContext).toMatchObject({ pointName: point, viewName: view ?? 'detail', viewLabel: label });
    expect(pageParts.map((part: { label?: string; type: string }) => part.label ?? part.type)).toEqual(parts);
    expect(
      contentLinks.map((group: { items: { isCurrent: boolean }[] }) => group.items[0]?.isCurrent),
    ).toEqual(links);
  });

  test('an unknown point gets an empty definition and a line in the log', () => {
    expect(viewDefinition({ point: 'well01' })).toEqual({ id: '' });
    expect(errors()).toHaveLength(1);
  });
});

describe('table cursors', () => {
  const rowsOf = (update?: CursorUpdate) => JSON.parse(update?.updateInfo ?? 'null');

  test('push after the call and every 5 s until destroyed, and start again', () => {
    const table = viewDefinition({ point: 'pumpwg030sup001' }).pageParts[1].name;
    const updates = createCursor(table, { windowSize: 1 });
    expect(updates).toHaveLength(0);
    vi.advanceTimersByTime(0);
    expect(updates).toHaveLength(1);
    expect(updates[0]?.cursorId).toBe(table);
    const first = rowsOf(updates[0]);
    expect(first).toMatchObject({ totalRows: 1, updateId: 0, sequenceNo: 0, rows: [{ index: 0 }] });
    expect(first.rows[0].cells).toHaveLength(6);
    const { value, ...source } = first.rows[0].cells[0].source;
    expect(Number(value.data)).toBeGreaterThanOrEqual(300);
    expect(Number(value.data)).toBeLessThan(400);
    expect(source).toEqual({ point: 'pumpwg030sup001', param: 'PV', quality: 704, presentationType: 0 });

    vi.advanceTimersByTime(10_000);
    expect(updates.map((update) => rowsOf(update).sequenceNo)).toEqual([0, 1, 2]);

    const again = createCursor(table, { windowSize: 1 });
    vi.advanceTimersByTime(5000);
    expect(updates, 'of a cursor that another has replaced').toHaveLength(3);
    expect(again).toHaveLength(2);

    const destroy = () =>
      ask(
        CursorDestroyed,
        app.send(
          'EquipmentManager::DestroyCursor::DestroyCursorRequest',
          payload(DestroyCursorRequest, { cursorId: table }),
        ),
      );
    expect(destroy()).toEqual([{ destroyed: true }]);
    expect(vi.getTimerCount()).toBe(0);

    const late = createCursor(table);
    destroy();
    vi.advanceTimersByTime(10_000);
    expect(again).toHaveLength(2);
    expect(late).toHaveLength(0);
  });

  test('a window keeps to the rows there are', () => {
    const wells = viewDefinition({ point: '$LIST01' }).pageParts[0].name;
    const window = (offset: number, windowSize: number) => {
      const { totalRows, rows } = updateCursor(wells, { offset, windowSize });
      return [totalRows, rows.map((row: { index: number }) => row.index)];
    };
    expect(window(2, 20)).toEqual([4, [2, 3]]);
    expect(window(4, 20)).toEqual([4, []]);
    expect(window(0, 0)).toEqual([4, []]);
    window(1, 2);
    const [locked] = ask(
      CursorUpdate,
      app.send(
        'EquipmentManager::SetTableLockedState::LockTableRequest',
        payload(LockTableRequest, { cursorId: wells }),
      ),
    );
    expect(rowsOf(locked).rows.map((row: { index: number }) => row.index)).toEqual([1, 2]);
    expect(updateCursor('TableCursor0', {})).toBeNull();
  });

  test('a table kept from one asset to the next shows the new asset', () => {
    const wells = viewDefinition({ point: '$LIST01' }).pageParts[0].name;
    const total = (filter: string) => updateCursor(wells, { filter, windowSize: 1 }).totalRows;
    expect(total('{"assets":["$OIL"],"namedFilters":[]}')).toBe(63);
    expect(total('{}')).toBe(63);
    expect(total('{"assets":["$OVEN"]}')).toBe(0);
    expect(total('{"assets":[]}')).toBe(4);

    const detail = viewDefinition({ point: 'Well05' }).pageParts[0].name;
    expect(updateCursor(detail, { filter: '{"assets":["Well05"]}' }).totalRows).toBe(1);
  });

  test('a navigation list leads through the rows as they were', () => {
    const wells = viewDefinition({ point: '$OIL' }).pageParts[0].name;
    const [created] = ask(
      NavListUpdate,
      app.send(
        'EquipmentManager::CreateNavigationList::NavListCreate',
        payload(NavListCreate, { context: wells, offset: 0, windowSize: 60 }),
      ),
    );
    expect(JSON.parse(created?.updateInfo ?? '').entries).toHaveLength(60);
    updateCursor(wells, { filter: '{"assets":["$LIST01"]}' });
    const [next] = ask(
      NavListUpdate,
      app.send(
        'EquipmentManager::GetNavigationListData::NavListRequest',
        payload(NavListRequest, { listId: created?.listId ?? '', offset: 40, windowSize: 20 }),
      ),
    );
    const { offset, totalRows, entries } = JSON.parse(next?.updateInfo ?? '');
    expect({ offset, totalRows }).toEqual({ offset: 40, totalRows: 63 });
    expect(entries).toHaveLength(20);
    expect(entries[2]).toEqual({
      content: { label: 'Well 42', description: 'Well042' },
      isCurrent: false,
      command: { action: 'NavigateInternal', context: { point: 'Well042' } },
    });
  });
});

test('serves the asset model', () => {
  const [model] = ask(AssetModel, app.send('PointData::GetAssetModel::Empty', payload(ViewDefOptions, {})));
  expect(model?.lists?.children.map((asset) => asset.description)).toEqual(['My Day', 'My Week']);
  expect(model?.assets?.children).toHaveLength(4);
});

test.each([
  ['ScadaController::CreateTableCursor::X', 'Could not find service ScadaController'],
  ['PointData::ReadPointData::ReadPointRequest', 'Could not find ReadPointData in service PointData'],
  ['EquipmentManager::constructor::X', 'Could not find constructor in service EquipmentManager'],
])('%s has no answer', (topic, complaint) => {
  const complete = vi.fn();
  app.send(topic, payload(ViewDefOptions, {})).subscribe({ complete });
  expect(complete).toHaveBeenCalledOnce();
  expect(errors()).toEqual([`error Yssel | ${complaint}`]);
});

describe('a native host', () => {
  const send = (topic: string, request: Any) => app.handleSend(topic, [...Any.encode(request)], 'key 7');

  test('gets the reply inside its call, and every update under the same key', () => {
    const table = viewDefinition({}).pageParts[0].name;
    send('EquipmentManager::KeepPageViewAlive::ViewId', payload(ViewDefOptions, {}));
    expect(published.map(({ key, reply }) => [key, reply.type_url, [...reply.value]])).toEqual([
      ['key 7', 'type.googleapis.com/kyv.ViewKeptAlive', [...ViewKeptAlive.encode({ alive: true })]],
    ]);

    send(
      'EquipmentManager::CreateTableCursor::CreateCursorRequest',
      payload(CreateCursorRequest, { tableDef: table, windowSize: 20 }),
    );
    expect(published).toHaveLength(1);
    vi.advanceTimersByTime(5000);
    expect(published.map(({ key }) => key)).toEqual(['key 7', 'key 7', 'key 7']);
  });

  test('makes a second plant without handing anything over', () => {
    app = new App();
    send('EquipmentManager::KeepPageViewAlive::ViewId', payload(ViewDefOptions, {}));
    expect(published).toHaveLength(1);
  });

  test('finds a request that nobody understands in its log', () => {
    app.handleSend('EquipmentManager::GetViewDefinition::ViewDefOptions', [255, 255], 'key');
    send(
      'EquipmentManager::GetViewDefinition::ViewDefOptions',
      payload(ViewDefOptions, { context: 'no JSON' }),
    );
    expect(published).toEqual([]);
    expect(errors()).toHaveLength(2);
    expect(errors()[0]).toMatch('Yssel | handleSend response failure | ');
  });
});

test('byte strings keep every byte, also inside a capsule', () => {
  const bytes = Uint8Array.from({ length: 256 }, (_, byte) => byte);
  expect(ProtoUtils.decodeStringToBytes(ProtoUtils.encodeBytesToString(bytes))).toEqual(bytes);
  const capsule = ProtoUtils.unpackCapsule(
    ProtoUtils.packCapsule({ type_url: 'x', value: bytes }, '7', 'A::B'),
  );
  expect(capsule).toMatchObject({ reqno: '7', topic: 'A::B', payload: { type_url: 'x', value: bytes } });
});
