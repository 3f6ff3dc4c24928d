import { Observable, ReplaySubject, Subject, type Subscriber } from 'rxjs';
import type { PointValue, SubscribeResponse } from '#services/wire/generated/PointData.js';
import type { PointReference } from './PointReference.ts';
import { ProcessedPointValue } from './ProcessedPointValue.ts';
import { SubscriptionStatus, statusAfterReply } from './SubscriptionStatus.ts';

/** Names a parameter on the wire. */
export function itemIdOf({ pointName, parameterName }: PointReference): string {
  return `${pointName}.${parameterName}`;
}

/** A list of point parameters whose values the server keeps current. */
export class Subscription {
  /** The id of a list that the server hasn't answered yet. */
  static readonly emptyListId = '0';

  /** A 64-bit number, so a text. */
  listId = Subscription.emptyListId;
  status: SubscriptionStatus = SubscriptionStatus.Inactive;
  /** One for each parameter, in the order requested; updated in place. Null once disposed. */
  items: ProcessedPointValue[] | null = null;
  /** Hands out all items at once and after each update. A new subscriber takes over from the earlier one. */
  itemsObservable: Observable<ProcessedPointValue[]> | null;
  itemsObserver: Subscriber<ProcessedPointValue[]> | null = null;
  /** Emits once the list has its id, which every change to it needs; at once when it has it already. */
  readonly named = new ReplaySubject<void>(1);
  /** Emits when the subscription is disposed: nobody needs its replies any more. */
  readonly ended = new Subject<void>();
  private itemsById = new Map<string, ProcessedPointValue>();

  constructor(points: PointReference[]) {
    this.updateItems(points);
    this.itemsObservable = new Observable((observer) => {
      if (!this.items) return observer.complete();
      this.itemsObserver = observer;
      observer.next(this.items);
      return () => {
        if (this.itemsObserver === observer) this.itemsObserver = null;
      };
    });
  }

  /** Starts over with new parameters; the values held so far are dropped. */
  updateItems(points: PointReference[]): void {
    const items = points.map((point) => new ProcessedPointValue(itemIdOf(point)));
    this.items = items;
    // A parameter that was asked for twice has its values in the first of its items.
    this.itemsById = new Map(items.toReversed().map((item) => [item.itemId, item]));
  }

  getItemById(itemId: string): ProcessedPointValue | null {
    return this.itemsById.get(itemId) ?? null;
  }

  processResponse(reply: SubscribeResponse): void {
    if (!this.items) return;
    const isNamed = this.listId !== Subscription.emptyListId;
    this.listId = reply.listId;
    this.status = statusAfterReply(this.status, reply);
    this.processItems(reply.itemValues);
    if (!isNamed && this.listId !== Subscription.emptyListId) this.named.next();
  }

  processItems(values: PointValue[]): void {
    if (!this.items || values.length === 0) return;
    for (const value of values) this.itemsById.get(value.itemId)?.merge(value);
    this.itemsObserver?.next(this.items);
  }

  dispose(): void {
    this.items = null;
    this.itemsObservable = null;
    this.itemsById.clear();
    this.itemsObserver?.complete();
    this.itemsObserver = null;
    this.ended.next();
  }
}
