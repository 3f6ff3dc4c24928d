import { take } from 'rxjs';
import { ErrorType } from '#notifications/interfaces/IConstants.ts';
import type { PointParamValue } from '#notifications/interfaces/PointParamValue.ts';
import { SubscriptionStatus } from '#notifications/interfaces/SubscriptionStatus.ts';
import type { PointValueList, PointValueOperations } from '#notifications/interfaces/services.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { ProcessedPointValue } from '#services/entities/ProcessedPointValue.ts';
import { Subscription } from '#services/entities/Subscription.ts';
import { SubscriptionStatus as ListStatus } from '#services/entities/SubscriptionStatus.ts';
import { ignoreFailure } from '#services/services/ignoreFailure.ts';
import { ErrorState, type PointRawValue, PointValueType } from '#services/wire/generated/PointData.js';
import { exactNumber } from './exactNumber.ts';
import { reportSilence } from './reportSilence.ts';

const SUBSCRIBE_PERIOD = 1000;
const CONNECTION_CHECK_INTERVAL_MS = 30_000;

const OPTIONS = {
  period: SUBSCRIBE_PERIOD,
  includeRange: false,
  includeUnits: true,
  includeAlarmState: false,
};

/** Where a raw value is, by its type; a card shows no other types. */
const RAW_MEMBERS: Readonly<Record<number, 'text' | 'int2' | 'int4' | 'int8' | 'real' | 'dble'>> = {
  [PointValueType.DT_CHAR]: 'text',
  [PointValueType.DT_INT2]: 'int2',
  [PointValueType.DT_INT4]: 'int4',
  [PointValueType.DT_INT8]: 'int8',
  [PointValueType.DT_REAL]: 'real',
  [PointValueType.DT_HIST]: 'real',
  [PointValueType.DT_DBLE]: 'dble',
};

/** The live values of one notification. */
export class PointDataAccessor {
  /** What the server's list holds. It can't be changed before the server has named it, so `wanted` may be ahead. */
  private points: PointReference[] = [];
  private wanted: PointReference[] = [];
  private subscription: PointValueList | null = null;
  /** Runs as long as any values are wanted. */
  private statusCheckTimer: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly service: PointValueOperations,
    private readonly callback: (values: PointParamValue[]) => void,
    private readonly connectionErrorCallback: (errorType: ErrorType) => void,
  ) {}

  get subscriptionStatus(): SubscriptionStatus {
    if (!this.subscription) return SubscriptionStatus.Inactive;
    return this.subscription.listId === Subscription.emptyListId
      ? SubscriptionStatus.Requested
      : SubscriptionStatus.Active;
  }

  createPointDataSubscription(points: PointReference[]): void {
    const subscription = this.service.createSubscription(points, OPTIONS);
    if (!subscription) return;
    this.points = points;
    this.wanted = points;
    this.subscription = subscription;
    subscription.itemsObservable
      ?.pipe(reportSilence(() => this.connectionErrorCallback(ErrorType.FailedToConnectError)))
      .subscribe({
        next: (items) => {
          if (subscription === this.subscription) this.onItems(items);
        },
        error: () => this.onSubscriptionError(),
        complete: () => {
          if (subscription === this.subscription) this.subscription = null;
        },
      });
    // The lists of a service without live values have no names, and stay inactive for good.
    if (!subscription.named) return;
    this.statusCheckTimer ??= setInterval(() => this.checkStatus(), CONNECTION_CHECK_INTERVAL_MS);
    subscription.named.subscribe(() => {
      if (subscription === this.subscription) this.modifyPointDataSubscription(this.wanted);
    });
  }

  modifyPointDataSubscription(points: PointReference[]): void {
    this.wanted = points;
    if (!points.length) {
      this.cancelPointDataSubscription();
      return;
    }
    const { subscription, subscriptionStatus } = this;
    if (!subscription || subscriptionStatus !== SubscriptionStatus.Active) return;
    if (JSON.stringify(points) === JSON.stringify(this.points)) return;
    this.points = points;
    const giveUp = () => {
      if (subscription === this.subscription) this.onSubscriptionError();
    };
    this.service
      .modifySubscription(subscription.listId, points, OPTIONS)
      ?.pipe(take(1), reportSilence(giveUp))
      .subscribe({ error: giveUp });
  }

  cancelPointDataSubscription(): void {
    clearInterval(this.statusCheckTimer);
    this.statusCheckTimer = undefined;
    const { subscription, subscriptionStatus } = this;
    if (!subscription) return;
    this.subscription = null;
    const answers = this.service.cancelSubscription(subscription)?.pipe(take(1));
    // A list without a name is cancelled when it has one, whenever that is.
    if (subscriptionStatus === SubscriptionStatus.Requested) {
      ignoreFailure(answers);
      return;
    }
    const reportTrouble = () => this.connectionErrorCallback(ErrorType.DisconnectError);
    answers?.pipe(reportSilence(reportTrouble)).subscribe({
      next: (isCancelled) => {
        if (!isCancelled) reportTrouble();
      },
      // The server has forgotten the list already.
      error: () => {},
    });
  }

  disconnect(): void {
    this.cancelPointDataSubscription();
  }

  dispose(): void {
    clearInterval(this.statusCheckTimer);
  }

  /** A service without live values gives another number of items. */
  processValues(items: ProcessedPointValue[]): void {
    if (items.length !== this.points.length) return;
    this.callback(
      this.points.map(({ pointName, parameterName }, index) => {
        const { status = null, rawValue = null, type = null, units = null } = items[index] ?? {};
        const value = status === ErrorState.VALID_STATE ? this.convertRawValue(rawValue, type) : null;
        return { pointName, paramName: parameterName, value, units };
      }),
    );
  }

  convertRawValue(value: PointRawValue | null, type: PointValueType | null): string | number | null {
    const member = RAW_MEMBERS[type ?? PointValueType.UNKNOWN_TYPE];
    const raw = (member && value?.[member]) ?? null;
    return member === 'int8' && raw !== null ? exactNumber(String(raw)) : raw;
  }

  /** The next check subscribes anew. */
  onSubscriptionError(): void {
    this.giveUpList();
    this.connectionErrorCallback(ErrorType.DisconnectError);
  }

  /** The service hands its items out before the server has answered; they hold no values then. */
  private onItems(items: ProcessedPointValue[]): void {
    if (this.subscriptionStatus === SubscriptionStatus.Active) this.processValues(items);
  }

  /** Subscribes anew what the server has refused, ended, forgotten or not heard. */
  private checkStatus(): void {
    const { subscription, subscriptionStatus } = this;
    if (subscription && subscription.status !== ListStatus.Inactive) return;
    this.giveUpList();
    // Values that have never come are not missed.
    if (subscriptionStatus === SubscriptionStatus.Active) {
      this.connectionErrorCallback(ErrorType.DisconnectError);
    }
    this.createPointDataSubscription(this.wanted);
  }

  private giveUpList(): void {
    const { subscription } = this;
    this.subscription = null;
    if (subscription) ignoreFailure(this.service.cancelSubscription(subscription)?.pipe(take(1)));
    // The last values must not look live.
    this.callback([]);
  }
}
