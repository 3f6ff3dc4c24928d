import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { RequestDouble } from '#hosts/server/BusDouble.ts';
import { answer, ListDouble } from '#hosts/server/ListDouble.ts';
import { NotifSubscribeFunction, NotifSubscribeRequest } from '#services/wire/generated/Notification.js';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** Serves requests in their order, when told to; each page has one notification, which names the page's filter. */
class ServerModel {
  private readonly subscriptions = new Map<string, { stream: RequestDouble; filter: string }>();
  private served = 0;
  private lastId = 0;

  constructor(private readonly list: ListDouble) {}

  get hasRequests(): boolean {
    return this.served < this.list.bus.requests.length;
  }

  serve(isRefused = false): void {
    const request = this.list.bus.requests[this.served];
    if (!request) return;
    this.served++;
    const { function: kind, subscriptionId, filter } = request.read(NotifSubscribeRequest);
    const text = filter?.baseFilter?.filter;
    if (kind === NotifSubscribeFunction.NOTIFSUBFUNC_SUBSCRIBE && !isRefused) {
      const id = String(++this.lastId);
      this.subscriptions.set(id, { stream: request, filter: text ?? '' });
      this.push(id);
      return;
    }
    const subscription = this.subscriptions.get(subscriptionId);
    const isKept = subscription !== undefined && !isRefused;
    if (kind === NotifSubscribeFunction.NOTIFSUBFUNC_CANCEL) this.subscriptions.delete(subscriptionId);
    if (isKept && text !== undefined) subscription.filter = text;
    answer(request, isKept ? {} : { status: { status: 1 } });
    if (isKept && kind === NotifSubscribeFunction.NOTIFSUBFUNC_MODIFY) this.push(subscriptionId);
  }

  /** Never answers a request. Only the operator asks again for a subscription that may yet be answered. */
  ignore(): void {
    const request = this.list.bus.requests[this.served]?.read(NotifSubscribeRequest);
    if (request && request.function !== NotifSubscribeFunction.NOTIFSUBFUNC_SUBSCRIBE) this.served++;
  }

  /** An alarm has changed somewhere. */
  pushAll(): void {
    for (const id of this.subscriptions.keys()) this.push(id);
  }

  forgetAll(): void {
    this.subscriptions.clear();
  }

  private push(subscriptionId: string): void {
    const { stream, filter = '' } = this.subscriptions.get(subscriptionId) ?? {};
    if (!stream) return;
    const notifications = [{ cookie: '1', fields: [{ valueType: 1, value: { text: filter } }] }];
    answer(stream, { subscriptionId, fieldNames: ['Source'], notifications });
  }
}

test.each([1, 2, 3, 4, 5, 6])(
  'a list that looks live shows what was asked for, whatever the server does (%i)',
  (seed) => {
    const list = new ListDouble();
    const server = new ServerModel(list);
    let random = seed;
    const below = (limit: number) => {
      random = (random * 48_271) % 2_147_483_647;
      return random % limit;
    };
    const actions = [
      () => server.serve(),
      () => server.serve(),
      () => server.serve(below(4) === 0),
      () => server.pushAll(),
      () => below(5) || server.ignore(),
      () => below(10) || server.forgetAll(),
      () => vi.advanceTimersByTime(below(20_000)),
      () => {
        list.collection.baseFilter = `priority > ${below(100)}`;
      },
    ];
    const expectTruth = () => {
      if (list.states.at(-1) !== 'Live') return;
      const [shown] = list.collection.getNotifications();
      expect(shown?.getFieldValue('source')).toBe(list.collection.getFullSqlFilter());
    };
    list.subscribe();
    for (let step = 0; step < 500; step++) {
      actions[below(actions.length)]?.();
      expectTruth();
    }
    // A server that has recovered is found again, without anybody's help.
    for (let second = 0; second < 120; second++) {
      while (server.hasRequests) server.serve();
      vi.advanceTimersByTime(1000);
    }
    expect(list.states.at(-1)).toBe('Live');
    expectTruth();
  },
);
