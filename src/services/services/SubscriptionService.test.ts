import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusDouble, type RequestDouble } from '#hosts/server/BusDouble.ts';
import { Subscription } from '#services/entities/Subscription.ts';
import { SubscriptionStatus } from '#services/entities/SubscriptionStatus.ts';
import {
  type PointValue,
  PointValueFields,
  PointValueType,
  SubscribeFunction,
  SubscribeRequest,
  SubscribeResponse,
  SubscribeStatus,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { SubscriptionService } from './SubscriptionService.ts';

const { SUBFUNC_SUBSCRIBE, SUBFUNC_CANCEL, SUBFUNC_KEEPALIVE, SUBFUNC_PAUSE, SUBFUNC_RESUME } =
  SubscribeFunction;
const { SUBFUNC_MODIFY } = SubscribeFunction;
const FAILED = SubscribeStatus.SUBSTATUS_FAILED;
const LARGE_ID = '18446744073709551615';
const LEVEL = { pointName: 'TANK1', parameterName: 'PV' };
const FLOW = { pointName: 'PUMP1', parameterName: 'FLOW' };

let bus: BusDouble;
let service: SubscriptionService;
beforeEach(() => {
  vi.useFakeTimers();
  bus = new BusDouble();
  service = new SubscriptionService(bus);
});
afterEach(() => {
  service.dispose();
  vi.useRealTimers();
});

function reading(itemId: string, dble: number): Fields<PointValue> {
  const fields = PointValueFields.FIELD_VALUE | PointValueFields.FIELD_TYPE;
  return { itemId, fields, type: PointValueType.DT_DBLE, value: { dble } };
}

/** Subscribes a list and has the server confirm it under an id. */
function open(listId: string, points = [LEVEL]): { list: Subscription; request: RequestDouble } {
  const list = service.createSubscription(points, {});
  const request = bus.requests.at(-1);
  if (!list || !request) throw new Error('Nothing was subscribed');
  request.reply(SubscribeResponse, { listId });
  return { list, request };
}

const sent = () =>
  bus.requests.map((request) => {
    const { function: what, listId } = request.read(SubscribeRequest);
    return [what, listId];
  });

test('a live list hands out the same items with each update', () => {
  const list = service.createSubscription([LEVEL, FLOW, LEVEL], { includeUnits: true, includeRange: true });
  expect(bus.requests[0]?.read(SubscribeRequest)).toMatchObject({
    function: SUBFUNC_SUBSCRIBE,
    listId: '0',
    listPeriod: 1000,
    listFlags: 0,
    items: [{ itemId: 'TANK1.PV', itemFlags: 768 }, { itemId: 'PUMP1.FLOW' }, { itemId: 'TANK1.PV' }],
  });
  const seen: unknown[] = [];
  list?.itemsObservable?.subscribe({ next: (items) => seen.push(items), complete: () => seen.push('end') });
  expect(seen).toEqual([list?.items]);
  expect(list).toMatchObject({ listId: '0', status: SubscriptionStatus.Inactive });
  expect(list?.items?.map(({ value }) => value)).toEqual([null, null, null]);

  const [request] = bus.requests;
  request?.reply(SubscribeResponse, { listId: LARGE_ID });
  expect(list).toMatchObject({ listId: LARGE_ID, status: SubscriptionStatus.Active });
  expect(seen).toHaveLength(1);
  request?.replies.next({ type_url: '', value: Uint8Array.of(0x22, 0xff) });
  request?.reply(SubscribeResponse, {
    listId: LARGE_ID,
    itemValues: [reading('TANK1.PV', 0), reading('OTHER.PV', 5)],
  });
  expect(seen).toHaveLength(2);
  expect(seen[1]).toBe(seen[0]);
  expect(list?.items?.map(({ value }) => value)).toEqual([0, null, null]);

  const successor = vi.fn();
  list?.itemsObservable?.subscribe(successor);
  request?.reply(SubscribeResponse, { listId: LARGE_ID, itemValues: [reading('PUMP1.FLOW', 2)] });
  expect(successor).toHaveBeenCalledTimes(2);
  expect(seen).toHaveLength(2);

  request?.fail();
  expect(list?.status).toBe(SubscriptionStatus.Inactive);
});

test('every list is kept alive until it is cancelled; a lost one is told by its status', () => {
  const { list: first } = open('1');
  const { list: second, request: secondRequest } = open('2');
  open('3');
  bus.requests.length = 0;
  const confirmed = vi.fn();
  const cancel = service.cancelSubscription(second);
  expect(bus.requests).toEqual([]);
  cancel?.subscribe(confirmed);
  bus.requests[0]?.reply(SubscribeResponse, { function: SUBFUNC_CANCEL, listId: '2', status: FAILED });
  expect(confirmed).toHaveBeenCalledExactlyOnceWith(false);
  expect(second).toMatchObject({ items: null, itemsObservable: null });
  expect(secondRequest.isOpen).toBe(false);

  vi.advanceTimersByTime(20_000);
  expect(sent()).toEqual([
    [SUBFUNC_CANCEL, '2'],
    [SUBFUNC_KEEPALIVE, '1'],
    [SUBFUNC_KEEPALIVE, '3'],
  ]);
  const [, lost, broken] = bus.requests;
  lost?.reply(SubscribeResponse, { function: SUBFUNC_KEEPALIVE, listId: '1', status: FAILED });
  broken?.fail();
  expect(first.status).toBe(SubscriptionStatus.Inactive);
  expect(bus.requests.some(({ isOpen }) => isOpen)).toBe(false);

  vi.advanceTimersByTime(20_000);
  expect(sent().slice(3)).toEqual([
    [SUBFUNC_KEEPALIVE, '1'],
    [SUBFUNC_KEEPALIVE, '3'],
  ]);
});

test('a list that is given up too early is cancelled as soon as the server has named it', () => {
  const [early, refused] = [service.createSubscription([LEVEL], {}), service.createSubscription([FLOW], {})];
  const confirmed: unknown[] = [];
  for (const list of [early, refused]) {
    if (list) service.cancelSubscription(list)?.subscribe((isConfirmed) => confirmed.push(isConfirmed));
  }
  bus.requests[0]?.reply(SubscribeResponse, { listId: '7' });
  bus.requests[1]?.fail();
  expect(sent().slice(2)).toEqual([[SUBFUNC_CANCEL, '7']]);
  bus.requests[2]?.reply(SubscribeResponse, { listId: '7', function: SUBFUNC_CANCEL });
  expect(confirmed).toEqual([false, true]);
  expect(bus.requests[0]?.isOpen).toBe(false);
});

test('a list whose cancel fails ends all the same', () => {
  const { list, request } = open('1');
  const failed = vi.fn();
  service.cancelSubscription(list)?.subscribe({ error: failed });
  bus.requests.at(-1)?.fail();
  expect(failed).toHaveBeenCalledOnce();
  expect(request.isOpen).toBe(false);
});

test('pauses and resumes as the server confirms', () => {
  const { list } = open('1');
  const answers: boolean[] = [];
  service.pauseSubscription(list)?.subscribe((confirmed) => answers.push(confirmed));
  bus.requests.at(-1)?.reply(SubscribeResponse, { function: SUBFUNC_PAUSE, listId: '1' });
  expect(list.status).toBe(SubscriptionStatus.Paused);
  service.resumeSubscription(list)?.subscribe((confirmed) => answers.push(confirmed));
  const resume = bus.requests.at(-1);
  resume?.reply(SubscribeResponse, { function: SUBFUNC_RESUME, listId: '1', status: FAILED });
  expect(list.status).toBe(SubscriptionStatus.Paused);
  resume?.reply(SubscribeResponse, { function: SUBFUNC_RESUME, listId: '1' });
  expect(list.status).toBe(SubscriptionStatus.Active);
  expect(answers).toEqual([true, false, true]);
  list.dispose();
  expect(bus.requests.some(({ isOpen }) => isOpen)).toBe(false);
});

test('a list is changed by its id, and the id 0 of lists without an answer names none', () => {
  const waiting = service.createSubscription([LEVEL], {});
  const { list } = open('7');
  const before = list.items;
  service.modifySubscription(7 as never, [FLOW], { period: 500 })?.subscribe();
  expect(bus.requests.at(-1)?.read(SubscribeRequest)).toMatchObject({
    function: SUBFUNC_MODIFY,
    listId: '7',
    listPeriod: 500,
  });
  expect(list.items).not.toBe(before);
  expect(list.items).toMatchObject([{ itemId: 'PUMP1.FLOW', value: null }]);

  service.modifySubscription('0', [FLOW], {})?.subscribe();
  expect(waiting?.items).toMatchObject([{ itemId: 'TANK1.PV' }]);
  const failed = vi.fn();
  service.cancelSubscriptionByListId(0 as never).subscribe({ error: failed });
  expect(failed).toHaveBeenCalledWith(
    'SubscriptionService::cancelSubscriptionByListId | Subscription listId 0 not found',
  );
  service.cancelSubscriptionByListId(7 as never).subscribe();
  expect(sent().at(-1)).toEqual([SUBFUNC_CANCEL, '7']);
});

test('disposal cancels every list that the server knows', () => {
  const ends = vi.fn();
  for (const id of ['1', '2', '3']) open(id).list.itemsObservable?.subscribe({ complete: ends });
  service.createSubscription([LEVEL], {});
  bus.requests.length = 0;
  service.dispose();
  expect(sent()).toEqual(['1', '2', '3'].map((id) => [SUBFUNC_CANCEL, id]));
  expect(ends).toHaveBeenCalledTimes(3);
  expect(service.createSubscription([LEVEL], {})).toBeNull();
  expect(service.cancelSubscription(new Subscription([]))).toBeNull();
  bus.requests[0]?.fail();
  vi.advanceTimersByTime(60_000);
  expect(bus.requests).toHaveLength(3);
});
