import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { BusDouble, type RequestDouble } from '#hosts/server/BusDouble.ts';
import { SubscriptionStatus } from '#services/entities/SubscriptionStatus.ts';
import {
  SubscribeFunction,
  SubscribeHistoryRequest,
  SubscribeHistoryResponse,
  SubscribeRequest,
  SubscribeResponse,
  SubscribeStatus,
} from '#services/wire/generated/PointData.js';
import { PointHistorySubscriptionService } from './PointHistorySubscriptionService.ts';
import { SubscriptionService } from './SubscriptionService.ts';

const { SUBFUNC_SUBSCRIBE, SUBFUNC_CANCEL } = SubscribeFunction;
const LEVEL = { pointName: 'TANK1', parameterName: 'PV' };

/** A subscription that the server has still to answer, and what can be done with it. */
function subscribeValues(bus: BusDouble) {
  const service = new SubscriptionService(bus);
  const subscription = service.createSubscription([LEVEL], {});
  if (!subscription) throw new Error('Nothing was subscribed');
  return {
    subscription,
    cancel: () => service.cancelSubscription(subscription),
    pause: () => service.pauseSubscription(subscription),
    dispose: () => service.dispose(),
  };
}

function subscribeHistory(bus: BusDouble) {
  const service = new PointHistorySubscriptionService(bus);
  const subscription = service.createSubscription([LEVEL], { sampleInterval: 5000 });
  return {
    subscription,
    cancel: () => service.cancelSubscription(subscription),
    pause: () => service.pauseSubscription(subscription),
    dispose: () => service.dispose(),
  };
}

describe.each([
  {
    kind: 'live values',
    subscribe: subscribeValues,
    read: (request: RequestDouble) => {
      const { function: what, listId: id } = request.read(SubscribeRequest);
      return { what, id };
    },
    answer: (request: RequestDouble | undefined, what: SubscribeFunction, id: string, status = 0) =>
      request?.reply(SubscribeResponse, { function: what, listId: id, status }),
  },
  {
    kind: 'histories',
    subscribe: subscribeHistory,
    read: (request: RequestDouble) => {
      const { function: what, subscribeId: id } = request.read(SubscribeHistoryRequest);
      return { what, id };
    },
    answer: (request: RequestDouble | undefined, what: SubscribeFunction, id: string, status = 0) =>
      request?.reply(SubscribeHistoryResponse, { function: what, subscribeId: id, status }),
  },
])('a subscription to $kind', ({ subscribe, read, answer }) => {
  let bus: BusDouble;
  let opened: ReturnType<typeof subscribe>;
  beforeEach(() => {
    vi.useFakeTimers();
    bus = new BusDouble();
    opened = subscribe(bus);
  });
  afterEach(() => {
    opened.dispose();
    vi.useRealTimers();
  });

  test('keeps its id when it is answered late, whatever was asked about it before', () => {
    opened.pause()?.subscribe();
    vi.advanceTimersByTime(30_000);
    answer(bus.requests[0], SUBFUNC_SUBSCRIBE, '7');
    for (const request of bus.requests.slice(1)) {
      answer(request, read(request).what, '0', SubscribeStatus.SUBSTATUS_FAILED);
    }
    expect(opened.subscription).toMatchObject({ id: '7', status: SubscriptionStatus.Active });
  });

  test.each([{ isNamed: true }, { isNamed: false }])(
    'ends at the server also when its caller no longer waits, %o',
    ({ isNamed }) => {
      if (isNamed) answer(bus.requests[0], SUBFUNC_SUBSCRIBE, '7');
      opened.cancel()?.subscribe().unsubscribe();
      if (!isNamed) answer(bus.requests[0], SUBFUNC_SUBSCRIBE, '7');
      expect(bus.requests.slice(1).map(read)).toEqual([{ what: SUBFUNC_CANCEL, id: '7' }]);
      expect(bus.requests[1]?.isOpen).toBe(true);
      answer(bus.requests[1], SUBFUNC_CANCEL, '7');
      expect(bus.requests[0]?.isOpen).toBe(false);
    },
  );

  test.each([
    {
      end: 'refuses it',
      fail: (request: RequestDouble) =>
        answer(request, SUBFUNC_SUBSCRIBE, '0', SubscribeStatus.SUBSTATUS_FAILED),
    },
    { end: 'refuses to answer', fail: (request: RequestDouble) => request.fail() },
    { end: 'has ended its replies', fail: (request: RequestDouble) => request.replies.complete() },
  ])('is neither kept alive nor cancelled when the server $end without an id', ({ fail }) => {
    const confirmed = vi.fn();
    const other = subscribe(bus);
    opened.cancel()?.subscribe(confirmed);
    for (const request of [...bus.requests]) fail(request);
    vi.advanceTimersByTime(60_000);
    other.cancel()?.subscribe(confirmed);
    expect(confirmed.mock.calls).toEqual([[false], [false]]);
    expect(bus.requests).toHaveLength(2);
    other.dispose();
  });
});
