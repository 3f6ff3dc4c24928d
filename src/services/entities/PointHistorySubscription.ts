import type { PointHistoryResponse, SubscribeHistoryResponse } from '#services/wire/generated/PointData.js';
import { PointSubscription } from './PointSubscription.ts';

/** Histories of a set of point parameters, which the server goes on extending. */
export class PointHistorySubscription extends PointSubscription<
  SubscribeHistoryResponse,
  PointHistoryResponse
> {
  static readonly emptySubscribeId = PointSubscription.emptyId;

  get subscribeId(): string {
    return this.id;
  }

  protected getId(reply: SubscribeHistoryResponse): string {
    return reply.subscribeId;
  }

  protected takeValues({ historyResponse }: SubscribeHistoryResponse): void {
    if (historyResponse) this.itemsObserver?.next(historyResponse);
  }
}
