import type { PointValue, SubscribeResponse } from '#services/wire/generated/PointData.js';
import type { PointReference } from './PointReference.ts';
import { PointSubscription } from './PointSubscription.ts';
import { ProcessedPointValue } from './ProcessedPointValue.ts';

/** Names a parameter on the wire. */
export function itemIdOf({ pointName, parameterName }: PointReference): string {
  return `${pointName}.${parameterName}`;
}

/**
 * A list of point parameters whose values the server keeps current. It has one item for each, in the order requested,
 * which is updated in place; all of them are handed out after each update.
 */
export class Subscription extends PointSubscription<SubscribeResponse, ProcessedPointValue[]> {
  static readonly emptyListId = PointSubscription.emptyId;

  private itemsById = new Map<string, ProcessedPointValue>();

  constructor(points: PointReference[]) {
    super();
    this.updateItems(points);
  }

  get listId(): string {
    return this.id;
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

  processItems(values: PointValue[]): void {
    if (!this.items || values.length === 0) return;
    for (const value of values) this.itemsById.get(value.itemId)?.merge(value);
    this.itemsObserver?.next(this.items);
  }

  override dispose(): void {
    this.itemsById.clear();
    super.dispose();
  }

  protected getId(reply: SubscribeResponse): string {
    return reply.listId;
  }

  protected takeValues(reply: SubscribeResponse): void {
    this.processItems(reply.itemValues);
  }
}
