import { type Observable, Subscription, take, takeUntil, timer } from 'rxjs';
import {
  ErrorType,
  KeepAliveIntervalMs,
  PageAfterConfirmationMs,
  RequestAnswerMs,
} from '#notifications/interfaces/IConstants.ts';
import { PageState } from '#notifications/interfaces/PageState.ts';
import { SubscriptionStatus } from '#notifications/interfaces/SubscriptionStatus.ts';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { cancelLate } from '#services/services/cancelLate.ts';
import { ignoreFailure } from '#services/services/ignoreFailure.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import type {
  NotifFilter,
  NotifSort,
  NotifSubscribeResponse,
  NotifView,
} from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { DataModels } from './DataModels/DataModels.ts';
import { reportSilence } from './reportSilence.ts';
import { isAccepted, subscriptionIdOf } from './subscriptionAnswers.ts';

/** What a subscription waits for. */
const Phase = {
  /** Nobody wants it. */
  Closed: 0,
  FirstPage: 1,
  /** The server's word on a change. Pages that come now may be from before it. */
  Confirmation: 2,
  /** The page of a confirmed change. */
  NextPage: 3,
  /** The page is there, and the server keeps it current. */
  Nothing: 4,
  /** The time to ask anew. */
  Retry: 5,
} as const;
type Phase = (typeof Phase)[keyof typeof Phase];

/** What is left out stays as it is. */
export interface SubscriptionChange {
  view?: Fields<NotifView> | undefined;
  sort?: Fields<NotifSort> | undefined;
  filter?: Fields<NotifFilter> | undefined;
}

interface SubscriptionOwner {
  /** Opens the subscription with all that is wanted of it by now. */
  renew(): void;
  /** Hears every answer on the subscription's own stream, refusals too. One that may be what is wanted is current. */
  onAnswer(answer: NotifSubscribeResponse, isCurrent: boolean): void;
  onState?(state: PageState): void;
}

/**
 * A subscription at the server, from the question to the page that answers it. There is one question at a time; what is
 * wanted meanwhile is asked next:
 *
 *     question            answered by                        otherwise
 *     a subscription      its first page                     lost after 30 s, asked again after 60 s
 *     a change            its confirmation, then its page    a new subscription after 10 s
 *     a sign of life      its confirmation                   lost after 10 s, until the server is heard again
 *
 * Whatever the server refuses, ends or has forgotten is followed by a new subscription, at once or after an interval.
 */
export class KeptSubscription {
  private id: string | undefined;
  private phase: Phase = Phase.Closed;
  private state: PageState = PageState.Asked;
  /** The change that still has no page. */
  private asked: SubscriptionChange | undefined;
  /** What is to be asked next. */
  private next: SubscriptionChange | undefined;
  /** The latest page that came before the confirmation of a change and may be its own. */
  private earlyPage: NotifSubscribeResponse | undefined;
  /** Where the list was before the change. */
  private place: SubscriptionChange['view'];
  private service: NotificationOperations | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** All that ends with the subscription. */
  private requests = new Subscription();

  constructor(
    private readonly dataModels: DataModels,
    private readonly owner: SubscriptionOwner,
  ) {}

  get status(): SubscriptionStatus {
    if (this.id !== undefined) return SubscriptionStatus.Active;
    const isOpen = this.phase !== Phase.Closed && this.phase !== Phase.Retry;
    return isOpen ? SubscriptionStatus.Requested : SubscriptionStatus.Inactive;
  }

  /** Gives an earlier subscription up and follows the answers of this one. */
  open(service: NotificationOperations, answers: Observable<NotifSubscribeResponse>): void {
    this.close();
    this.service = service;
    this.dim();
    this.wait(Phase.FirstPage, KeepAliveIntervalMs, () => {
      this.wait(Phase.FirstPage, KeepAliveIntervalMs, () => this.owner.renew());
      this.lose(ErrorType.FailedToConnectError);
    });
    const { requests } = this;
    const cancel = (id: string) => ignoreFailure(service.deleteNotifSubscription(id).pipe(take(1)));
    requests.add(repeatSteadily(() => this.keep(), KeepAliveIntervalMs));
    requests.add(
      answers.pipe(cancelLate(subscriptionIdOf, cancel)).subscribe({
        next: (answer) => this.onAnswer(answer),
        error: () => this.onEnd(ErrorType.DisconnectError),
        complete: () => this.onEnd(),
      }),
    );
  }

  /** Asks for something else, at once or after what is being asked. */
  change({ view, sort, filter }: SubscriptionChange): void {
    const { next } = this;
    this.next = {
      view: view ? { ...next?.view, ...view } : next?.view,
      sort: sort ?? next?.sort,
      filter: filter ? { ...next?.filter, ...filter } : next?.filter,
    };
    if (this.phase === Phase.Nothing || this.phase === Phase.Retry) this.askNext();
  }

  /** The operator asks again. */
  restart(): void {
    this.show(PageState.Asked);
    this.owner.renew();
  }

  /** Gives the subscription up, here and at the server. */
  close(): void {
    const { id, service } = this;
    this.end();
    if (id !== undefined) ignoreFailure(service?.deleteNotifSubscription(id).pipe(take(1)));
  }

  private askNext(): void {
    const { id, service, next } = this;
    if (id === undefined || !service) {
      this.owner.renew();
      return;
    }
    this.asked = next;
    this.next = undefined;
    this.earlyPage = undefined;
    this.dim();
    this.wait(Phase.Confirmation);
    this.send(
      service.updateNotifSubscription(id, next?.view, next?.sort, next?.filter),
      () => this.onConfirmed(),
      () => this.owner.renew(),
    );
  }

  private keep(): void {
    const { id, service } = this;
    if (id === undefined || !service) return;
    this.send(service.keepAliveNotifSubscription(id), () => {
      if (this.phase === Phase.Nothing) this.show(PageState.Live);
    });
  }

  /** Sends a request whose answer says only whether the server accepts it. If not, it has forgotten the subscription. */
  private send(
    answers: Observable<NotifSubscribeResponse>,
    onAccepted: () => void,
    onTrouble?: () => void,
  ): void {
    const giveUp = () => {
      this.lose(ErrorType.DisconnectError);
      onTrouble?.();
    };
    // The next sign of life replaces this one. Silence may last for days.
    const isOver = timer(KeepAliveIntervalMs);
    this.requests.add(
      answers.pipe(take(1), reportSilence(giveUp, RequestAnswerMs), takeUntil(isOver)).subscribe({
        next: (answer) => {
          if (!isAccepted(answer)) return this.owner.renew();
          onAccepted();
          this.dataModels.signalAnswer();
        },
        error: giveUp,
      }),
    );
  }

  private onConfirmed(): void {
    const { earlyPage } = this;
    if (earlyPage) this.wait(Phase.NextPage, PageAfterConfirmationMs, () => this.takePage(earlyPage));
    else this.wait(Phase.NextPage, RequestAnswerMs, () => this.owner.renew());
  }

  private onAnswer(answer: NotifSubscribeResponse): void {
    this.id ??= subscriptionIdOf(answer);
    if (!isAccepted(answer)) {
      if (this.id === undefined) this.end();
      if (this.phase !== Phase.Confirmation) this.retryLater(ErrorType.DisconnectError);
      this.owner.onAnswer(answer, false);
      return;
    }
    const isEarly = this.phase === Phase.Confirmation;
    const { position, size } = this.asked?.view ?? {};
    // The server may apply another page than the one asked for, such as its last one. An old page hasn't moved. Once the
    // change is confirmed, the old size may be the largest that the server gives.
    const isOld = !isAt(answer.view, { position, size: isEarly ? size : 0 }) && isAt(answer.view, this.place);
    if (isEarly && !isOld) this.earlyPage = answer;
    // A subscription without a name can't be asked for what is wanted next.
    if (isEarly || isOld || (this.next && this.id === undefined)) {
      this.owner.onAnswer(answer, !isOld && !this.next);
    } else this.takePage(answer);
    this.dataModels.signalAnswer();
  }

  /** What was asked for is there. */
  private takePage(page: NotifSubscribeResponse): void {
    // What the host asks for when it hears of the page has to wait until the page is taken over.
    this.phase = Phase.NextPage;
    this.asked = undefined;
    this.place = page.view ?? undefined;
    this.owner.onAnswer(page, !this.next);
    if (this.next) {
      this.show(PageState.Asked);
      this.askNext();
      return;
    }
    this.wait(Phase.Nothing);
    this.show(PageState.Live);
  }

  /** The server has ended the subscription. */
  private onEnd(error?: ErrorType): void {
    this.end();
    this.retryLater(error);
  }

  private retryLater(error?: ErrorType): void {
    this.wait(Phase.Retry, KeepAliveIntervalMs, () => this.owner.renew());
    this.lose(error);
  }

  private wait(phase: Phase, patienceMs?: number, onSilence?: () => void): void {
    this.phase = phase;
    clearTimeout(this.timer);
    if (onSilence) this.timer = setTimeout(onSilence, patienceMs);
  }

  /** The page on show is the old one from now on. */
  private dim(): void {
    if (this.state === PageState.Live) this.show(PageState.Asked);
  }

  /** That the server is still lost is no news. */
  private lose(error?: ErrorType): void {
    if (this.state === PageState.Lost) return;
    this.show(PageState.Lost);
    if (error) this.dataModels.signalErrorEvent(error);
  }

  private show(state: PageState): void {
    if (state === this.state) return;
    this.state = state;
    this.owner.onState?.(state);
  }

  private end(): void {
    this.wait(Phase.Closed);
    this.requests.unsubscribe();
    this.requests = new Subscription();
    this.id = undefined;
    this.asked = undefined;
    this.next = undefined;
  }
}

/** Whether a page has the place that was asked for. A view without a size moves the page. */
function isAt(view: NotifView | null, asked: SubscriptionChange['view']): boolean {
  if (!view || !asked) return true;
  return view.position === (asked.position ?? view.position) && view.size === (asked.size || view.size);
}
