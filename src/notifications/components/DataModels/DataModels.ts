import { Signal } from '#core/utils/Signal.ts';
import type { NotificationsDataAccessor } from '#notifications/components/NotificationsDataAccessor.ts';
import { type ErrorType, Events } from '#notifications/interfaces/IConstants.ts';
import type { NotificationListEvent } from '#notifications/interfaces/NotificationListEvent.ts';
import type { PageState } from '#notifications/interfaces/PageState.ts';
import type { PointValueOperations } from '#notifications/interfaces/services.ts';
import type { NotificationDataModel } from './NotificationDataModel.ts';
import { NotificationsDataModelCollection } from './NotificationsDataModelCollection.ts';

/** What the page shows now. */
export interface NotificationListUpdate {
  /** From the bottom of the page to its top. */
  notifications: NotificationDataModel[];
}

/** The data of one list, and the signals by which its cards and its element follow them. */
export class DataModels {
  /** Another page, or news of the one shown. */
  readonly updateSubscriber = new Signal<[NotificationListUpdate]>();
  readonly stateSubscriber = new Signal<[PageState]>();
  /** Live values of one notification. */
  readonly updatePointDataSubscriber = new Signal<[NotificationDataModel]>();
  /** The filter tabs are known. */
  readonly updateFilterSubscriber = new Signal();
  readonly updateCountsSubscriber = new Signal();
  readonly eventSubscriber = new Signal<[NotificationListEvent]>();
  readonly notificationsDataModelCollection: NotificationsDataModelCollection;
  private _dataAccessor: NotificationsDataAccessor | undefined;
  private lastAnswerTime: number | undefined;
  private hasReportedError = false;

  constructor(pointDataService: PointValueOperations) {
    this.notificationsDataModelCollection = new NotificationsDataModelCollection(this, pointDataService);
  }

  get dataAccessor(): NotificationsDataAccessor | undefined {
    return this._dataAccessor;
  }

  initialise(dataAccessor: NotificationsDataAccessor): void {
    this._dataAccessor = dataAccessor;
  }

  signalUpdate(update: NotificationListUpdate): void {
    this.updateSubscriber.dispatch(update);
  }

  signalState(state: PageState): void {
    this.stateSubscriber.dispatch(state);
  }

  signalPointDataUpdate(notification: NotificationDataModel): void {
    this.updatePointDataSubscriber.dispatch(notification);
  }

  signalFilterUpdate(): void {
    this.updateFilterSubscriber.dispatch();
  }

  signalCountsUpdate(): void {
    this.updateCountsSubscriber.dispatch();
  }

  signalEvent(event: NotificationListEvent): void {
    this.eventSubscriber.dispatch(event);
  }

  signalErrorEvent(errorType: ErrorType): void {
    this.hasReportedError = true;
    const { lastAnswerTime } = this;
    this.signalEvent({ name: Events.ErrorEvent, details: { errorType, lastAnswerTime } });
  }

  /** The server has accepted something. The host hears that an error is over when the page is reported again. */
  signalAnswer(): void {
    this.lastAnswerTime = Date.now();
    if (!this.hasReportedError) return;
    this.hasReportedError = false;
    this.notificationsDataModelCollection.updatePagination();
  }

  /** Cancels the live values at the server. */
  disconnect(): void {
    this.notificationsDataModelCollection.disconnect();
  }

  /** Nobody hears of anything that happens from now on. */
  dispose(): void {
    this.updateSubscriber.clear();
    this.stateSubscriber.clear();
    this.updatePointDataSubscriber.clear();
    this.updateFilterSubscriber.clear();
    this.updateCountsSubscriber.clear();
    this.eventSubscriber.clear();
    this.notificationsDataModelCollection.dispose();
  }
}
