import { Observable, of, type Subscriber } from 'rxjs';
import type { Handler } from '#services/wendrel/App.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import {
  type PointHistoryRequest,
  SubscribeFunction,
  SubscribeHistoryRequest,
  SubscribeHistoryResponse,
  SubscribeStatus,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { failStream } from './failStream.ts';
import { readHistory } from './history.ts';
import type { Plant } from './Plant.ts';

let lastSubscribeId = 0;

/** Histories that go on: the samples asked for, then each new one. */
export class HistorySubscriptions {
  private readonly open = new Map<string, { subscriber: Subscriber<Any>; paused: boolean }>();

  constructor(private readonly plant: Plant) {}

  readonly SubscribeHistory: Handler = (payload) => {
    const request = SubscribeHistoryRequest.decode(payload.value);
    if (request.function === SubscribeFunction.SUBFUNC_SUBSCRIBE && request.historyRequest) {
      return this.subscribe(request.historyRequest);
    }
    const subscription = this.open.get(request.subscribeId);
    if (request.function === SubscribeFunction.SUBFUNC_CANCEL) subscription?.subscriber.complete();
    else if (subscription && request.function !== SubscribeFunction.SUBFUNC_KEEPALIVE) {
      subscription.paused = request.function === SubscribeFunction.SUBFUNC_PAUSE;
    }
    const status = subscription ? SubscribeStatus.SUBSTATUS_OK : SubscribeStatus.SUBSTATUS_FAILED;
    return of(reply({ subscribeId: request.subscribeId, function: request.function, status }));
  };

  private subscribe(request: PointHistoryRequest): Observable<Any> {
    return new Observable((subscriber) => {
      const subscribeId = String(++lastSubscribeId);
      const subscription = { subscriber, paused: false };
      const push = (history: PointHistoryRequest): void =>
        subscriber.next(reply({ subscribeId, historyResponse: readHistory(this.plant, history) }));
      push(request);
      const timer = setInterval(
        failStream(subscriber, () => {
          if (!subscription.paused) push({ ...request, endDatetime: 0, sampleSize: 1 });
        }),
        Math.max(request.interval, 1000),
      );
      this.open.set(subscribeId, subscription);
      return () => {
        clearInterval(timer);
        this.open.delete(subscribeId);
      };
    });
  }
}

function reply(response: Fields<SubscribeHistoryResponse>): Any {
  return ProtoUtils.buildAnyMessage(SubscribeHistoryResponse, 'kyv.SubscribeHistoryResponse', response);
}
