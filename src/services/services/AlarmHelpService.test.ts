import { take } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusDouble, type RequestDouble } from '#hosts/server/BusDouble.ts';
import {
  AlarmHelpForPointSubscribeReply,
  AlarmHelpForPointSubscribeRequest,
  AlarmHelpReplyType,
  AlarmHelpSubscribeFunction,
  AlarmHelpSubscribeStatus,
} from '#services/wire/generated/AlarmHelp.js';
import { AlarmHelpService } from './AlarmHelpService.ts';

const { ALMHLP_TYP_ORVELT, ALMHLP_TYP_LIMITNAMES, ALMHLP_TYP_LIMITHELP } = AlarmHelpReplyType;
const { ALMHLP_SUBFUNC_CANCEL, ALMHLP_SUBFUNC_KEEPALIVE } = AlarmHelpSubscribeFunction;

let bus: BusDouble;
let service: AlarmHelpService;

beforeEach(() => {
  vi.useFakeTimers();
  bus = new BusDouble();
  service = new AlarmHelpService(bus);
});

afterEach(() => {
  service.dispose();
  vi.useRealTimers();
});

function fetchHelp(requestId: string, ...helpTypes: AlarmHelpReplyType[]) {
  const seen: unknown[] = [];
  service.getAlarmHelpForPoint('PUMP1')?.subscribe({
    next: (reply) => seen.push(reply.helpType),
    error: (error) => seen.push(error),
    complete: () => seen.push('complete'),
  });
  const request = bus.requests.at(-1) as RequestDouble;
  for (const helpType of helpTypes) {
    request.reply(AlarmHelpForPointSubscribeReply, { requestId, helpType });
  }
  return seen;
}

function sent(what: AlarmHelpSubscribeFunction): string[] {
  return bus.requests
    .map((request) => request.read(AlarmHelpForPointSubscribeRequest))
    .flatMap((fields) => (fields.function === what ? [fields.requestId] : []));
}

test('help is complete with one reply of each type, in any order', () => {
  const seen = fetchHelp('4', ALMHLP_TYP_LIMITHELP, ALMHLP_TYP_LIMITHELP, ALMHLP_TYP_ORVELT);
  expect(sent(ALMHLP_SUBFUNC_CANCEL)).toEqual([]);
  bus.last('AlarmHelp').reply(AlarmHelpForPointSubscribeReply, {
    requestId: '4',
    helpType: ALMHLP_TYP_LIMITNAMES,
  });
  expect(seen).toEqual([2, 2, 0, 1, 'complete']);
  expect(sent(ALMHLP_SUBFUNC_CANCEL)).toEqual(['4']);
  vi.advanceTimersByTime(5000);
  expect(sent(ALMHLP_SUBFUNC_KEEPALIVE)).toEqual([]);
});

test('help that the server has given up fails, and is cancelled', () => {
  const seen = fetchHelp('4', ALMHLP_TYP_ORVELT);
  vi.advanceTimersByTime(5000);
  expect(sent(ALMHLP_SUBFUNC_KEEPALIVE)).toEqual(['4']);
  const status = AlarmHelpSubscribeStatus.ALMHLP_SUBSTATUS_FAILED;
  bus.last('AlarmHelp').reply(AlarmHelpForPointSubscribeReply, { status });
  expect(seen).toEqual([0, 'keepalive failed']);
  expect(sent(ALMHLP_SUBFUNC_CANCEL)).toEqual(['4']);
});

test('help that its caller no longer waits for is cancelled', () => {
  for (const requestId of ['4', '5', '6']) {
    const help = service.getAlarmHelpForPoint('PUMP1');
    const caller = (requestId === '4' ? help?.pipe(take(1)) : help)?.subscribe();
    if (requestId === '6') caller?.unsubscribe();
    bus.last('AlarmHelp').reply(AlarmHelpForPointSubscribeReply, { requestId });
    caller?.unsubscribe();
  }
  expect(sent(ALMHLP_SUBFUNC_CANCEL)).toEqual(['4', '5', '6']);
  vi.advanceTimersByTime(5000);
  expect(sent(ALMHLP_SUBFUNC_KEEPALIVE)).toEqual([]);
});

test('help is cancelled by its id, which a display may hold as a number', () => {
  const seen = fetchHelp('4', ALMHLP_TYP_ORVELT);
  service.cancelAlarmHelpForPointSubscription(4 as never);
  expect(seen).toEqual([0, 'complete']);
  expect(sent(ALMHLP_SUBFUNC_CANCEL)).toEqual(['4']);
});

test('disposal cancels what is outstanding', () => {
  const fetches = [fetchHelp('4', ALMHLP_TYP_ORVELT), fetchHelp('5', ALMHLP_TYP_ORVELT)];
  service.dispose();
  expect(sent(ALMHLP_SUBFUNC_CANCEL)).toEqual(['4', '5']);
  expect(fetches).toEqual([
    [0, 'complete'],
    [0, 'complete'],
  ]);
  expect(vi.getTimerCount()).toBe(0);
  expect(service.getAlarmHelpForPoint('PUMP1')).toBeNull();
});
