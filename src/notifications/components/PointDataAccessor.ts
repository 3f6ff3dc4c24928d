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
  private points: PointReference[] = [];
  private subscription: PointValueList | null = null;
  /** The points to subscribe once the server has named the list; none at all cancels it. */
  private pendingUpdate: PointReference[] | null = null;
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
    this.subscription = subscription;
    subscription.named?.subscribe(() => {
      if (subscription === this.subscription) this.sendPendingUpdate();
    });
    subscription.itemsObservable
      ?.pipe(reportSilence(() => this.connectionErrorCallback(ErrorType.FailedToConnectError)))
      .subscribe({
        next: (items) => {
          if (subscription === this.subscription) this.onItems(items);
        },
        error: () => this.onSubscriptionError(),
        complete: () => {
          if (subscription === this.subscription) this.forgetSubscription();
        },
      });
  }

  modifyPointDataSubscription(points: PointReference[]): void {
    if (!this.subscription || this.subscriptionStatus === SubscriptionStatus.Requested) {
      this.pendingUpdate = points;
    } else if (!points.length) {
      this.cancelPointDataSubscription();
    } else if (JSON.stringify(points) !== JSON.stringify(this.points)) {
      this.points = points;
      this.service
        .modifySubscription(this.subscription.listId, points, OPTIONS)
        ?.pipe(take(1), this.reportSilence())
        .subscribe({ error: () => this.onSubscriptionError() });
    }
  }

  cancelPointDataSubscription(): void {
    if (!this.subscription) return;
    const { listId } = this.subscription;
    if (this.subscriptionStatus === SubscriptionStatus.Requested) {
      this.pendingUpdate = [];
      return;
    }
    this.forgetSubscription();
    this.service
      .cancelSubscriptionByListId(listId)
      .pipe(take(1), this.reportSilence())
      .subscribe({
        next: (isCancelled) => {
          if (!isCancelled) this.connectionErrorCallback(ErrorType.DisconnectError);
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

  onSubscriptionError(): void {
    this.cancelPointDataSubscription();
    this.forgetSubscription();
    this.connectionErrorCallback(ErrorType.DisconnectError);
  }

  /** The service hands its items out before the server has answered; they hold no values then. */
  private onItems(items: ProcessedPointValue[]): void {
    if (this.subscriptionStatus === SubscriptionStatus.Requested) return;
    this.processValues(items);
    this.statusCheckTimer ??= setInterval(() => this.checkStatus(), CONNECTION_CHECK_INTERVAL_MS);
  }

  private sendPendingUpdate(): void {
    const { pendingUpdate } = this;
    this.pendingUpdate = null;
    if (pendingUpdate) this.modifyPointDataSubscription(pendingUpdate);
  }

  /** The server has ended or forgotten the list: its values are no longer live. */
  private checkStatus(): void {
    const { subscription, points } = this;
    if (subscription?.status !== ListStatus.Inactive) return;
    this.connectionErrorCallback(ErrorType.DisconnectError);
    this.forgetSubscription();
    ignoreFailure(this.service.cancelSubscriptionByListId(subscription.listId).pipe(take(1)));
    this.createPointDataSubscription(points);
  }

  private forgetSubscription(): void {
    this.subscription = null;
    this.pendingUpdate = null;
    clearInterval(this.statusCheckTimer);
    this.statusCheckTimer = undefined;
  }

  private reportSilence<Answer>() {
    return reportSilence<Answer>(() => this.connectionErrorCallback(ErrorType.DisconnectError));
  }
}
