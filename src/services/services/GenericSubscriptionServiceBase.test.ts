import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusDouble, type RequestDouble } from '#hosts/server/BusDouble.ts';
import {
  SubscribeUnitTimelineReply,
  SubscribeUnitTimelineRequest,
  UnitTimelineSubscribeFunction,
  UnitTimelineSubscribeStatus,
} from '#services/wire/generated/ActivityManagerInterface.js';
import { UnitTimelineService } from './UnitTimelineService.ts';

const { UT_SUBFUNC_SUBSCRIBE, UT_SUBFUNC_CANCEL, UT_SUBFUNC_KEEPALIVE } = UnitTimelineSubscribeFunction;
const { UT_SUBSTATUS_FAILED } = UnitTimelineSubscribeStatus;

let bus: BusDouble;
let service: UnitTimelineService;

beforeEach(() => {
  vi.useFakeTimers();
  bus = new BusDouble();
  service = new UnitTimelineService(bus);
});

afterEach(() => {
  service.dispose();
  vi.useRealTimers();
});

/** Subscribes to an index; the server's first reply names the subscription. */
function follow(requestId?: string) {
  const seen: unknown[] = [];
  service.subscribeUnitTimelineUpdate('unit 1')?.subscribe({
    next: (update) => seen.push(update.reply),
    error: (error) => seen.push(error),
    complete: () => seen.push('complete'),
  });
  const request = bus.requests.at(-1) as RequestDouble;
  if (requestId) request.reply(SubscribeUnitTimelineReply, { requestId, reply: 'first' });
  return { seen, request };
}

/** What has been sent with a function, by request id. */
function sent(what: UnitTimelineSubscribeFunction): string[] {
  return bus.requests
    .map((request) => request.read(SubscribeUnitTimelineRequest))
    .flatMap((fields) => (fields.function === what ? [fields.requestId] : []));
}

test('a subscription is kept alive from its first reply on and receives every further one', () => {
  const waiting = follow();
  const { seen, request } = follow('18446744073709551615');
  request.reply(SubscribeUnitTimelineReply, { requestId: '18446744073709551615', reply: 'second' });
  vi.advanceTimersByTime(20_000);
  expect(seen).toEqual(['first', 'second']);
  expect(sent(UT_SUBFUNC_KEEPALIVE)).toEqual(['18446744073709551615', '18446744073709551615']);
  expect(sent(UT_SUBFUNC_SUBSCRIBE)).toHaveLength(2);
  expect(waiting.seen).toEqual([]);
});

test('an answered keep-alive no longer waits on the bus', () => {
  const { seen } = follow('7');
  vi.advanceTimersByTime(10_000);
  const keepAlive = bus.requests.at(-1) as RequestDouble;
  keepAlive.reply(SubscribeUnitTimelineReply, { requestId: '7' });
  expect(keepAlive.isOpen).toBe(false);
  expect(seen).toEqual(['first']);
});

test.each([
  {
    name: 'the server no longer knows the subscription, though the request succeeded',
    answer: (keepAlive: RequestDouble) =>
      keepAlive.reply(SubscribeUnitTimelineReply, { succeeded: true, status: UT_SUBSTATUS_FAILED }),
  },
  { name: 'the keep-alive fails', answer: (keepAlive: RequestDouble) => keepAlive.fail() },
])('$name: the caller hears of it and the server gets one cancel', ({ answer }) => {
  const { seen, request } = follow('7');
  vi.advanceTimersByTime(10_000);
  answer(bus.requests.at(-1) as RequestDouble);
  expect(seen).toEqual(['first', 'keepalive failed']);
  expect(sent(UT_SUBFUNC_CANCEL)).toEqual(['7']);
  expect(request.isOpen).toBe(false);
  vi.advanceTimersByTime(20_000);
  expect(sent(UT_SUBFUNC_KEEPALIVE)).toEqual(['7']);
});

test.each([
  { name: 'after its first reply', leavesEarly: false },
  { name: 'before its first reply', leavesEarly: true },
])('a caller who leaves its stream $name ends the subscription', ({ leavesEarly }) => {
  const caller = service.subscribeUnitTimelineUpdate('unit 1')?.subscribe();
  const [request] = bus.requests;
  if (leavesEarly) caller?.unsubscribe();
  request?.reply(SubscribeUnitTimelineReply, { requestId: '7' });
  caller?.unsubscribe();
  expect(request?.isOpen).toBe(false);
  expect(sent(UT_SUBFUNC_CANCEL)).toEqual(['7']);
  vi.advanceTimersByTime(10_000);
  expect(sent(UT_SUBFUNC_KEEPALIVE)).toEqual([]);
});

test('a cancel ends the stream at once and reaches the server when its own stream is subscribed', () => {
  const { seen } = follow('7');
  const cancel = service.cancelUnitTimelineUpdate(7 as never);
  expect(seen).toEqual(['first', 'complete']);
  expect(sent(UT_SUBFUNC_CANCEL)).toEqual([]);

  const replies: unknown[] = [];
  cancel?.subscribe((reply) => replies.push(reply));
  bus.requests.at(-1)?.reply(SubscribeUnitTimelineReply, { succeeded: true });
  expect(replies).toEqual([{ succeeded: true }]);
});

test('disposal cancels every subscription, ends its stream and all keep-alives', () => {
  const followed = ['1', '2', '3'].map((requestId) => follow(requestId));
  service.dispose();
  expect(sent(UT_SUBFUNC_CANCEL)).toEqual(['1', '2', '3']);
  expect(followed.map(({ seen }) => seen.at(-1))).toEqual(['complete', 'complete', 'complete']);
  expect(vi.getTimerCount()).toBe(0);
  expect(service.subscribeUnitTimelineUpdate('unit 1')).toBeNull();
  expect(service.cancelUnitTimelineUpdate('1')).toBeNull();
  expect(service.createUnitTimelineIndex('{}')).toBeNull();
});
