import type { DirectDataSource, SafeArray } from '#core/interop/StationHost.ts';
import { safeArray, safeArrayItems } from './SafeArrayDouble.ts';

interface DataSourceCallback {
  UpdateList(objectIds: SafeArray, properties: SafeArray, values: SafeArray): unknown;
}

/** The station's own connection to the values of points. The test, or the console, pushes what a page gets. */
export class DataSourceDouble implements DirectDataSource {
  readonly StationNumber = 1;
  /** The points that the page subscribes to, by object id. */
  readonly subscriptions = new Map<number, string>();
  /** What the page registered. */
  callback: DataSourceCallback | undefined;
  /** The lowest index of the safe arrays that the station hands out. */
  lowestIndex = 0;

  private lastObjectId = 0;

  /** One [object id, property id, value] for each change. */
  update(changes: [objectId: number, propertyId: number, value: unknown][]): void {
    const column = (index: number) =>
      safeArray(
        changes.map((change) => change[index]),
        this.lowestIndex,
      );
    this.callback?.UpdateList(column(0), column(1), column(2));
  }

  Register(callback: DataSourceCallback): number {
    this.callback = callback;
    return 1;
  }

  UnRegister(): void {
    this.callback = undefined;
  }

  /** The subscription names its point in its third part, before the parameter. */
  Subscribe(_cookie: number | null, subscription: string): number {
    this.subscriptions.set(++this.lastObjectId, subscription.split(';')[2]?.split(',')[0] ?? '');
    return this.lastObjectId;
  }

  SubscribeList(cookie: number | null, subscriptions: SafeArray): SafeArray {
    const ids = safeArrayItems(subscriptions).map((subscription) =>
      this.Subscribe(cookie, String(subscription)),
    );
    return safeArray(ids, this.lowestIndex);
  }

  Unsubscribe(_cookie: number | null, id: number): boolean {
    return this.subscriptions.delete(id);
  }

  UnsubscribeList(_cookie: number | null, ids: SafeArray): boolean {
    for (const id of safeArrayItems(ids)) this.subscriptions.delete(Number(id));
    return true;
  }
}
