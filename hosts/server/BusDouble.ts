import { Observable, Subject } from 'rxjs';
import type { MessageBus } from '#services/services/MessageBus.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';

/** One request as it reached the bus; the test plays the server's part. */
export class RequestDouble {
  readonly replies = new Subject<Any>();

  constructor(
    readonly topic: string,
    readonly payload: Any,
    readonly multiResponse: boolean,
  ) {}

  /** Whether somebody still listens for replies. */
  get isOpen(): boolean {
    return this.replies.observed;
  }

  read<Value>(type: MessageType<Value>): Value {
    return type.decode(this.payload.value);
  }

  reply<Value>(type: MessageType<Value>, fields: Fields<Value>): void {
    this.replies.next({ type_url: '', value: type.encode(fields) });
    if (!this.multiResponse) this.replies.complete();
  }

  fail(message = 'Refused by the server'): void {
    this.replies.error(new Error(message));
  }
}

/** A bus for the tests of a service: records what is sent, when it is sent, and lets the test answer. */
export class BusDouble implements MessageBus {
  readonly requests: RequestDouble[] = [];

  send(topic: string, payload: Any, multiResponse: boolean): Observable<Any> {
    return new Observable((subscriber) => {
      const request = new RequestDouble(topic, payload, multiResponse);
      const subscription = request.replies.subscribe(subscriber);
      this.requests.push(request);
      return subscription;
    });
  }

  /** The latest request on a topic; a topic's beginning is enough. */
  last(topic: string): RequestDouble {
    const request = this.requests.findLast((sent) => sent.topic.startsWith(topic));
    if (!request) throw new Error(`No request on ${topic}; sent: ${this.requests.map((sent) => sent.topic)}`);
    return request;
  }
}
