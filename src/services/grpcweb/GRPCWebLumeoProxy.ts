import {
  BehaviorSubject,
  catchError,
  defer,
  EMPTY,
  interval,
  map,
  mergeMap,
  type Observable,
  Subject,
  type Subscription,
  switchMap,
  tap,
  timeout,
} from 'rxjs';
import { SequenceNumber } from '#services/entities/SequenceNumber.ts';
import type { ILumeoProxy, ReplyCapsule, RequestCapsule } from '#services/services/ILumeoProxy.ts';
import { GuidUtils } from '#services/utils/GuidUtils.ts';
import { log } from '#services/utils/log.ts';
import { CrtType, type Entity, type EntityId, Operation, Target } from '#services/wire/generated/Lumeo.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { ConnectionStatus } from './ConnectionStatus.ts';
import type { GRPCWebError } from './GRPCWebError.ts';
import { LumeoClient } from './LumeoClient.ts';

const RECONNECT_TIMER_INTERVAL_MS = 10000;
/** A browser has six connections, which a server that answers no more must not take up. */
const LONGEST_ATTEMPT_MS = 3 * RECONNECT_TIMER_INTERVAL_MS;

/**
 * Registers the page with the server, sends each capsule by a call of its own and receives all replies on one stream.
 * After a loss it registers again, but what the server knew of the page is lost: the page must be loaded again.
 */
export class GRPCWebLumeoProxy implements ILumeoProxy {
  readonly connectionStatus = new BehaviorSubject<ConnectionStatus>(ConnectionStatus.waiting);
  readonly receiveHandler = new Subject<ReplyCapsule>();
  private readonly lumeoClient: LumeoClient;
  private readonly requestNumber = new SequenceNumber();
  /** The requests that may still be on their way to the server, by their numbers. */
  private readonly calls = new Map<number, Subscription>();
  private dataSessionId: string | undefined;
  private entity: EntityId | null = null;
  private replyStream: Subscription | undefined;
  private reconnectionInterval: Subscription | undefined;
  private isDisposed = false;

  constructor(url: string) {
    this.lumeoClient = new LumeoClient(url);
    this.requestNumber.init(1);
  }

  /** Emits once the page is registered and its reply stream open. */
  register(dataSessionId?: string): Observable<true> {
    // Asynchronous, so that whoever registers can listen for every failure afterwards.
    return defer(async () => {
      log.debug`GRPCWebLumeoProxy::register | Starting Register`;
      return this.createEntity(dataSessionId);
    }).pipe(
      switchMap((entity) => this.lumeoClient.register(entity)),
      tap({ error: () => log.error`GRPCWebLumeoProxy::register | Failed to Register` }),
      map(({ id }) => {
        log.debug`GRPCWebLumeoProxy::register | Finished Register`;
        this.entity = id;
        this.openReplyStream();
        return true;
      }),
    );
  }

  send({ topic, payload }: RequestCapsule): number {
    const number = this.requestNumber.generate();
    const capsule = {
      operation: Operation.TWOWAY,
      target: Target.TOPIC,
      id: this.entity,
      reqno: String(number),
      topic,
      payload,
    };
    const call = this.lumeoClient.sendOne(capsule).subscribe({
      error: () => {
        // The browser ends what a page that is left has on its way.
        if (this.isDisposed) return;
        log.error`GRPCWebLumeoProxy::send | Unable to sendOne | Topic: ${topic} | ReqNo: ${number}`;
        this.handleConnectionError();
      },
    });
    this.calls.set(number, call);
    call.add(() => this.calls.delete(number));
    return number;
  }

  cancel(number: number): void {
    this.calls.get(number)?.unsubscribe();
  }

  setStatusToConnected(): void {
    this.connectionStatus.next(ConnectionStatus.connected);
  }

  /** Lets the requests sent from now on outlive the page. */
  keepRequestsAlive(): void {
    this.lumeoClient.keepalive = true;
  }

  /** Requests already on their way still arrive. */
  dispose(): void {
    this.isDisposed = true;
    this.reconnectionInterval?.unsubscribe();
    this.replyStream?.unsubscribe();
    this.receiveHandler.complete();
    this.connectionStatus.complete();
  }

  private createEntity(dataSessionId: string | undefined): Fields<Entity> {
    if (!dataSessionId) return {};
    this.dataSessionId = dataSessionId;
    const sessionId = { uuid: GuidUtils.guidStringToBytes(dataSessionId) };
    return { consumerClaims: { sessionAnchor: true, sessionId, crtType: CrtType.MOBILE } };
  }

  private openReplyStream(): void {
    this.replyStream?.unsubscribe();
    this.replyStream = this.lumeoClient.recv(this.entity ?? {}).subscribe({
      next: ({ reqno, payload }) => {
        log.debug`GRPCWebLumeoProxy::handleRecvResponse | Received capsule`;
        this.receiveHandler.next({ reqno, payload });
      },
      error: ({ code }: GRPCWebError) => this.handleRecvStatus(code),
      complete: () => this.handleRecvStatus(0),
    });
  }

  private handleRecvStatus(code: number): void {
    log.debug`GRPCWebLumeoProxy::handleRecvStatus | Recv status code is ${code}`;
    // Without its stream the page hears nothing more, however politely the server ended it.
    if (code !== 0) {
      log.error`GRPCWebLumeoProxy::handleRecvStatus | Recv status is not OK | Entering disconnect state`;
    }
    this.handleConnectionError();
  }

  private handleConnectionError(): void {
    if (this.isDisposed || this.connectionStatus.value !== ConnectionStatus.connected) return;
    this.connectionStatus.next(ConnectionStatus.disconnected);
    this.reconnectionInterval ??= this.startReconnectionInterval();
  }

  private startReconnectionInterval(): Subscription {
    log.debug`GRPCWebLumeoProxy::startReconnectionInterval | Starting reconnection interval`;
    // A server that every page asks at once may need longer than the interval: an earlier attempt still counts.
    return interval(RECONNECT_TIMER_INTERVAL_MS)
      .pipe(mergeMap(() => this.attemptReRegister()))
      .subscribe(() => {
        log.debug`GRPCWebLumeoProxy::attemptReRegister | Register was successful | Page reload required to recover from potential loss of state`;
        this.connectionStatus.next(ConnectionStatus.restartRequired);
      });
  }

  private attemptReRegister(): Observable<true> {
    log.debug`GRPCWebLumeoProxy::attemptReRegister | Attempting register`;
    return this.register(this.dataSessionId).pipe(
      timeout(LONGEST_ATTEMPT_MS),
      catchError((error) => {
        log.error`GRPCWebLumeoProxy::attemptReRegister | Failed to re-register | Error: ${error}`;
        return EMPTY;
      }),
    );
  }
}
