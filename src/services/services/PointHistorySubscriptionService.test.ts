/*
 * Follows history subscriptions from creation to disposal against a bus double and fake timers. A
 * subscription becomes active when the first reply brings its id, and that id then serves the
 * keep-alive and cancel requests. The first test checks one stream of samples, the second which
 * requests leave for several subscriptions in different states.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import { SubscriptionStatus } from '#services/entities/SubscriptionStatus.ts';
import {
  SubscribeFunction,
  SubscribeHistoryRequest,
  SubscribeHistoryResponse,
  SubscribeStatus,
} from '#services/wire/generated/PointData.js';
import { PointHistorySubscriptionService } from './PointHistorySubscriptionService.ts';

const { SUBFUNC_SUBSCRIBE, SUBFUNC_CANCEL, SUBFUNC_KEEPALIVE } = SubscribeFunction;
const LEVEL = { pointName: 'TANK1', parameterName: 'PV' };

let bus: BusDouble;
let service: PointHistorySubscriptionService;
beforeEach(() => {
  // Fake timers come before the service, so that any timer it starts is one the test can advance.
  vi.useFakeTimers();
  bus = new BusDouble();
  service = new PointHistorySubscriptionService(bus);
});
afterEach(() => {
  // The second test has already disposed of its service, so dispose must bear a second call.
  service.dispose();
  vi.useRealTimers();
});

/**
 * Creates a subscription and plays the reply that gives it its id. Both are returned, since later
 * samples and failures come through that same request.
 */
function open(subscribeId: string) {
  const subscription = service.createSubscription([LEVEL], { sampleInterval: 5000 });
  const request = bus.last('PointData::SubscribeHistory');
  request.reply(SubscribeHistoryResponse, { subscribeId });
  return { subscription, request };
}

/**
 * Reduces the recorded requests to function and id, in the order they were sent.
 */
const sent = () =>
  bus.requests.map((request) => {
    const { function: what, subscribeId } = request.read(SubscribeHistoryRequest);
    return [what, subscribeId];
  });

test('hands out the samples as they come', () => {
  const { subscription, request } = open('18446744073709551615');
  expect(request.read(SubscribeHistoryRequest)).toMatchObject({
    function: SUBFUNC_SUBSCRIBE,
    subscribeId: '0',
    historyRequest: { interval: 5000, sampleMode: 0, endDatetime: 0, sampleSize: 0, pointParams: [LEVEL] },
  });
  expect(subscription).toMatchObject({
    subscribeId: '18446744073709551615',
    status: SubscriptionStatus.Active,
  });
  const samples = vi.fn();
  subscription.itemsObservable?.subscribe(samples);
  // The reply carries id 1, not the subscription's own, and its samples still arrive: they belong
  // to the stream they come through.
  request.reply(SubscribeHistoryResponse, { subscribeId: '1', historyResponse: { times: { time: [60] } } });
  expect(samples).toHaveBeenCalledExactlyOnceWith({ times: { time: [60], bias: [] }, values: [] });
  // A failed stream is the end of the subscription, which must show as inactive.
  request.fail();
  expect(subscription.status).toBe(SubscriptionStatus.Inactive);
});

test('keeps alive and finally cancels what the server knows', () => {
  const { subscription: lost } = open('1');
  const { subscription: cancelled, request } = open('2');
  open('3');
  // This one gets no reply and so has no id. It must appear in neither the keep-alives nor the
  // final cancels.
  service.createSubscription([LEVEL], { sampleInterval: 5000 });
  // Drops the four creation requests from the record, so the indexes and the final list start with
  // the cancel.
  bus.requests.length = 0;

  const confirmed = vi.fn();
  service.cancelSubscription(cancelled).subscribe(confirmed);
  bus.requests[0]?.reply(SubscribeHistoryResponse, { function: SUBFUNC_CANCEL, subscribeId: '2' });
  expect(confirmed).toHaveBeenCalledExactlyOnceWith(true);
  // Cancelling also closes the stream that delivered the samples.
  expect(request.isOpen).toBe(false);

  // One keep-alive round passes. Request 0 was the cancel of '2', so request 1 is the keep-alive
  // of '1', which the server now refuses.
  vi.advanceTimersByTime(30_000);
  bus.requests[1]?.reply(SubscribeHistoryResponse, {
    function: SUBFUNC_KEEPALIVE,
    subscribeId: '1',
    status: SubscribeStatus.SUBSTATUS_FAILED,
  });
  expect(lost.status).toBe(SubscriptionStatus.Inactive);
  service.dispose();
  // Another 30 seconds add no keep-alive after disposal. The inactive '1' is still cancelled along
  // with '3', while '2' is not cancelled twice.
  vi.advanceTimersByTime(30_000);
  expect(sent()).toEqual([
    [SUBFUNC_CANCEL, '2'],
    [SUBFUNC_KEEPALIVE, '1'],
    [SUBFUNC_KEEPALIVE, '3'],
    [SUBFUNC_CANCEL, '1'],
    [SUBFUNC_CANCEL, '3'],
  ]);
});
