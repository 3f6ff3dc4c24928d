import { toLogText } from '#core/logging/LogMessage.ts';
import { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
import { ComUtils } from './ComUtils.ts';
import { StationAutomation } from './StationAutomation.ts';
import type { DirectDataSource, SafeArray } from './StationHost.ts';

/** Property names by the ids that the station sends. */
export const DataProperties = {
  0: 'value',
  1600: 'quality',
  1601: 'alarm',
  1602: 'rangeLow',
  1603: 'rangeHigh',
  1604: 'limitLow',
  1605: 'limitHigh',
  1634: 'mostImportantAlarm',
} as const;

/** Changes of one subscribed parameter; `data` is absent where nothing came. */
export interface DirectDataEntry {
  value: { data?: unknown };
  rangeLow: { data?: unknown };
  rangeHigh: { data?: unknown };
  quality?: unknown;
  alarm?: unknown;
  limitLow?: unknown;
  limitHigh?: unknown;
  mostImportantAlarm?: unknown;
}

/** The changes of one call of the station, by host object id. */
export type DirectDataUpdate = Record<number, DirectDataEntry>;

/** Base of the class that is registered, as a class, with the station's data source. */
export class DirectDataSourceCallback {
  /** Called by the station; entries with the same index in the three arrays belong together. */
  static UpdateList(objectIdList: SafeArray, propertyList: SafeArray, valueList: SafeArray): unknown {
    const objectIds = ComUtils.safeArrayToJsArray<number>(objectIdList);
    const propertyIds = ComUtils.safeArrayToJsArray<keyof typeof DataProperties>(propertyList);
    const values = ComUtils.safeArrayToJsArray(valueList);
    if (objectIds.length === 0) return undefined;

    const update: DirectDataUpdate = {};
    objectIds.forEach((objectId, index) => {
      const property = DataProperties[propertyIds[index] as keyof typeof DataProperties];
      const value = values[index];
      if (property === undefined || value == null) return;
      update[objectId] ??= { value: {}, rangeLow: {}, rangeHigh: {} };
      const entry = update[objectId];
      if (property === 'value' || property === 'rangeLow' || property === 'rangeHigh') {
        entry[property].data = value;
      } else {
        entry[property] = value;
      }
    });
    return this.onDataUpdate(update);
  }

  static onDataUpdate(_update: DirectDataUpdate): unknown {
    return null;
  }
}

/** One point parameter, subscribed at the station. */
export class Subscription<Update = unknown> {
  point: string | null = null;
  param: string | null = null;
  /** Presentation type code of the value. */
  dataType: number | null = null;
  /** Offset within an array parameter. */
  parameterIndex: number | null = null;
  /** Seconds. */
  updateRate: number | null = null;
  clientId: number | null = null;
  /** The host object id, kept by the subscription's owner. */
  serverId: number | null = null;

  constructor(public onDataUpdate: (update: Update) => void) {}

  initialiseParamIndex(
    point: string,
    param: string,
    dataType: number | null,
    parameterIndex: number | null,
    updateRate: number | null,
  ): void {
    this.point = point;
    this.param = param;
    this.dataType = dataType;
    this.parameterIndex = parameterIndex;
    this.updateRate = updateRate;
  }

  /** The request as the station parses it; it knows no quoting. */
  serialize(): string {
    const unused = Array<number>(8).fill(0);
    const subscriptionFormat = [this.dataType ?? 0, ...unused, '{e}'].join('|');
    const databaseFormat = [0, 0, 0, 5].join('\t');
    const address = [this.point, this.param, this.parameterIndex ?? 0, ...unused, databaseFormat].join(',');
    return [this.updateRate ?? 1, subscriptionFormat, address, 1].join(';');
  }
}

/** The request of a subscription, or null when a name in it would change what the request says. */
function requestText(subscription: Subscription<never>): string | null {
  const { point, param } = subscription;
  if (!/[;,\t]/.test(`${point}${param}`)) return subscription.serialize();
  SorvikTsLogger.instance.error(
    'StationServices',
    () => `DirectDataSourceWrapper | refused a name with a separator | ${toLogText({ point, param })}`,
  );
  return null;
}

/** A page's registration with the station's own data connection. */
export class DirectDataSourceWrapper {
  ds: DirectDataSource | null = null;
  cookie: number | null = null;

  initialise(callback: typeof DirectDataSourceCallback): void {
    try {
      this.ds = StationAutomation.getSimpleDataSource();
      this.cookie = this.source.Register(callback) ?? null;
    } catch (error) {
      throw new Error(`${this.registrationFailure()} | ${toLogText(error)}`, { cause: error });
    }
    if (this.cookie === null) throw new Error(this.registrationFailure());
  }

  dispose(): void {
    if (this.cookie !== null) this.source.UnRegister(this.cookie);
    this.cookie = null;
  }

  /** The host object id, or null for a subscription that was refused. */
  subscribe(subscription: Subscription<never>): number | null {
    const text = requestText(subscription);
    return text === null ? null : this.source.Subscribe(this.cookie, text);
  }

  /** Host object ids at the positions of their subscriptions, null for each that was refused. */
  subscribeList(subscriptions: readonly Subscription<never>[]): (number | null)[] {
    const texts = subscriptions.map(requestText);
    const accepted = ComUtils.jsArrayToSafeArray(texts.filter((text) => text !== null));
    const ids = ComUtils.safeArrayToJsArray<number>(this.source.SubscribeList(this.cookie, accepted));
    return texts.map((text) => (text === null ? null : (ids.shift() ?? null)));
  }

  unsubscribe(id: number): unknown {
    return this.source.Unsubscribe(this.cookie, id);
  }

  unsubscribeList(ids: readonly number[]): unknown {
    return this.source.UnsubscribeList(this.cookie, ComUtils.jsArrayToSafeArray(ids));
  }

  private get source(): DirectDataSource {
    if (this.ds === null) throw new Error('The page has no station data source');
    return this.ds;
  }

  private registrationFailure(): string {
    const station = this.ds?.StationNumber ?? -1;
    return `DirectDataSourceWrapper::initialise | StationNumber ${station} | could not register datasource`;
  }
}
