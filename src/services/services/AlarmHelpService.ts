import { map, Observable, type Subscriber } from 'rxjs';
import { log } from '#services/utils/log.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import {
  AlarmHelpForPointSubscribeReply,
  AlarmHelpForPointSubscribeRequest,
  AlarmHelpReplyType,
  AlarmHelpSubscribeFunction,
  AlarmHelpSubscribeStatus,
} from '#services/wire/generated/AlarmHelp.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { cancelLate } from './cancelLate.ts';
import type { MessageBus } from './MessageBus.ts';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

interface HelpSubscription {
  requestId: string;
  /** Bit n is set once a reply of type n has come. */
  replyHistory: number;
  subscriber: Subscriber<AlarmHelpForPointSubscribeReply>;
}

/** Fetches the alarm help of a point: one reply of each type, then the subscription ends itself. */
export class AlarmHelpService extends ServiceBase {
  static readonly keepAliveTimerPeriod = 5000;
  static readonly completeHistory =
    (1 << AlarmHelpReplyType.ALMHLP_TYP_LIMITHELP) +
    (1 << AlarmHelpReplyType.ALMHLP_TYP_LIMITNAMES) +
    (1 << AlarmHelpReplyType.ALMHLP_TYP_ORVELT);

  private subscriptions: HelpSubscription[] = [];
  private stopKeepAlive: (() => void) | undefined;
  private disposed = false;

  constructor(lumeo: MessageBus) {
    super(lumeo);
    this.startKeepAliveTimer();
  }

  getAlarmHelpForPoint(point: string): Observable<AlarmHelpForPointSubscribeReply> | null {
    if (this.disposed) return null;
    this.startKeepAliveTimer();
    log.info`AlarmHelpService::getAlarmHelpForPoint | Creating subscription`;
    const replies = this.send(
      { function: AlarmHelpSubscribeFunction.ALMHLP_SUBFUNC_SUBSCRIBE, point },
      true,
    ).pipe(
      cancelLate(
        ({ requestId }) => requestId,
        (requestId) => this.cancelAlarmHelpForPointSubscription(requestId),
      ),
    );
    return new Observable((subscriber) =>
      replies.subscribe({
        next: (reply) => {
          log.debug`AlarmHelpService::getAlarmHelpForPoint | Received response | RequestId ${reply.requestId}`;
          subscriber.next(reply);
          this.processSubscribeReply(reply.requestId, subscriber, reply.helpType);
        },
        error: (error) => subscriber.error(error),
        complete: () => subscriber.complete(),
      }),
    );
  }

  processSubscribeReply(
    requestId: string,
    subscriber: Subscriber<AlarmHelpForPointSubscribeReply>,
    helpType: AlarmHelpReplyType,
  ): void {
    if (this.disposed) return;
    let subscription = this.getSubscription(requestId);
    if (!subscription) {
      subscription = { requestId, replyHistory: 0, subscriber };
      this.subscriptions.push(subscription);
      log.info`AlarmHelpService::processSubscribeReply | Added subscription ${requestId}`;
      // A caller may leave before the help is complete; nothing else would end its subscription then.
      subscriber.add(() => {
        if (this.getSubscription(requestId)) this.cancelAlarmHelpForPointSubscription(requestId);
      });
    }
    subscription.replyHistory |= 1 << helpType;
    if (subscription.replyHistory === AlarmHelpService.completeHistory) {
      log.info`AlarmHelpService::processSubscribeReply | Received all reply for subscription ${requestId}`;
      this.cancelAlarmHelpForPointSubscription(requestId);
    }
  }

  /** Sends the cancel request and ends the caller's stream. */
  cancelAlarmHelpForPointSubscription(requestId: string): void {
    if (this.disposed) return;
    log.info`AlarmHelpService::CancelAlarmHelpForPointSubscription | Cancelling subscription | RequestId ${requestId}`;
    this.send({ function: AlarmHelpSubscribeFunction.ALMHLP_SUBFUNC_CANCEL, requestId }).subscribe({
      next: ({ status }) =>
        log.debug`AlarmHelpService::CancelSuppressionStatusUpdate | Received response | succeeded ${isOk(status)}`,
      error: (error) =>
        log.error`AlarmHelpService::CancelSuppressionStatusUpdate | Received error response : ${error}`,
    });
    this.removeSubscription(requestId);
  }

  keepAliveSubscription(requestId: string): void {
    log.info`AlarmHelpService::keepAliveSubscription | Keeping alive subscription | RequestId ${requestId}`;
    this.send({ function: AlarmHelpSubscribeFunction.ALMHLP_SUBFUNC_KEEPALIVE, requestId }).subscribe({
      next: ({ status }) => {
        log.info`AlarmHelpService::keepAliveSubscription | Kept alive subscription | RequestId ${requestId} | status ${status}`;
        this.updateSubscriptionKAsts(requestId, isOk(status));
      },
      error: (error) => {
        log.error`AlarmHelpService::keepAliveSubscription | Error occured while keeping alive subscription | RequestId ${requestId} | Error ${error}`;
        this.updateSubscriptionKAsts(requestId, false);
      },
    });
  }

  updateSubscriptionKAsts(requestId: string, alive: boolean): void {
    if (this.disposed) return;
    const text = `AlarmHelpService::updateSubscriptionKAsts | subscription ${requestId} keepalive status`;
    if (alive) {
      log.info`${text}: ok}`;
      return;
    }
    log.error`${text}: failed}`;
    // The end of its stream cancels a subscription.
    const subscription = this.getSubscription(requestId);
    if (subscription) subscription.subscriber.error('keepalive failed');
    else this.cancelAlarmHelpForPointSubscription(requestId);
  }

  /** A display may hold the id as a number. */
  getSubscription(requestId: string): HelpSubscription | null {
    return this.subscriptions.find((record) => String(record.requestId) === String(requestId)) ?? null;
  }

  removeSubscription(requestId: string): void {
    const subscription = this.getSubscription(requestId);
    if (!subscription) return;
    this.subscriptions.splice(this.subscriptions.indexOf(subscription), 1);
    subscription.subscriber.complete();
    log.info`AlarmHelpService::removeSubscription | Removed subscription ${requestId}`;
  }

  startKeepAliveTimer(): void {
    if (this.stopKeepAlive) return;
    this.stopKeepAlive = repeatSteadily(() => this.onKeepAliveTimer(), AlarmHelpService.keepAliveTimerPeriod);
    log.info`AlarmHelpService::startKeepAliveTimer | Started keep aliver timer`;
  }

  onKeepAliveTimer(): void {
    if (this.disposed) return;
    for (const { requestId } of [...this.subscriptions]) {
      this.keepAliveSubscription(requestId);
      log.info`AlarmHelpService::onKeepAliveTimer | Sent keep alive for subscription ${requestId}`;
    }
  }

  disconnect(): void {
    this.stopKeepAlive?.();
    this.stopKeepAlive = undefined;
    for (const { requestId } of [...this.subscriptions]) this.cancelAlarmHelpForPointSubscription(requestId);
  }

  /** The cancel requests leave before the flag is set. */
  override dispose(): void {
    this.disconnect();
    super.dispose();
    this.disposed = true;
  }

  private send(
    fields: Fields<AlarmHelpForPointSubscribeRequest>,
    multiResponse = false,
  ): Observable<AlarmHelpForPointSubscribeReply> {
    const topic = 'AlarmHelp::SubscribeAlarmHelpForPoint::AlarmHelpForPointSubscribeRequest';
    return sendRequest(this.lumeo, topic, AlarmHelpForPointSubscribeRequest, fields, multiResponse).pipe(
      map((reply) => AlarmHelpForPointSubscribeReply.decode(reply.value)),
    );
  }
}

function isOk(status: AlarmHelpSubscribeStatus): boolean {
  return status === AlarmHelpSubscribeStatus.ALMHLP_SUBSTATUS_OK;
}
