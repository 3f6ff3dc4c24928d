import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { MobileHostDouble } from '#hosts/mobile/MobileHostDouble.ts';
import { BusDouble, type RequestDouble } from '#hosts/server/BusDouble.ts';
import { answer, ListDouble } from '#hosts/server/ListDouble.ts';
import { PAGE_BUS } from '#pelori/data/EquipmentPlugin.ts';
import { EquipmentPluginNotificationService } from '#pelori/data/EquipmentPluginNotificationService.ts';
import { bus as pageBus } from '#pelori/page/Bus.ts';
import { NotificationService } from '#services/services/NotificationService.ts';
import { NotifSubscribeFunction, NotifSubscribeRequest } from '#services/wire/generated/Notification.js';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const TABS = ['New', 'Known', 'Shelved'];
/** Whoever asks for a later page gets this one. */
const LAST_POSITION = 10;

/** What makes a page; each page of the server has one notification, which says it. */
interface Choice {
  filter: string;
  sort: string;
  position: number;
  size: number;
}

interface ServerSubscription {
  id: string;
  stream: RequestDouble;
  choice: Choice;
}

/**
 * Takes requests when told to, in any order. Then the confirmation of a change and its page are two steps: either comes
 * first, within 2 s.
 */
class ServerModel {
  private readonly subscriptions = new Map<string, ServerSubscription>();
  private readonly taken = new Set<RequestDouble>();
  private lastId = 0;

  constructor(
    private readonly bus: BusDouble,
    private readonly below: (limit: number) => number,
  ) {}

  take(isRefused = false): void {
    const request = this.next();
    if (!request) return;
    const { function: kind, subscriptionId, ...asked } = request.read(NotifSubscribeRequest);
    const isNew = kind === NotifSubscribeFunction.NOTIFSUBFUNC_SUBSCRIBE;
    const subscription = isNew ? this.create(request) : this.subscriptions.get(subscriptionId);
    if (!subscription || isRefused) {
      this.later(() => answer(request, { status: { status: 1 } }));
      return;
    }
    const { id, choice } = subscription;
    choice.filter = asked.filter?.baseFilter?.filter ?? choice.filter;
    choice.sort = asked.sort?.value ?? choice.sort;
    choice.position = Math.min(asked.view?.position ?? choice.position, LAST_POSITION);
    choice.size = asked.view?.size || choice.size;
    if (kind === NotifSubscribeFunction.NOTIFSUBFUNC_CANCEL) this.subscriptions.delete(id);
    else this.subscriptions.set(id, subscription);
    if (!isNew) this.later(() => answer(request));
    if (isNew || kind === NotifSubscribeFunction.NOTIFSUBFUNC_MODIFY) this.later(() => push(subscription));
  }

  /** A request that never arrives. */
  lose(): void {
    this.next();
  }

  /** An alarm has changed somewhere. */
  pushAll(): void {
    for (const subscription of this.subscriptions.values()) push(subscription);
  }

  forgetAll(): void {
    this.subscriptions.clear();
  }

  get hasRequests(): boolean {
    return this.waiting.length > 0;
  }

  private get waiting(): RequestDouble[] {
    return this.bus.requests.filter((request) => !this.taken.has(request));
  }

  private next(): RequestDouble | undefined {
    const { waiting } = this;
    const request = waiting[this.below(waiting.length || 1)];
    if (request) this.taken.add(request);
    return request;
  }

  private create(stream: RequestDouble): ServerSubscription {
    return { id: String(++this.lastId), stream, choice: { filter: '', sort: '', position: 0, size: 0 } };
  }

  private later(send: () => void): void {
    setTimeout(send, this.below(2000));
  }
}

function push({ id, stream, choice }: ServerSubscription): void {
  answer(stream, {
    subscriptionId: id,
    fieldNames: ['Source'],
    notifications: [{ cookie: '1', fields: [{ valueType: 1, value: { text: JSON.stringify(choice) } }] }],
    notifCounts: [{ type: 1, totalFilteredCount: 100 }],
    view: choice,
  });
}

/** The list in the mobile app's page, which passes everything on. */
function createMobileList(): ListDouble {
  const bus = new BusDouble();
  vi.stubGlobal(PAGE_BUS, pageBus);
  const app = new MobileHostDouble({ notifications: new NotificationService(bus) }).install();
  onTestFinished(() => app.remove());
  return new ListDouble(bus, new EquipmentPluginNotificationService());
}

test.each(
  [1, 2, 3].flatMap((seed) => [
    { seed, page: 'browser', createList: () => new ListDouble() },
    { seed, page: 'mobile app', createList: createMobileList },
  ]),
)(
  'a list that looks live shows what was chosen, whatever the server does ($page, $seed)',
  ({ seed, createList }) => {
    const list = createList();
    const { accessor, collection } = list;
    let random = seed;
    const below = (limit: number) => {
      random = (random * 48_271) % 2_147_483_647;
      return random % limit;
    };
    const server = new ServerModel(list.bus, below);
    const chosen: Choice = { filter: 'New', sort: 'time ASC', position: 0, size: 5 };
    const serve = () => {
      while (below(6)) server.take(below(50) === 0);
    };
    const chooseTab = () => {
      const tab = TABS[below(TABS.length)] ?? '';
      if (tab !== chosen.filter) chosen.position = 0;
      chosen.filter = tab;
      collection.currentFilterVal = tab;
    };
    const sort = () => {
      const field = below(2) ? 'time' : 'source';
      chosen.sort = `${field} ASC`;
      accessor.sort = field;
    };
    const turnPage = () => {
      chosen.position = below(4) * chosen.size;
      collection.changePage(chosen.position);
    };
    const steps = [
      serve,
      serve,
      () => server.pushAll(),
      () => below(10) || server.lose(),
      () => below(50) || server.forgetAll(),
      () => vi.advanceTimersByTime(below(500)),
      () => vi.advanceTimersByTime(below(5000)),
      () => [chooseTab, sort, turnPage, () => {}][below(4)]?.(),
    ];
    const expectTruth = () => {
      if (list.states.at(-1) !== 'Live') return;
      const [shown] = collection.getNotifications();
      expect(JSON.parse(String(shown?.getFieldValue('source')))).toEqual({
        ...chosen,
        position: Math.min(chosen.position, LAST_POSITION),
      });
    };
    // The host sets what it is told.
    list.dataModels.eventSubscriber.add(({ details }) => {
      if ('itemOffset' in details) collection.changePage(details.itemOffset);
    });
    collection.filters = TABS.map((name) => ({ name, label: name, filterDef: name, color: '', default: '' }));
    collection.currentFilterVal = chosen.filter;
    accessor.sort = 'time';
    accessor.sortDirection = 'ascending';
    list.subscribe();
    for (let step = 0; step < 1000; step++) {
      steps[below(steps.length)]?.();
      expectTruth();
    }
    // A server that has recovered is found again, without anybody's help.
    for (let second = 0; second < 120; second++) {
      while (server.hasRequests) server.take();
      vi.advanceTimersByTime(1000);
    }
    expect(list.states.at(-1)).toBe('Live');
    expectTruth();
    expect(collection.getFilterCounts()).toEqual([100, 100, 100]);
  },
);
