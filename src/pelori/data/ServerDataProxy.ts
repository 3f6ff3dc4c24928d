import type { Observable } from 'rxjs';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { PointHistorySubscription } from '#services/entities/PointHistorySubscription.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { Subscription } from '#services/entities/Subscription.ts';
import type { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
import type { HistorySubscriptionOptions } from '#services/services/PointHistorySubscriptionService.ts';
import type { PointSubscriptionOptions } from '#services/services/SubscriptionService.ts';
import type { CorvaneServicesEvent } from '#services/utils/CorvaneServicesEvent.ts';
import type { EventMessage } from '#services/utils/EventMessage.ts';
import type {
  AssetModel,
  EnumValueSet,
  HistorySampleMode,
  PointHistoryResponse,
  WritePointResponse,
} from '#services/wire/generated/PointData.js';
import type { ContentLinkGroupRecord, PagePart } from './ViewDefinition.ts';

/**
 * Hears of a request once, and of a subscription with each update. Over the services library, a request that is refused,
 * or not answered within `REQUEST_TIMEOUT`, completes too: with null, false, or an empty id or tag name in the place of
 * the reply. Over the mobile app, one that gets no answer never completes.
 */
export type Completion<Reply extends unknown[] = []> = ((...reply: Reply) => void) | null;

export type RequestRecord = object | null | undefined;

/** The JSON text as which a record is sent; "{}" when there is none. */
export function jsonOf(record: RequestRecord): string {
  return JSON.stringify(record ?? {});
}

export type WriteResult = Pick<WritePointResponse, 'status'>;

/** How long an answer may take, in ms. Then the request counts as failed and is taken back on the wire. */
export const REQUEST_TIMEOUT = 20_000;

/** What the server shows for one point and view. */
export interface ViewDefinitionRecord {
  viewContext?: ViewContext | null;
  pageParts?: PagePart[] | null;
  contentLinks?: ContentLinkGroupRecord[] | null;
}

/** An update of the rows in a table's window. */
export interface UpdateInfo {
  totalRows: number | string;
  /** The snapshot of the table that this update belongs to. */
  updateId: number;
  /** Position in the table's stream of updates; absent when the update applies at once. */
  sequenceNo?: number;
  isTableLocked?: boolean;
  rows: UpdateRow[];
}

export interface UpdateRow {
  /** Position in the whole table. */
  index: number;
  /** Whether the cells are complete or carry only what changed. */
  completeData: boolean;
  icon?: string;
  /** One for each column. */
  cells: unknown[];
}

/** A window on the frozen rows that an operator steps through. */
export interface NavigationListData {
  offset?: number | string;
  totalRows?: number | string;
  entries: NavigationListEntry[];
}

export interface NavigationListEntry {
  content: { label: string; description: string };
  isCurrent: boolean;
  command: Record<string, unknown>;
}

/** A transport that can tell says so on the page's bus. */
export interface ConnectionChangedMessage {
  connected: boolean;
  /** The proxy whose connection changed. */
  caller: ServerDataProxy;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [ServerDataProxy.EVENT_CONNECTIONCHANGED]: ConnectionChangedMessage;
  }
}

/**
 * What the application can ask of its server. A transport overrides the operations that it offers; the others do
 * nothing. JSON that can't be read reaches the completion as null.
 */
export abstract class ServerDataProxy {
  static readonly EVENT_CONNECTIONCHANGED = 'connectionChanged';

  /** Whether views and the rows of tables come as messages on the page's bus. */
  readonly publishesUpdates: boolean = false;
  events?: Observable<CorvaneServicesEvent>;
  eventMessages?: typeof EventMessage;
  constants?: GRPCWebCorvaneServicesPelori['constants'];

  /** Whether requests can be served now. */
  abstract isLoaded(): boolean;

  /** A request that fails completes without an id; one for a point that the server doesn't know, without a definition. */
  getViewDefinition(
    _context: RequestRecord,
    _viewOptions?: RequestRecord,
    _onCompleteCb?: Completion<[viewId: string | null, viewDefinition: ViewDefinitionRecord | null]>,
  ): void {}

  destroyView(_viewId: string, _onCompleteCb?: Completion): void {}

  /**
   * Completes again with each update of the cursor, and with null once its rows are no longer kept current. There is no
   * id before the server has answered.
   */
  createTableCursor(
    _tableId: string,
    _sort: RequestRecord,
    _filter: RequestRecord,
    _offset: number,
    _windowSize: number,
    _onCompleteCb?: Completion<[cursorId: string | null, updateInfo: UpdateInfo | null]>,
  ): void {}

  /** Leaves an absent sort or filter as it is. Completes with null when the request fails. */
  updateTableCursor(
    _tableId: string,
    _sort: RequestRecord,
    _filter: RequestRecord,
    _offset: number,
    _windowSize: number,
    _onCompleteCb?: Completion<[updateInfo: UpdateInfo | null]>,
  ): void {}

  destroyCursor(_cursorId: string, _onCompleteCb?: Completion): void {}

  /** @param _state one of the `TABLE_LOCK_STATE` constants */
  setTableLockedState(
    _cursorId: string,
    _updateId: number,
    _state: number,
    _onCompleteCb?: Completion<[updateInfo: UpdateInfo | null]>,
  ): void {}

  createNavigationList(
    _cursorId: string,
    _updateId: number,
    _offset: number,
    _windowSize: number,
    _onCompleteCb?: Completion<[listId: string, data: NavigationListData | null]>,
  ): void {}

  getNavigationListData(
    _listId: string,
    _offset: number,
    _windowSize: number,
    _onCompleteCb?: Completion<[data: NavigationListData | null]>,
  ): void {}

  /** Creates a list when there is no tag name; completes with the list's tag name. */
  updateEquipmentList(
    _tagName: string | null,
    _assetName: string | null,
    _description: string | null,
    _targetPoints: string[],
    _onCompleteCb?: Completion<[tagName: string]>,
  ): void {}

  deleteEquipmentList(_tagName: string, _onCompleteCb?: Completion<[isDeleted: boolean]>): void {}

  renameEquipmentList(
    _tagName: string,
    _newDescription: string,
    _onCompleteCb?: Completion<[tagName: string]>,
  ): void {}

  getAssetModel(_onCompleteCb?: Completion<[assetModel: AssetModel | null]>): void {}

  /** Completes with one set of texts for each parameter. */
  getEnumValues(
    _points: PointReference[],
    _onCompleteCb?: Completion<[enums?: EnumValueSet[] | null]>,
  ): void {}

  /**
   * @param _endDateTime seconds since 1970
   * @param _interval milliseconds
   */
  getPointHistory(
    _endDateTime: number,
    _numSamples: number,
    _interval: number,
    _sampleMode: HistorySampleMode,
    _points: PointReference[],
    _onCompleteCb?: Completion<[history: PointHistoryResponse | null]>,
  ): void {}

  /**
   * The display texts are for the operator who confirms the write.
   * @param _valueType "string", "int2", "int4", "int8", "real4", "real8" or "enumerated"
   */
  writePointData(
    _point: string,
    _param: string,
    _value: unknown,
    _valueType: string,
    _displayName?: string | null,
    _displayValue?: string | null,
    _displayUnits?: string | null,
    _onCompleteCb?: Completion<[result: WriteResult]>,
  ): void {}

  /** Completes inside the call. */
  createPointSubscription(
    _points: PointReference[],
    _options: PointSubscriptionOptions,
    _onCompleteCb?: Completion<[subscription: Subscription]>,
  ): void {}

  cancelPointSubscription(
    _subscription: Subscription,
    _onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {}

  pausePointSubscription(
    _subscription: Subscription,
    _onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {}

  resumePointSubscription(
    _subscription: Subscription,
    _onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {}

  /** Completes inside the call. */
  createPointHistorySubscription(
    _points: PointReference[],
    _options: HistorySubscriptionOptions,
    _onCompleteCb?: Completion<[subscription: PointHistorySubscription]>,
  ): void {}

  cancelPointHistorySubscription(
    _subscription: PointHistorySubscription,
    _onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {}

  subscribe(_cursorId: string, _onUpdateCb?: Completion<[updateInfo: UpdateInfo]>): void {}

  unsubscribe(_cursorId: string): void {}

  alert(_message: string, _onCompleteCb?: Completion): void {}

  confirm(_message: string, _onCompleteCb?: Completion<[isConfirmed: boolean]>): void {}

  prompt(_message: string, _onCompleteCb?: Completion<[isConfirmed: boolean, text: string]>): void {}

  /** @param _keyboardType one of the `KEYBOARD_TYPE` constants */
  setInputKeyboard(_keyboardType: number): void {}
}
