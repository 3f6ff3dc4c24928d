import {
  BehaviorSubject,
  concat,
  defer,
  EMPTY,
  EmptyError,
  filter,
  type Observable,
  type Subscription as RequestSubscription,
  Subject,
  TimeoutError,
  take,
  takeUntil,
  throwIfEmpty,
  timeout,
} from 'rxjs';
import { askStation } from '#core/interop/askStation.ts';
import { tellOfFailedWrite, withdrawFailedWrite } from '#pelori/notices/failedWrites.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import type { PointHistorySubscription } from '#services/entities/PointHistorySubscription.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { Subscription } from '#services/entities/Subscription.ts';
import type { HistorySubscriptionOptions } from '#services/services/PointHistorySubscriptionService.ts';
import type { PointSubscriptionOptions } from '#services/services/SubscriptionService.ts';
import {
  type AssetModel,
  type EnumValueSet,
  type HistorySampleMode,
  type PointHistoryResponse,
  PointValueType,
} from '#services/wire/generated/PointData.js';
import { CorvaneServices } from './CorvaneServices.ts';
import { CorvaneServicesSession } from './CorvaneServicesSession.ts';
import { parseExactly } from './parseExactly.ts';
import {
  type Completion,
  jsonOf,
  type NavigationListData,
  REQUEST_TIMEOUT,
  type RequestRecord,
  ServerDataProxy,
  type UpdateInfo,
  type ViewDefinitionRecord,
  type WriteResult,
} from './ServerDataProxy.ts';

const POINT_VALUE_TYPES: ReadonlyMap<string, PointValueType> = new Map([
  ['string', PointValueType.DT_CHAR],
  ['int2', PointValueType.DT_INT2],
  ['int4', PointValueType.DT_INT4],
  ['int8', PointValueType.DT_INT8],
  ['real4', PointValueType.DT_REAL],
  ['real8', PointValueType.DT_DBLE],
  ['enumerated', PointValueType.DT_ENUM],
]);

/** The server's data through the services library; its services exist once it is registered. */
export class CorvaneServicesProxy extends ServerDataProxy {
  private static instance: CorvaneServicesProxy | undefined;

  private readonly session: CorvaneServicesSession;
  private isDisposed = false;
  /** How many lists of neighbours the server has still to make from the rows of a table. */
  private readonly unmadeLists = new BehaviorSubject(0);
  /** For each target that `followInTurn` waits for: completes when its latest request is answered. */
  private readonly latestAnswers = new Map<string, Observable<never>>();

  constructor(private readonly services: CorvaneServices) {
    super();
    this.events = services.events;
    this.constants = services.constants;
    this.eventMessages = services.eventMessages;
    this.session = new CorvaneServicesSession(services);
    void this.session.initialise();
  }

  /** The first call connects to the server. */
  static proxy(): CorvaneServicesProxy {
    CorvaneServicesProxy.instance ??= new CorvaneServicesProxy(new CorvaneServices());
    return CorvaneServicesProxy.instance;
  }

  static corvaneServices(): CorvaneServices | null {
    return CorvaneServicesProxy.instance?.services ?? null;
  }

  static uninitialise(): void {
    CorvaneServicesProxy.instance?.dispose();
  }

  dispose(): void {
    this.isDisposed = true;
    this.unmadeLists.complete();
    this.services.dispose();
  }

  override isLoaded(): boolean {
    return this.services.isReady;
  }

  override getViewDefinition(
    context: RequestRecord,
    viewOptions?: RequestRecord,
    onCompleteCb?: Completion<[viewId: string | null, viewDefinition: ViewDefinitionRecord | null]>,
  ): void {
    this.follow(
      'getViewDefinition',
      this.services.viewDefinitionService?.getViewDefinition(jsonOf(context), jsonOf(viewOptions)),
      ({ id, def }) => onCompleteCb?.(id, this._parseJson(def, `getViewDefinition ID ${id}`)),
      () => onCompleteCb?.(null, null),
    );
  }

  override destroyView(viewId: string, onCompleteCb?: Completion): void {
    this.release('destroyView', this.services.viewDefinitionService?.destroyView(viewId), onCompleteCb);
  }

  override createTableCursor(
    tableId: string,
    sort: RequestRecord,
    filter: RequestRecord,
    offset: number,
    windowSize: number,
    onCompleteCb?: Completion<[cursorId: string | null, updateInfo: UpdateInfo | null]>,
  ): void {
    const updates = this.services.tableCursorService?.createTableCursor(
      tableId,
      jsonOf(sort),
      jsonOf(filter),
      offset,
      windowSize,
    );
    let knownId: string | null = null;
    /** What was heard last; null for nothing, or nothing that could be read. */
    let latest: 'update' | 'silence' | null = null;
    const follow = () =>
      updates?.subscribe({
        next: ({ cursorId, updateInfo }) => {
          knownId = cursorId;
          const update = this._parseJson<UpdateInfo>(updateInfo, `createTableCursor ID ${cursorId}`);
          // One update that can't be read counts as lost, which the next one's number tells.
          if (update || latest !== 'update') onCompleteCb?.(cursorId, update);
          latest = update && 'update';
        },
        error: (error) => {
          const isTimeout = error instanceof TimeoutError;
          if (!isTimeout || latest !== 'silence') {
            this.onError('createTableCursor')(error);
            // Old rows must not pass for live ones, and nobody shall wait for ever for the first.
            onCompleteCb?.(knownId, null);
          }
          latest = 'silence';
          // A silent table goes on with its next update.
          if (isTimeout) follow();
        },
      });
    follow();
  }

  override updateTableCursor(
    tableId: string,
    sort: RequestRecord,
    filter: RequestRecord,
    offset: number,
    windowSize: number,
    onCompleteCb?: Completion<[updateInfo: UpdateInfo | null]>,
  ): void {
    this.follow(
      'updateTableCursor',
      this.services.tableCursorService?.updateTableCursor(
        tableId,
        jsonOf(sort),
        jsonOf(filter),
        offset,
        windowSize,
      ),
      ({ cursorId, updateInfo }) =>
        onCompleteCb?.(this._parseJson(updateInfo, `updateTableCursor ID ${cursorId}`)),
      () => onCompleteCb?.(null),
    );
  }

  override destroyCursor(cursorId: string, onCompleteCb?: Completion): void {
    this.release('destroyCursor', this.services.tableCursorService?.destroyCursor(cursorId), onCompleteCb);
  }

  override setTableLockedState(
    cursorId: string,
    updateId: number,
    state: number,
    onCompleteCb?: Completion<[updateInfo: UpdateInfo | null]>,
  ): void {
    const service = this.services.tableCursorService;
    const lockOperation =
      state === Constants.TABLE_LOCK_STATE_LOCKED
        ? service?.tableLockState_locked
        : state === Constants.TABLE_LOCK_STATE_UNLOCKED
          ? service?.tableLockState_unlocked
          : null;
    this.follow(
      'setTableLockedState',
      service?.setTableLockedState(cursorId, updateId, lockOperation),
      ({ updateInfo }) => onCompleteCb?.(this._parseJson(updateInfo, `setTableLockState ID ${cursorId}`)),
      () => onCompleteCb?.(null),
    );
  }

  override createNavigationList(
    cursorId: string,
    updateId: number,
    offset: number,
    windowSize: number,
    onCompleteCb?: Completion<[listId: string, data: NavigationListData | null]>,
  ): void {
    const { unmadeLists } = this;
    unmadeLists.next(unmadeLists.value + 1);
    const complete = (listId: string, data: NavigationListData | null) => {
      unmadeLists.next(unmadeLists.value - 1);
      onCompleteCb?.(listId, data);
    };
    this.follow(
      'createNavigationList',
      this.services.tableCursorService?.createNavigationList(cursorId, updateId, offset, windowSize),
      ({ listId, updateInfo }) =>
        complete(listId, this._parseJson(updateInfo, `createNavigationList ID ${listId}`)),
      () => complete('', null),
    );
  }

  override getNavigationListData(
    listId: string,
    offset: number,
    windowSize: number,
    onCompleteCb?: Completion<[data: NavigationListData | null]>,
  ): void {
    this.follow(
      'getNavigationListData',
      this.services.tableCursorService?.getNavigationListData(listId, offset, windowSize),
      ({ updateInfo }) => onCompleteCb?.(this._parseJson(updateInfo, `getNavigationListData ID ${listId}`)),
      () => onCompleteCb?.(null),
    );
  }

  override updateEquipmentList(
    tagName: string | null,
    assetName: string | null,
    description: string | null,
    targetPoints: string[],
    onCompleteCb?: Completion<[tagName: string]>,
  ): void {
    this.follow(
      'updateEquipmentList',
      this.services.listService?.updatePointList(tagName, assetName, description, targetPoints),
      onCompleteCb,
      () => onCompleteCb?.(''),
    );
  }

  override deleteEquipmentList(tagName: string, onCompleteCb?: Completion<[isDeleted: boolean]>): void {
    this.follow(
      'deleteEquipmentList',
      this.services.listService?.deletePointList(tagName),
      onCompleteCb,
      () => onCompleteCb?.(false),
    );
  }

  override renameEquipmentList(
    tagName: string,
    newDescription: string,
    onCompleteCb?: Completion<[tagName: string]>,
  ): void {
    this.follow(
      'renameEquipmentList',
      this.services.listService?.renamePointList(tagName, newDescription),
      onCompleteCb,
      () => onCompleteCb?.(''),
    );
  }

  override getAssetModel(onCompleteCb?: Completion<[assetModel: AssetModel | null]>): void {
    this.follow('getAssetModel', this.services.pointDataService?.getAssetModel(), onCompleteCb, () =>
      onCompleteCb?.(null),
    );
  }

  override getEnumValues(
    points: PointReference[],
    onCompleteCb?: Completion<[enums?: EnumValueSet[] | null]>,
  ): void {
    this.follow('getEnumValues', this.services.pointDataService?.getEnumValues(points), onCompleteCb, () =>
      onCompleteCb?.(null),
    );
  }

  override getPointHistory(
    endDateTime: number,
    numSamples: number,
    interval: number,
    sampleMode: HistorySampleMode,
    points: PointReference[],
    onCompleteCb?: Completion<[history: PointHistoryResponse | null]>,
  ): void {
    this.follow(
      'getPointHistory',
      this.services.pointDataService?.getPointHistory(endDateTime, numSamples, interval, sampleMode, points),
      onCompleteCb,
      () => onCompleteCb?.(null),
    );
  }

  /** Always completes: the caller shows the new value already and must take it back when it wasn't written. */
  override writePointData(
    point: string,
    param: string,
    value: unknown,
    valueType: string,
    displayName?: string | null,
    displayValue?: string | null,
    _displayUnits?: string | null,
    onCompleteCb?: Completion<[result: WriteResult]>,
  ): void {
    const complete = (reply: WriteResult) => {
      if (reply.status) tellOfFailedWrite(point, param, displayName, displayValue || value, reply.status);
      onCompleteCb?.(reply);
    };
    this.followInTurn(
      'writePointData',
      `${point}.${param}`,
      () => {
        withdrawFailedWrite(point, param);
        return this.services.pointDataService?.writePointData(
          { pointName: point, parameterName: param },
          value,
          this._convertRawPointType(valueType),
          null,
        );
      },
      complete,
      () => complete({ status: Constants.ERROR_STATE_UNKNOWN_ERROR }),
    );
  }

  override createPointSubscription(
    points: PointReference[],
    options: PointSubscriptionOptions,
    onCompleteCb?: Completion<[subscription: Subscription]>,
  ): void {
    const subscription = this.services.subscriptionService?.createSubscription(points, options);
    if (subscription) onCompleteCb?.(subscription);
  }

  override cancelPointSubscription(
    subscription: Subscription,
    onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {
    this.follow(
      'cancelSubscription',
      this.services.subscriptionService?.cancelSubscription(subscription),
      onCompleteCb,
      () => onCompleteCb?.(false),
    );
  }

  override pausePointSubscription(
    subscription: Subscription,
    onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {
    this.follow(
      'pauseSubscription',
      this.services.subscriptionService?.pauseSubscription(subscription),
      onCompleteCb,
      () => onCompleteCb?.(false),
    );
  }

  override resumePointSubscription(
    subscription: Subscription,
    onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {
    this.follow(
      'resumeSubscription',
      this.services.subscriptionService?.resumeSubscription(subscription),
      onCompleteCb,
      () => onCompleteCb?.(false),
    );
  }

  override createPointHistorySubscription(
    points: PointReference[],
    options: HistorySubscriptionOptions,
    onCompleteCb?: Completion<[subscription: PointHistorySubscription]>,
  ): void {
    const subscription = this.services.pointHistorySubscriptionService?.createSubscription(points, options);
    if (subscription) onCompleteCb?.(subscription);
  }

  override cancelPointHistorySubscription(
    subscription: PointHistorySubscription,
    onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {
    this.follow(
      'cancelSubscription',
      this.services.pointHistorySubscriptionService?.cancelSubscription(subscription),
      onCompleteCb,
      () => onCompleteCb?.(false),
    );
  }

  /** Gives up what the server keeps. On the wire requests overtake each other, so those that still need it come first. */
  private release(
    requestName: string,
    request: Observable<unknown> | undefined,
    onCompleteCb: Completion | undefined,
  ): void {
    const isUnused = this.unmadeLists.pipe(
      filter((count) => count === 0),
      take(1),
    );
    isUnused.subscribe(() => this.follow(requestName, request, () => onCompleteCb?.()));
  }

  /**
   * On the wire requests overtake each other, and the plant must keep what was entered last: a request waits until the
   * one before it for the same target is answered or given up. Its own time runs meanwhile, so that nothing reaches the
   * plant long after it was entered.
   */
  private followInTurn<Reply>(
    requestName: string,
    target: string,
    send: () => Observable<Reply> | undefined,
    onReply: Completion<[reply: Reply]>,
    onFailure: () => void,
  ): void {
    const before = this.latestAnswers.get(target) ?? EMPTY;
    const answered = new Subject<never>();
    this.latestAnswers.set(target, answered);
    // A lost connection ends the request before this one first, which must not let this one out.
    const request = defer(() => (send() ?? EMPTY).pipe(takeUntil(this.session.connectionLost)));
    this.follow(requestName, concat(before, request), onReply, onFailure).add(() => {
      answered.complete();
      if (this.latestAnswers.get(target) === answered) this.latestAnswers.delete(target);
    });
  }

  /** Answers whoever asked, once: with the reply, or with what stands for a refusal, a lost connection or silence. */
  private follow<Reply>(
    requestName: string,
    replies: Observable<Reply> | null | undefined,
    onReply: Completion<[reply: Reply]> | undefined,
    onFailure?: () => void,
  ): RequestSubscription {
    return (replies ?? EMPTY)
      .pipe(take(1), timeout(REQUEST_TIMEOUT), takeUntil(this.session.connectionLost), throwIfEmpty())
      .subscribe({
        next: (reply) => onReply?.(reply),
        error: (error) => {
          // With its connection, the server has given up by itself what the page doesn't need any more.
          if (onFailure || !(error instanceof EmptyError)) this.onError(requestName)(error);
          onFailure?.();
        },
      });
  }

  private onError(requestName: string): (error: unknown) => void {
    return (error) => {
      // What a closing page breaks off is no failure.
      if (this.isDisposed) return;
      const text = `CorvaneServicesProxy::${requestName} | onError:`;
      PeloriFunctionalLogger.exception(error, text);
      askStation('RaiseError', (station) => station.raiseError(text));
    };
  }

  private _parseJson<Reply>(jsonStr: string, requestName: string): Reply | null {
    try {
      const reply = parseExactly(jsonStr) as Reply;
      log.debug`CorvaneServicesProxy::${requestName} | Returned JSON`;
      PeloriFunctionalLogger.debug(reply as object);
      return reply;
    } catch (error) {
      const reason = error instanceof Error ? error.message : error;
      log.error`CorvaneServicesProxy::${requestName} | Invalid JSON: ${reason}`;
      PeloriFunctionalLogger.error(jsonStr);
      return null;
    }
  }

  private _convertRawPointType(type: string): PointValueType | undefined {
    return POINT_VALUE_TYPES.get(type);
  }
}
