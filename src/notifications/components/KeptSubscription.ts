import { type Observable, Subject, take, takeUntil } from 'rxjs';
import { ErrorType, KeepAliveAnswerMs, KeepAliveIntervalMs } from '#notifications/interfaces/IConstants.ts';
import { SubscriptionStatus } from '#notifications/interfaces/SubscriptionStatus.ts';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { ignoreFailure } from '#services/services/ignoreFailure.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import type { NotifSubscribeResponse } from '#services/wire/generated/Notification.js';
import type { DataModels } from './DataModels/DataModels.ts';
import { reportSilence } from './reportSilence.ts';
import { cancelLate, isAccepted, subscriptionIdOf } from './subscriptionAnswers.ts';

interface SubscriptionOwner {
  /** Opens the subscription with all that is wanted of it by now. */
  renew(): void;
  /** Hears every answer on the subscription's own stream, refusals too. */
  onAnswer(answer: NotifSubscribeResponse): void;
  /** The server still keeps the subscription. False when it has to be renewed all the same. */
  onKeptAlive?(): boolean;
  /** The server refuses, is silent or has ended the subscription. */
  onTrouble?(): void;
}

/**
 * A subscription at the server: its first answer names it, and a request in each interval keeps it. One that the server
 * has ended or forgotten is renewed, and again in each interval while the server refuses it.
 */
export class KeptSubscription {
  /** Absent until the server has named the subscription. */
  id: string | undefined;
  private isOpen = false;
  private service: NotificationOperations | undefined;
  /** An earlier attempt has failed: that this one does, too, is no news. */
  private isRetry = false;
  private endKeepAlives = () => {};
  private readonly ended = new Subject<void>();

  constructor(
    private readonly dataModels: DataModels,
    private readonly owner: SubscriptionOwner,
  ) {}

  get status(): SubscriptionStatus {
    if (!this.isOpen) return SubscriptionStatus.Inactive;
    return this.id === undefined ? SubscriptionStatus.Requested : SubscriptionStatus.Active;
  }

  /** Gives an earlier subscription up and follows the answers of this one. */
  open(service: NotificationOperations, answers: Observable<NotifSubscribeResponse>): void {
    this.close();
    this.service = service;
    this.isOpen = true;
    this.endKeepAlives = repeatSteadily(() => this.keep(), KeepAliveIntervalMs);
    answers
      .pipe(
        cancelLate(service),
        reportSilence(() => this.reportTrouble(ErrorType.FailedToConnectError)),
        takeUntil(this.ended),
      )
      .subscribe({
        next: (answer) => this.onAnswer(answer),
        error: () => {
          this.end();
          this.reportTrouble(ErrorType.DisconnectError);
        },
        complete: () => {
          if (!this.isOpen) return;
          this.end();
          this.owner.onTrouble?.();
        },
      });
  }

  /** Sends a request whose answer says only whether the server accepts it. If not, the subscription is renewed. */
  send(
    answers: Observable<NotifSubscribeResponse>,
    onAccepted?: () => void,
    patienceMs = KeepAliveIntervalMs,
  ): void {
    const onTrouble = () => this.reportTrouble(ErrorType.DisconnectError);
    answers.pipe(take(1), reportSilence(onTrouble, patienceMs), takeUntil(this.ended)).subscribe({
      next: (answer) => {
        if (!isAccepted(answer)) return this.owner.renew();
        onAccepted?.();
        this.dataModels.signalAnswer();
      },
      error: onTrouble,
    });
  }

  /** Gives the subscription up, here and at the server. */
  close(): void {
    const { id, service } = this;
    this.endKeepAlives();
    this.end();
    if (id !== undefined) ignoreFailure(service?.deleteNotifSubscription(id).pipe(take(1)));
  }

  private keep(): void {
    const { id, service } = this;
    if (!this.isOpen) this.retry();
    else if (id !== undefined && service) {
      const onAccepted = () => {
        if (this.owner.onKeptAlive?.() === false) this.retry();
      };
      this.send(service.keepAliveNotifSubscription(id), onAccepted, KeepAliveAnswerMs);
    }
  }

  private retry(): void {
    this.isRetry = true;
    this.owner.renew();
  }

  private onAnswer(answer: NotifSubscribeResponse): void {
    const accepted = isAccepted(answer);
    this.id ??= subscriptionIdOf(answer);
    if (!accepted) {
      if (this.id === undefined) this.end();
      this.reportTrouble(ErrorType.DisconnectError);
    }
    this.owner.onAnswer(answer);
    if (!accepted) return;
    this.isRetry = false;
    this.dataModels.signalAnswer();
  }

  private reportTrouble(error: ErrorType): void {
    this.owner.onTrouble?.();
    if (!this.isRetry) this.dataModels.signalErrorEvent(error);
  }

  private end(): void {
    this.isOpen = false;
    this.id = undefined;
    this.ended.next();
  }
}
