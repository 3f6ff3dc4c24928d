import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { LoggerProvider } from '#services/utils/LoggerUtils.ts';
import { Alert, type Any } from '#services/wire/generated/Lumeo.js';
import type { ReplyCapsule, RequestCapsule } from './ILumeoProxy.ts';
import { LumeoService } from './LumeoService.ts';

const request = AnyUtils.packAny('kyv.Request', new Uint8Array([1]));
const reply = AnyUtils.packAny('kyv.Reply', new Uint8Array([2]));

let nextNumber: number | null;
const receiveHandler = new Subject<ReplyCapsule>();
const send = vi.fn((_capsule: RequestCapsule) => (nextNumber === null ? null : nextNumber++));
const warn = vi.fn();
let bus: LumeoService;

beforeEach(() => {
  vi.useFakeTimers();
  nextNumber = 1;
  LoggerProvider.register({ debug() {}, info() {}, warn, error() {}, exception() {} });
  bus = new LumeoService({ receiveHandler, send, dispose() {} });
});

afterEach(() => {
  bus.dispose();
  LoggerProvider.register(null);
  vi.clearAllMocks();
  vi.useRealTimers();
});

function listen(multiResponse: boolean, stream = bus.send('A::B::C', request, multiResponse)) {
  const seen: unknown[] = [];
  const subscription = stream.subscribe({
    next: (payload: Any) => seen.push(payload),
    error: (error) => seen.push(error),
    complete: () => seen.push('complete'),
  });
  return { seen, subscription };
}

test('sends once for each subscription and matches replies by number alone', () => {
  const stream = bus.send('A::B::C', request, false);
  expect(send).not.toHaveBeenCalled();
  const first = listen(false, stream);
  const second = listen(false, stream);
  receiveHandler.next({ reqno: '2', payload: reply });
  expect(first.seen).toEqual([]);
  expect(second.seen).toEqual([reply, 'complete']);
  receiveHandler.next({ reqno: '2', payload: reply });
  expect(warn).toHaveBeenCalledWith(
    'CorvaneServices | LumeoService::handleReceiveResponse | Received capsule type.googleapis.com/kyv.Reply with no outstanding request number 2',
  );
});

test('a request with many replies stays open until its subscriber goes or the bus is disposed', () => {
  const kept = listen(true);
  const left = listen(true);
  receiveHandler.next({ reqno: '1', payload: reply });
  receiveHandler.next({ reqno: '1', payload: reply });
  left.subscription.unsubscribe();
  for (let update = 0; update < 3; update++) {
    vi.advanceTimersByTime(9000);
    receiveHandler.next({ reqno: '2', payload: reply });
  }
  expect(warn).not.toHaveBeenCalled();
  vi.advanceTimersByTime(10_000);
  receiveHandler.next({ reqno: '2', payload: reply });
  expect(warn).toHaveBeenCalledOnce();
  bus.dispose();
  expect(kept.seen).toEqual([reply, reply, 'complete']);
  expect(left.seen).toEqual([]);
});

test('a number that comes again belongs to its latest request', () => {
  listen(true).subscription.unsubscribe();
  nextNumber = 1;
  const { seen } = listen(false);
  vi.advanceTimersByTime(10_000);
  receiveHandler.next({ reqno: '1', payload: reply });
  expect(seen).toEqual([reply, 'complete']);
});

test('an alert fails its request; only the exact type is an alert', () => {
  const failed = listen(true);
  const answered = listen(false);
  const alert = AnyUtils.packAny('kyv.Alert', Alert.encode({ code: 7, message: 'Denied' }));
  receiveHandler.next({ reqno: '1', payload: alert });
  receiveHandler.next({ reqno: '2', payload: { ...alert, type_url: alert.type_url.toLowerCase() } });
  expect(failed.seen).toEqual([
    'LumeoService::handleReceiveResponse | Received Alert | Reqno: 1, Message: Denied, Location: , Severity: 0, Code: 7',
  ]);
  expect(answered.seen).toHaveLength(2);
});

test('an alert that can’t be read fails its request, too', () => {
  const { seen } = listen(false);
  receiveHandler.next({ reqno: '1', payload: AnyUtils.packAny('kyv.Alert', Uint8Array.of(0x0a, 0xff)) });
  expect(seen).toEqual([expect.stringMatching(/Received Alert \| Reqno: 1, .*index out of range/)]);
});

test.each([
  { number: null, text: /Did not receive a valid request number/ },
  { number: 2 ** 53, text: /greater than 9007199254740991 was received/ },
])('fails when the transport gives the number $number', ({ number, text }) => {
  nextNumber = number;
  expect(listen(false).seen).toEqual([expect.stringMatching(text)]);
});

test('fails after disposal', () => {
  bus.dispose();
  expect(listen(false).seen).toEqual(['LumeoService::send | Lumeo proxy not registered']);
});

test('keeps the bus alive every five seconds, however often that is started', () => {
  bus.startKeepAliveTimer();
  bus.startKeepAliveTimer();
  vi.advanceTimersByTime(10_000);
  bus.dispose();
  vi.advanceTimersByTime(10_000);
  const capsule = {
    topic: 'Lumeo::KeepAlive::Empty',
    payload: { type_url: 'type.googleapis.com/google.protobuf.empty', value: new Uint8Array() },
  };
  expect(send.mock.calls).toEqual([[capsule], [capsule]]);
});
