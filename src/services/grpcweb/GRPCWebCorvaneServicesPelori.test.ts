import { EMPTY, filter, firstValueFrom, NEVER, Subject, startWith } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { CursorUpdate } from '#services/wire/generated/EquipmentServices.js';
import type { Any } from '#services/wire/generated/Lumeo.js';
import {
  ErrorState,
  PointValueFields,
  PointValueType,
  SubscribeHistoryResponse,
  SubscribeResponse,
  WritePointRequest,
  WritePointResponse,
} from '#services/wire/generated/PointData.js';
import { GRPCWebCorvaneServicesPelori } from './GRPCWebCorvaneServicesPelori.ts';

const SUBSCRIBE = 'PointData::SubscribePointData::SubscribeRequest';
const SUBSCRIBE_HISTORY = 'PointData::SubscribeHistory::SubscribeHistoryRequest';
const LEVEL = { pointName: 'TANK1', parameterName: 'PV' };
const sessionInfo = { dataSessionId: '00010203-0405-0607-0809-0a0b0c0d0e0f', accessToken: '', idToken: '' };

let server: StationServer;
let library: GRPCWebCorvaneServicesPelori;
beforeEach(async () => {
  server = await StationServer.start({ port: 0 });
  library = new GRPCWebCorvaneServicesPelori();
  const log = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn(), exception: vi.fn() };
  library.register(log, { url: `${server.url}/station/data`, sessionInfo });
  await firstValueFrom(library.events.pipe(filter(({ message }) => message === 'Ready')));
});
afterEach(async () => {
  library.dispose();
  library.viewDefinitionService?.dispose();
  await server.stop();
});

test('shows live values and a refused write', async () => {
  const updates = new Subject<Any>();
  server.answer(SUBSCRIBE, () => updates);
  const list = library.subscriptionService?.createSubscription([LEVEL], {});
  const levels: unknown[] = [];
  list?.itemsObservable?.subscribe((items) => levels.push(items[0]?.value));
  await vi.waitFor(() => expect(updates.observed).toBe(true), 10_000);
  for (const dble of [1.5, 0]) {
    const fields = PointValueFields.FIELD_VALUE | PointValueFields.FIELD_TYPE;
    const value = { itemId: 'TANK1.PV', fields, type: PointValueType.DT_DBLE, value: { dble } };
    const reply = SubscribeResponse.encode({ listId: '9007199254740993', itemValues: [value] });
    updates.next(AnyUtils.packAny('kyv.SubscribeResponse', reply));
  }
  await vi.waitFor(() => expect(levels).toEqual([null, 1.5, 0]), 10_000);
  expect(list?.listId).toBe('9007199254740993');

  server.answer('PointData::WritePointData::WritePointRequest', ({ value }) => {
    const status = WritePointRequest.decode(value).rawValue?.dble === 0 ? ErrorState.READ_ONLY : 0;
    return [AnyUtils.packAny('kyv.WritePointResponse', WritePointResponse.encode({ status }))];
  });
  const write = library.pointDataService?.writePointData(LEVEL, '0', PointValueType.DT_DBLE);
  expect(await firstValueFrom(write ?? EMPTY)).toMatchObject({ status: ErrorState.READ_ONLY });
});

test('disposal ends what the server keeps for the page, and then says goodbye', async () => {
  const once = (reply: Any) => () => NEVER.pipe(startWith(reply));
  const cursor = AnyUtils.packAny('kyv.CursorUpdate', CursorUpdate.encode({ cursorId: 'c1' }));
  const list = AnyUtils.packAny('kyv.SubscribeResponse', SubscribeResponse.encode({ listId: '2' }));
  const history = SubscribeHistoryResponse.encode({ subscribeId: '3' });
  server.answer('EquipmentManager::CreateTableCursor::CreateCursorRequest', once(cursor));
  server.answer(SUBSCRIBE, once(list));
  server.answer(SUBSCRIBE_HISTORY, once(AnyUtils.packAny('kyv.SubscribeHistoryResponse', history)));
  const rows = vi.fn();
  library.tableCursorService?.createTableCursor('WELLS', '{}', '{}', 0, 20).subscribe(rows);
  const points = library.subscriptionService?.createSubscription([LEVEL], {});
  const trend = library.pointHistorySubscriptionService?.createSubscription([LEVEL], {
    sampleInterval: 1000,
  });
  await vi.waitFor(() => {
    expect(rows).toHaveBeenCalled();
    expect({ points: points?.listId, trend: trend?.subscribeId }).toEqual({ points: '2', trend: '3' });
  }, 10_000);

  const before = server.requests.length;
  library.dispose();
  library.dispose();
  await vi.waitFor(() => expect(server.requests).toHaveLength(before + 4), 10_000);
  // Each request is a call of its own: their numbers tell the order in which they left.
  const last = server.requests.slice(before).sort((a, b) => Number(a.reqno) - Number(b.reqno));
  expect(last.map(({ topic }) => topic)).toEqual([
    'EquipmentManager::DestroyCursor::DestroyCursorRequest',
    SUBSCRIBE,
    SUBSCRIBE_HISTORY,
    'Lumeo::Disconnect::Empty',
  ]);
});
