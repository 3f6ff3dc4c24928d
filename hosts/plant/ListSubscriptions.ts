import { Observable, of, type Subscriber } from 'rxjs';
import type { Handler } from '#services/wendrel/App.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import {
  type PointValue,
  SubscribeFunction,
  SubscribeRequest,
  SubscribeResponse,
  SubscribeStatus,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { failStream } from './failStream.ts';
import type { Plant } from './Plant.ts';
import { changedMembers, readItem } from './pointValues.ts';

/** The first id is beyond what a number holds exactly, as ids of a real server may be. */
let lastListId = 2n ** 53n;

/** Live values of lists of points: all of them first, then what has changed in each period. */
export class ListSubscriptions {
  private readonly lists = new Map<string, LiveList>();

  constructor(private readonly plant: Plant) {}

  readonly SubscribePointData: Handler = (payload) => {
    const request = SubscribeRequest.decode(payload.value);
    if (request.function === SubscribeFunction.SUBFUNC_SUBSCRIBE) return this.subscribe(request);
    const list = this.lists.get(request.listId);
    list?.change(request);
    const status = list ? SubscribeStatus.SUBSTATUS_OK : SubscribeStatus.SUBSTATUS_FAILED;
    return of(reply({ listId: request.listId, function: request.function, status }));
  };

  private subscribe(request: SubscribeRequest): Observable<Any> {
    return new Observable((subscriber) => {
      const listId = String(++lastListId);
      const list = new LiveList(this.plant, { ...request, listId }, subscriber);
      this.lists.set(listId, list);
      return () => {
        list.stop();
        this.lists.delete(listId);
      };
    });
  }
}

class LiveList {
  private sent: Fields<PointValue>[] = [];
  private timer: NodeJS.Timeout | undefined;

  constructor(
    private readonly plant: Plant,
    private request: SubscribeRequest,
    private readonly subscriber: Subscriber<Any>,
  ) {
    this.start();
  }

  change(request: SubscribeRequest): void {
    switch (request.function) {
      case SubscribeFunction.SUBFUNC_MODIFY:
        this.request = { ...request, function: SubscribeFunction.SUBFUNC_SUBSCRIBE };
        // The reply to this request comes first.
        setTimeout(failStream(this.subscriber, () => this.start()));
        break;
      case SubscribeFunction.SUBFUNC_PAUSE:
        this.stop();
        break;
      case SubscribeFunction.SUBFUNC_RESUME:
        setTimeout(failStream(this.subscriber, () => this.start()));
        break;
      case SubscribeFunction.SUBFUNC_CANCEL:
        this.subscriber.complete();
    }
  }

  stop(): void {
    clearInterval(this.timer);
  }

  private start(): void {
    this.stop();
    if (this.subscriber.closed) return;
    this.sent = this.request.items.map((item) => readItem(this.plant, item));
    this.push(this.sent);
    this.timer = setInterval(
      failStream(this.subscriber, () => this.pushChanges()),
      Math.max(this.request.listPeriod, 50),
    );
  }

  private pushChanges(): void {
    const now = this.request.items.map((item) => readItem(this.plant, item));
    const changes = now.flatMap((value, index) => changedMembers(this.sent[index] ?? {}, value) ?? []);
    this.sent = now;
    if (changes.length) this.push(changes);
  }

  private push(itemValues: Fields<PointValue>[]): void {
    const { listId } = this.request;
    this.subscriber.next(reply({ listId, function: SubscribeFunction.SUBFUNC_SUBSCRIBE, itemValues }));
  }
}

function reply(response: Fields<SubscribeResponse>): Any {
  return ProtoUtils.buildAnyMessage(SubscribeResponse, 'kyv.SubscribeResponse', response);
}
