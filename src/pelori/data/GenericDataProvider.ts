import { ComUtils } from '#core/interop/ComUtils.ts';
import {
  type DirectDataEntry,
  DirectDataSourceCallback,
  DirectDataSourceWrapper,
  type DirectDataUpdate,
  Subscription,
} from '#core/interop/DirectDataSourceWrapper.ts';
import type { SafeArray } from '#core/interop/StationHost.ts';
import { log } from '#pelori/page/log.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';

/** What a subscriber gets: the latest value and range, and of the rest what changed. */
export interface DirectData {
  source: DirectDataEntry;
}

export type DirectDataSubscription = Subscription<DirectData>;

/** The station's codes for how it presents a value. */
const dataTypes = {
  numeric: 0x0,
  stateDescriptor: 0x1,
  acronym: 0x2,
  sourceAddress: 0x3,
  destinationAddress: 0x4,
  parameterOfGivenPoint: 0x5,
  stateDescriptorOfPointAtWord: 0x6,
  parameterNameOfPointAtWord: 0x7,
  time: 0x8,
  date: 0x9,
  dateTime: 0xa,
  scrollbar: 0xb,
  string: 0xc,
  variant: 0xd,
  duration: 0xe,
} as const;

const timeTypes: readonly (number | null)[] = [dataTypes.time, dataTypes.date, dataTypes.dateTime];

/** The page's subscriptions to the station's own data connection. Outside the station they bring nothing. */
export class GenericDataProvider extends DirectDataSourceCallback {
  static readonly dataTypes = dataTypes;
  /** Words in the names of history parameters, by how often the station samples those. */
  static readonly _15SecParams = ['xH5SF', 'H1M'];
  static readonly _60SecParams = ['H6M', 'H1H', 'H8H', 'H24H', 'H1HE', 'H8HE', 'H24HE'];

  static wrapper: DirectDataSourceWrapper | null = null;
  /** What is subscribed, with its last values, by the station's object id. */
  static readonly subscriptions = new Map<
    number,
    { subscription: DirectDataSubscription; latest?: DirectDataEntry }
  >();

  /** Ids that nobody listens to any more, and that the station has yet to end. */
  private static ended: number[] = [];

  /** Throws when the station refuses the registration. */
  static initialise(): void {
    const wrapper = new DirectDataSourceWrapper();
    wrapper.initialise(GenericDataProvider);
    GenericDataProvider.wrapper = wrapper;
    log.loop`GenericDataProvider::initialise | Registered DataSource ID ${wrapper.cookie}`;
  }

  static uninitialise(): void {
    GenericDataProvider.wrapper?.dispose();
    GenericDataProvider.wrapper = null;
    GenericDataProvider.ended = [];
  }

  /** Not yet subscribed. */
  static createParameterOffsetSubscription(
    point: string,
    param: string,
    offset: number,
    dataType: number,
    updateCb: (update: DirectData) => void,
  ): DirectDataSubscription {
    const subscription = new Subscription(updateCb);
    subscription.initialiseParamIndex(point, param, dataType, offset, updateRateOf(param));
    return subscription;
  }

  static subscribe(subscriptions: DirectDataSubscription | DirectDataSubscription[] | null): void {
    const { wrapper } = GenericDataProvider;
    if (!subscriptions || !wrapper) return;
    if (Array.isArray(subscriptions)) {
      const ids = wrapper.subscribeList(subscriptions);
      subscriptions.forEach((subscription, index) => {
        file(subscription, ids[index] ?? null);
      });
    } else {
      file(subscriptions, wrapper.subscribe(subscriptions));
    }
  }

  static unsubscribe(subscriptions: DirectDataSubscription | DirectDataSubscription[] | null): void {
    const { wrapper } = GenericDataProvider;
    if (!subscriptions || !wrapper) return;
    if (Array.isArray(subscriptions)) {
      // The station may have refused to end earlier ones.
      const ids = [...GenericDataProvider.ended, ...subscriptions.map(unfile).filter((id) => id !== null)];
      if (ids.length === 0) return;
      log.debug`GenericDataProvider::unsubscribe | IDs ${ids}`;
      GenericDataProvider.ended = ids;
      wrapper.unsubscribeList(ids);
      GenericDataProvider.ended = [];
    } else {
      const id = unfile(subscriptions);
      if (id === null) return;
      log.debug`GenericDataProvider::unsubscribe | ID ${id}`;
      wrapper.unsubscribe(id);
    }
  }

  static override onDataUpdate(update: DirectDataUpdate): void {
    const cookie = GenericDataProvider.wrapper?.cookie;
    log.debug`GenericDataProvider::onDataUpdate | ID ${cookie} | Processing update ${update} | subscriptions ${Object.fromEntries(GenericDataProvider.subscriptions)}`;
    for (const [id, entry] of Object.entries(update)) {
      const subscribed = GenericDataProvider.subscriptions.get(Number(id));
      if (!subscribed) {
        log.warn`GenericDataProvider::onDataUpdate | ID ${cookie} | Subscription for object ID ${id} does not exist. Ignoring`;
        continue;
      }
      const { subscription, latest } = subscribed;
      // An element reads an empty value as one that is gone; here it only means that something else changed.
      const source = {
        ...entry,
        value: { ...latest?.value, ...entry.value },
        rangeLow: { ...latest?.rangeLow, ...entry.rangeLow },
        rangeHigh: { ...latest?.rangeHigh, ...entry.rangeHigh },
      };
      if (timeTypes.includes(subscription.dataType)) source.value.data = toTime(source.value.data);
      subscribed.latest = source;
      try {
        subscription.onDataUpdate({ source });
      } catch (error) {
        // The other elements still get their values.
        PeloriFunctionalLogger.exception(error, `GenericDataProvider::onDataUpdate | ${subscription.point}`);
      }
    }
  }
}

/** Seconds between two updates of a parameter. */
function updateRateOf(param: string): number {
  const name = param.toLowerCase();
  const isOneOf = (params: readonly string[]) => params.some((part) => name.includes(part.toLowerCase()));
  if (isOneOf(GenericDataProvider._15SecParams)) return 15;
  return isOneOf(GenericDataProvider._60SecParams) ? 60 : 1;
}

/** The station refuses some subscriptions; those have no id. */
function file(subscription: DirectDataSubscription, id: number | null): void {
  subscription.serverId = id;
  if (id !== null) GenericDataProvider.subscriptions.set(id, { subscription });
}

function unfile(subscription: DirectDataSubscription): number | null {
  const id = subscription.serverId;
  subscription.serverId = null;
  if (id !== null) GenericDataProvider.subscriptions.delete(id);
  return id;
}

/** The station writes a time as a pair of a date and its milliseconds, or as a number or text when it has none. */
function toTime(data: unknown): unknown {
  if (data == null) return null;
  if (typeof data !== 'object' || data instanceof Date) return data;
  const [date, milliseconds] = ComUtils.safeArrayToJsArray(data as SafeArray);
  const time = new Date(date as Date);
  time.setMilliseconds(Number(milliseconds));
  return time;
}
