import { Observable, type Subscriber, type Subscription } from 'rxjs';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { MAX_SAFE_INTEGER } from '#services/utils/Constants.ts';
import { log } from '#services/utils/log.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import { Alert, type Any } from '#services/wire/generated/Lumeo.js';
import type { ILumeoProxy, ReplyCapsule } from './ILumeoProxy.ts';
import { ignoreFailure } from './ignoreFailure.ts';
import type { MessageBus } from './MessageBus.ts';

interface OutstandingRequest {
  /** ms since 1970 */
  sentTime: number;
  multiResponse: boolean;
  handler: Subscriber<Any>;
  /** Runs once nobody listens any more. */
  forgetting?: ReturnType<typeof setTimeout>;
}

const KEEP_ALIVE_INTERVAL_MS = 5000;

/** How long after the last reply another may come to a stream that nobody listens to, and is worth no warning. */
const LATE_REPLIES_MS = 10_000;

/** Numbers requests through its transport and hands each reply to the request whose number it carries. */
export class LumeoService implements MessageBus {
  private static readonly alertTypeUrl = `${AnyUtils.messageUrlPrefix}kyv.Alert`;

  /**
   * When the request that was answered last had been sent, in ms since 1970: the server was there then. When its answer or
   * a live value arrives tells less, since a computer that has slept reads what had come before.
   */
  lastHeardTime: number | undefined;
  private readonly outstandingRequests = new Map<string, OutstandingRequest>();
  private readonly replies: Subscription | undefined;
  private stopKeepAlive: (() => void) | undefined;
  private proxy: ILumeoProxy | undefined;

  constructor(proxy: ILumeoProxy) {
    this.proxy = proxy;
    this.replies = proxy.receiveHandler?.subscribe({
      next: (capsule) => this.handleReceiveResponse(capsule),
      error: (error) =>
        log.error`LumeoService::constructor | An error has occurred in the receive handler ${error}`,
    });
  }

  send(topic: string, payload: Any, multiResponse: boolean): Observable<Any> {
    return new Observable((handler) => {
      const fail = (reason: string) => {
        const text = `LumeoService::send | ${reason}`;
        log.error`${text}`;
        handler.error(text);
      };
      if (!this.proxy) return fail('Lumeo proxy not registered');
      const number = this.proxy.send({ topic, payload });
      if (number == null) return fail("Did not receive a valid request number from the proxy's send call");
      if (number > MAX_SAFE_INTEGER) {
        return fail(
          `A request number greater than ${MAX_SAFE_INTEGER} was received. Integers this large are not supported.`,
        );
      }
      const key = String(number);
      const request: OutstandingRequest = { sentTime: Date.now(), multiResponse, handler };
      this.outstandingRequests.set(key, request);
      return () => {
        if (multiResponse && this.proxy) this.forgetLater(key, request);
        // What its caller was told had failed must not happen later.
        else if (this.forget(key, request)) this.proxy?.cancel?.(number);
      };
    });
  }

  startKeepAliveTimer(): void {
    this.stopKeepAlive ??= repeatSteadily(() => this.sendKeepAlive(), KEEP_ALIVE_INTERVAL_MS);
  }

  sendKeepAlive(): void {
    log.debug`LumeoService::sendKeepAlive | Sending Keep Alive`;
    this.sendEmpty('Lumeo::KeepAlive::Empty');
  }

  disconnect(): void {
    log.debug`LumeoService::disconnect | Sending Disconnect`;
    this.sendEmpty('Lumeo::Disconnect::Empty');
  }

  /** Completes every open stream; a request sent from then on fails. */
  dispose(): void {
    this.stopKeepAlive?.();
    this.replies?.unsubscribe();
    this.proxy = undefined;
    for (const { handler } of this.outstandingRequests.values()) handler.complete();
  }

  private sendEmpty(topic: string): void {
    // The server knows the bus's own messages by this lower-case name.
    ignoreFailure(this.send(topic, AnyUtils.packAny('google.protobuf.empty', new Uint8Array()), false));
  }

  /** The station's numbers come again, so the entry may be another request's by now. */
  private forget(key: string, request: OutstandingRequest): boolean {
    return this.outstandingRequests.get(key) === request && this.outstandingRequests.delete(key);
  }

  private forgetLater(key: string, request: OutstandingRequest): void {
    clearTimeout(request.forgetting);
    request.forgetting = setTimeout(() => this.forget(key, request), LATE_REPLIES_MS);
  }

  private handleReceiveResponse({ reqno, payload }: ReplyCapsule): void {
    const request = this.outstandingRequests.get(reqno);
    if (!request) {
      log.warn`LumeoService::handleReceiveResponse | Received capsule ${payload?.type_url} with no outstanding request number ${reqno}`;
      return;
    }
    if (!request.multiResponse) {
      this.outstandingRequests.delete(reqno);
      this.lastHeardTime = request.sentTime;
    }
    if (request.forgetting !== undefined) this.forgetLater(reqno, request);
    if (payload?.type_url === LumeoService.alertTypeUrl) {
      const text = `LumeoService::handleReceiveResponse | Received Alert | Reqno: ${reqno}, ${describeAlert(payload.value)}`;
      log.error`${text}`;
      request.handler.error(text);
    } else {
      // A reply without a payload is one whose every field has its default.
      request.handler.next(payload ?? { type_url: '', value: new Uint8Array() });
      if (!request.multiResponse) request.handler.complete();
    }
  }
}

function describeAlert(bytes: Uint8Array): string {
  try {
    const { message, location, severity, code } = Alert.decode(bytes);
    return `Message: ${message}, Location: ${location}, Severity: ${severity}, Code: ${code}`;
  } catch (error) {
    return `Unable to decode ${error}`;
  }
}
