/*
 * Speaks the wire protocol to the pages and passes their requests to a message bus made for each
 * page. Registering hands out an id, under which the page's consumer is kept. Requests sent with
 * that id run on the consumer's bus, and their replies go out through the stream that the page
 * opens with the same id. When that stream ends, the consumer goes too, so the page has to
 * register again.
 */
import { randomBytes } from 'node:crypto';
import { create, type DescMessage, fromBinary, type Message, toBinary } from '@bufbuild/protobuf';
import { Code, ConnectError, type ConnectRouter } from '@connectrpc/connect';
import { defer } from 'rxjs';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { Alert, type Any, Capsule, EntityId, Registration } from '#services/wire/generated/Lumeo.js';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import { Consumer } from './Consumer.ts';
import { lumeoService } from './lumeoService.ts';

export interface ReceivedCapsule {
  topic: string;
  reqno: string;
  payload: Any;
}

/**
 * Limits the record of requests: the 10,001st pushes out the oldest.
 */
const KEPT_REQUESTS = 10_000;

/** The service `kyv.Lumeo`: registers pages, takes their requests and streams the replies back. */
export class MessageBusServer {
  readonly requests: ReceivedCapsule[] = [];
  private readonly consumers = new Map<string, Consumer>();

  /** @param connect what answers the requests of one page; a stream that fails becomes an alert */
  constructor(private readonly connect: () => MessageBus) {}

  async routes(): Promise<(router: ConnectRouter) => void> {
    const service = await lumeoService();
    const { register, recv, sendOne } = service.method;
    return (router) =>
      router.service(service, {
        register: () => write(register.output, Registration, this.register()),
        recv: (request, context) =>
          this.recv(read(recv.input, EntityId, request), recv.output, context.signal),
        sendOne: (request) => {
          this.receive(read(sendOne.input, Capsule, request));
          return create(sendOne.output);
        },
      });
  }

  /** Forgets every page, as a restarted server does. */
  dispose(): void {
    for (const consumer of this.consumers.values()) consumer.work.unsubscribe();
    this.consumers.clear();
  }

  /**
   * The consumer is stored before the id is returned, so a page that knows its id can be found at
   * once. The key is the id's 16 bytes as 32 hex digits, since a Map compares byte arrays by
   * identity and not by content.
   */
  private register(): Fields<Registration> {
    const uuid = randomBytes(16);
    this.consumers.set(uuid.toString('hex'), new Consumer(this.connect()));
    return { registered: true, id: { uuid } };
  }

  /**
   * As a generator, this looks the id up when the stream is first read, and an unknown id then
   * fails the call with NotFound. The finally block also runs when the stream fails or its reader
   * stops early; it cancels the requests still at work.
   */
  private async *recv(id: EntityId, capsule: DescMessage, signal: AbortSignal): AsyncGenerator<Message> {
    const key = keyOf(id);
    const consumer = this.consumers.get(key);
    if (!consumer) throw new ConnectError('Register first', Code.NotFound);
    try {
      for await (const reply of consumer.replies(signal)) yield write(capsule, Capsule, reply);
    } finally {
      consumer.work.unsubscribe();
      this.consumers.delete(key);
    }
  }

  /**
   * Records each request, even one whose page is unknown, and returns without waiting for replies
   * that come later. They carry the request's own reqno and topic.
   */
  private receive({ id, topic, reqno, payload }: Capsule): void {
    const request = payload ?? { type_url: '', value: new Uint8Array() };
    this.requests.push({ topic, reqno, payload: request });
    if (this.requests.length > KEPT_REQUESTS) this.requests.shift();
    // A page that isn't registered yet has no stream for a reply.
    const consumer = id && this.consumers.get(keyOf(id));
    if (!consumer) return;
    const reply = (payload: Any): void => consumer.push({ reqno, topic, payload });
    // Work added here is cancelled together with the page. Because of `defer`, an exception thrown
    // by `send` itself also arrives as an error and becomes an alert.
    consumer.work.add(
      defer(() => consumer.bus.send(topic, request, true)).subscribe({
        next: reply,
        error: (error) => reply(alert(topic, error instanceof Error ? error.message : String(error))),
      }),
    );
  }
}

/** The reply that fails a request. */
function alert(location: string, message: string): Any {
  return AnyUtils.packAny('kyv.Alert', Alert.encode({ location, message }));
}

function keyOf(id: EntityId): string {
  return Buffer.from(id.uuid).toString('hex');
}

/**
 * The router and the generated codecs represent messages differently, so the bytes serve as the
 * common form: encoded by one, decoded by the other.
 */
function read<Value>(schema: DescMessage, type: MessageType<Value>, message: Message): Value {
  return type.decode(toBinary(schema, message));
}

function write<Value>(schema: DescMessage, type: MessageType<Value>, fields: Fields<Value>): Message {
  return fromBinary(schema, type.encode(fields));
}
