// biome-ignore lint/style/noRestrictedImports: every call here tells the trend's own log why it failed
import { StationServices } from '#core/interop/StationServices.ts';
import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { SignalBase } from '#trend/models/SignalBase.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import {
  SECOND_IN_MILLISEC,
  SessionAverageSamples,
  SessionCurrentPlotSelected,
  SessionCurrentTrace,
  SessionDictionaryTrace,
  SessionDictionaryTrend,
  SessionFirstSampleDate,
  SessionInterval,
  SessionNumSamples,
  SessionPeriodId,
  SessionRealTime,
  TraceFlagEnum,
  TraceTypeEnum,
  TraceTypeProtocolEnum,
  TrendFlagEnum,
} from './LimitsTrendConstants.ts';
import type { PlotDataRecord } from './PlotDataRecord.ts';
import {
  convertToDictionaryValue,
  getSessionValues,
  isSameSession,
  type SessionValues,
} from './sessionValues.ts';
import type { TrendDataRecord } from './TrendDataRecord.ts';

/** What must be in force before the stored time settings count as restored. */
const TIME_KEYS = [
  SessionPeriodId,
  SessionInterval,
  SessionNumSamples,
  SessionRealTime,
  SessionAverageSamples,
];
const SELECTION_KEYS = [SessionCurrentPlotSelected, SessionCurrentTrace];

/** How often a setting is asked for: a trend data object may not take it, and would be asked without end. */
const MAX_SAME_REQUESTS = 5;

interface PlotState {
  visible: boolean;
  color: string;
  /** Whether the plot shows a point of its own, not the one for which the display was called up. */
  resolved: boolean;
}

/**
 * Keeps what the operator set on a limits trend, its time window, its selection and its plots' colours and visibility,
 * for the next limits trend of the station session.
 *
 * The entries follow what the trend data object reports. At first they are restored: one request goes out at a time,
 * and the next record shows whether it was taken. Raises `sessionSampleInterval` (interval, date, trend flags),
 * `sessionCustomPeriod` (date, number of samples), `sessionPeriod` (period id, date, trend flags), `sessionRightDate`
 * (date), `sessionRequestRuntime` (date, number of samples), `sessionSelectTrace` (trace id),
 * `sessionClearTraceSelection`, `sessionEnablePlot` (trace id, flag) and `sessionChangeColor` (trace id, colour). Dates
 * are in milliseconds, on a whole second; null is none.
 */
export class LimitsTrendSessionConfigData extends SignalBase {
  private _appliedCurrentPlot = false;
  private _completedSessionTimeUpdate = false;
  private _hasSessionTimeProperties = false;
  private _requestedSessionRuntime = false;
  private _sessionTraceValues: SessionValues | null = null;
  private _sessionTrendValues: SessionValues | null = null;
  private _requestedTraceId = -1;
  /** What the trend data object last told of each plot. */
  private readonly plots = new Map<number, PlotState>();
  private readonly requestCounts = new Map<string, number>();
  private readonly log = trendLog(this._logger);

  constructor(private readonly _logger: TrendLogger) {
    super();
  }

  /** To be called before the models take the record. */
  updateTrendValues(data: TrendDataRecord, varFirstSampleDate: number): void {
    const stored = this._sessionTrendValues;
    if (!stored) return;
    const current = trendValues(data, varFirstSampleDate);
    if (!this._completedSessionTimeUpdate) {
      this._completedSessionTimeUpdate = isSameSession(stored, current, TIME_KEYS);
      if (this._completedSessionTimeUpdate) this.debug('updateTrendValues - completed session time update');
      return;
    }
    if (!this._appliedCurrentPlot && !this._sessionTraceValues) {
      // The stored selection stays: there was no plot yet that could be selected again.
      for (const key of SELECTION_KEYS) current.set(key, stored.get(key) ?? false);
    }
    if (isSameSession(stored, current, current.keys())) return;
    this.debug('updateTrendValues - updating session values');
    this._sessionTrendValues = current;
    this.attempt('updateTrendValues', 'update', SessionDictionaryTrend, () =>
      rewriteEntry(SessionDictionaryTrend, current),
    );
  }

  /** To be called after the models have taken the record, with the trend flags that they now have. */
  applyTrendValues(trendFlags: number, data: TrendDataRecord, varFirstSampleDate: number): void {
    if (!this._sessionTrendValues && !this.hasDictionaryValue(SessionDictionaryTrend)) {
      this.debug('applyTrendValues - creating session values');
      const created = trendValues(data, varFirstSampleDate);
      this._sessionTrendValues = created;
      this.attempt('applyTrendValues', 'write', SessionDictionaryTrend, () => {
        addEntry(SessionDictionaryTrend, created);
        this._completedSessionTimeUpdate = true;
        this._appliedCurrentPlot = true;
      });
    } else if (this._completedSessionTimeUpdate) {
      this.finishTimeRestoration(data);
    } else {
      this.restoreTime(trendFlags, data, varFirstSampleDate);
    }
  }

  /** To be called before the models take the record. */
  updateTraceValues(data: PlotDataRecord): void {
    let currentPoint: string | null;
    try {
      currentPoint = StationServices.getDisplayDataRepository().GetValue('CurrentPoint') || null;
    } catch {
      this.log
        .error`LimitsTrendSessionConfigData::updateTraceValues .. failed to read current point from display data repository`;
      return;
    }
    const { traceId, traceFlags, color } = data;
    const isValue = (data.traceTypeProt & TraceTypeProtocolEnum.TraceTypeMask) === TraceTypeEnum.Value;
    const visible = isValue && (traceFlags & TraceFlagEnum.Enabled) !== 0;
    const resolved = data.traceName !== currentPoint;
    const previous = this.plots.get(traceId);
    this.plots.set(traceId, { visible, color, resolved });

    const stored = this._sessionTraceValues;
    if (!stored || !resolved || stored.get(this.getTraceResolvedKey(traceId)) !== true) return;
    // Only what has changed is stored: the rest may be what the trend began with, and is still to be restored.
    const changes = new Map<string, string | boolean>();
    if (visible !== previous?.visible) changes.set(this.getTraceVisibleKey(traceId), visible);
    if (color !== previous?.color) changes.set(this.getTraceColorKey(traceId), color);
    if (isSameSession(stored, changes, changes.keys())) return;
    this.debug('updateTraceValues - updating session values');
    for (const [key, value] of changes) stored.set(key, value);
    this.attempt('updateTraceValues', 'write', SessionDictionaryTrace, () =>
      rewriteEntry(SessionDictionaryTrace, stored),
    );
  }

  /**
   * To be called after the models have taken the record; the selection matters for the last plot of a series. Goes on
   * at the end of a series and with the answer to the last request.
   */
  applyTraceValues(data: PlotDataRecord, currentPlotSelected: boolean, currentTrace: number): void {
    const isLast = (data.traceFlags & TraceFlagEnum.LastTrace) !== 0;
    if (!isLast && data.traceId !== this._requestedTraceId) return;
    this._sessionTraceValues ??= this.loadTraceValues();
    if (!this._sessionTraceValues || this.restoreNextPlot(this._sessionTraceValues)) return;
    // Time settings still on their way bring the selection when they are through.
    if (!this._hasSessionTimeProperties || this._requestedSessionRuntime) {
      this.restoreSelection(currentPlotSelected, currentTrace);
    }
  }

  hasDictionaryValue(name: string): boolean {
    try {
      const dictionary = StationServices.getDictionary();
      return Array.from({ length: dictionary.Count }, (_, index) => index + 1).some(
        (position) => dictionary.Item(position).Name === name,
      );
    } catch {
      return false;
    }
  }

  getTraceVisibleKey(traceId: number): string {
    return `${traceId}Visible`;
  }

  getTraceColorKey(traceId: number): string {
    return `${traceId}Color`;
  }

  getTraceResolvedKey(traceId: number): string {
    return `${traceId}Resolved`;
  }

  private restoreTime(trendFlags: number, data: TrendDataRecord, varFirstSampleDate: number): void {
    this.debug('applyTrendValues - applying session properties');
    const stored = this.attempt('applyTrendValues', 'read', SessionDictionaryTrend, () =>
      readEntry(SessionDictionaryTrend),
    );
    if (!stored) return;
    this._sessionTrendValues = stored;
    const current = trendValues(data, varFirstSampleDate);
    this.debug(`applyTrendValues - stored ${convertToDictionaryValue(stored)}`);
    this.debug(`applyTrendValues - present ${convertToDictionaryValue(current)}`);
    const request = nextTimeRequest(stored, current, trendFlags);
    if (request && this.takeAttempt(request.join())) {
      this._hasSessionTimeProperties = true;
      const [signal, ...args] = request;
      this.signalChanged(signal, ...args);
      return;
    }
    this._completedSessionTimeUpdate = true;
    this.finishTimeRestoration(data);
  }

  /** Asks for the samples of the restored window, and selects the plot that was selected. */
  private finishTimeRestoration(data: TrendDataRecord): void {
    const stored = this._sessionTrendValues;
    if (!stored || !this._hasSessionTimeProperties || this._requestedSessionRuntime) return;
    this.debug('applyTrendValues - finishing the restoration');
    const isPaused = stored.get(SessionRealTime) === false;
    const date = isPaused ? storedDate(stored) : data.firstSampleDate;
    this._requestedSessionRuntime = true;
    if (isPaused) this.signalChanged('sessionRightDate', date);
    if (this._sessionTraceValues) {
      const isSelected = (data.trendFlags & TrendFlagEnum.CurrentPlotSelected) !== 0;
      this.restoreSelection(isSelected, data.currentTrace);
    }
    this.signalChanged('sessionRequestRuntime', date, data.numSamples);
  }

  private restoreSelection(isSelected: boolean, traceId: number): void {
    const stored = this._sessionTrendValues;
    if (!stored || this._appliedCurrentPlot) return;
    this._appliedCurrentPlot = true;
    const wasSelected = stored.get(SessionCurrentPlotSelected) === true;
    const storedId = Number(stored.get(SessionCurrentTrace));
    if (isSelected === wasSelected && (!isSelected || traceId === storedId)) return;
    this.debug('applyTraceValues - restoring the selection');
    if (wasSelected) this.signalChanged('sessionSelectTrace', storedId);
    else this.signalChanged('sessionClearTraceSelection');
  }

  /** The stored values with the plots that they lack, or new ones; null when they can't be read. */
  private loadTraceValues(): SessionValues | null {
    const isStored = this.hasDictionaryValue(SessionDictionaryTrace);
    this.debug(`applyTraceValues - ${isStored ? 'reading' : 'creating'} session values`);
    const values = isStored
      ? this.attempt('applyTraceValues', 'read', SessionDictionaryTrace, () =>
          readEntry(SessionDictionaryTrace),
        )
      : new Map();
    if (!values) return null;
    const missing = this.sortedPlots().filter(
      ([id, { resolved }]) => !isStored || (resolved && values.get(this.getTraceResolvedKey(id)) !== true),
    );
    for (const [id, { visible, color, resolved }] of missing) {
      values.set(this.getTraceVisibleKey(id), visible);
      values.set(this.getTraceColorKey(id), color);
      values.set(this.getTraceResolvedKey(id), resolved);
    }
    if (!isStored || missing.length > 0) {
      this.attempt('applyTraceValues', 'write', SessionDictionaryTrace, () =>
        (isStored ? rewriteEntry : addEntry)(SessionDictionaryTrace, values),
      );
    }
    return values;
  }

  /** Returns whether a request went out. */
  private restoreNextPlot(stored: SessionValues): boolean {
    for (const [id, { visible, color, resolved }] of this.sortedPlots()) {
      const storedVisible = stored.get(this.getTraceVisibleKey(id));
      if (!resolved || storedVisible == null) continue;
      const storedColor = stored.get(this.getTraceColorKey(id));
      if (storedVisible !== visible && this.takeAttempt(this.getTraceVisibleKey(id))) {
        this.requestPlot('sessionEnablePlot', id, storedVisible);
        return true;
      }
      if (storedColor !== color && this.takeAttempt(this.getTraceColorKey(id))) {
        this.requestPlot('sessionChangeColor', id, storedColor);
        return true;
      }
    }
    return false;
  }

  private requestPlot(signal: string, traceId: number, value: unknown): void {
    this.debug(`applyTraceValues - ${signal} ${traceId}`);
    this._requestedTraceId = traceId;
    this.signalChanged(signal, traceId, value);
  }

  /** Uses up one of the attempts at a request; false when none was left. */
  private takeAttempt(request: string): boolean {
    const count = this.requestCounts.get(request) ?? 0;
    this.requestCounts.set(request, count + 1);
    return count < MAX_SAME_REQUESTS;
  }

  private sortedPlots(): [id: number, plot: PlotState][] {
    return [...this.plots].sort(([a], [b]) => a - b);
  }

  /** The station's dictionary may fail at any time; the trend then goes on without it. */
  private attempt<Result>(
    operation: string,
    access: 'read' | 'write' | 'update',
    name: string,
    action: () => Result,
  ): Result | null {
    try {
      return action();
    } catch {
      this.log
        .error`LimitsTrendSessionConfigData::${operation} .. failed to ${access} dictionary value for ${name}`;
      return null;
    }
  }

  private debug(text: string): void {
    this.log.debug`LimitsTrendSessionConfigData::${text}`;
  }
}

function trendValues(data: TrendDataRecord, varFirstSampleDate: number): SessionValues {
  const has = (flag: number) => (data.trendFlags & flag) !== 0;
  return new Map<string, number | boolean>([
    [SessionPeriodId, data.periodId],
    [SessionInterval, data.interval],
    [SessionNumSamples, data.numSamples],
    [SessionCurrentPlotSelected, has(TrendFlagEnum.CurrentPlotSelected)],
    [SessionCurrentTrace, data.currentTrace],
    [SessionRealTime, has(TrendFlagEnum.Realtime)],
    [SessionAverageSamples, has(TrendFlagEnum.Average)],
    [SessionFirstSampleDate, varFirstSampleDate],
  ]);
}

/** The signal that brings the stored time settings one step nearer; null when they are as good as in force. */
function nextTimeRequest(
  stored: SessionValues,
  current: SessionValues,
  trendFlags: number,
): [signal: string, ...args: unknown[]] | null {
  const differs = (...keys: string[]) => !isSameSession(stored, current, keys);
  const isLive = stored.get(SessionRealTime) === true;
  const isAveraged = stored.get(SessionAverageSamples) === true;
  const date = isLive ? null : storedDate(stored);
  const periodId = Number(stored.get(SessionPeriodId));
  const flags = withFlag(trendFlags, TrendFlagEnum.Average, isAveraged);

  if (differs(SessionInterval, SessionAverageSamples)) {
    return ['sessionSampleInterval', Number(stored.get(SessionInterval)), date, flags];
  }
  if (periodId === 0) {
    return differs(SessionNumSamples, SessionRealTime)
      ? ['sessionCustomPeriod', date, Number(stored.get(SessionNumSamples))]
      : null;
  }
  return differs(SessionPeriodId, SessionRealTime)
    ? ['sessionPeriod', periodId, date, withFlag(flags, TrendFlagEnum.Realtime, isLive)]
    : null;
}

function withFlag(flags: number, flag: number, isSet: boolean): number {
  return isSet ? flags | flag : flags & ~flag;
}

function storedDate(stored: SessionValues): number {
  const time = DateTimeUtils.variantTimeToJsTime(Number(stored.get(SessionFirstSampleDate)));
  return Math.floor(time / SECOND_IN_MILLISEC) * SECOND_IN_MILLISEC;
}

function readEntry(name: string): SessionValues {
  return getSessionValues(StationServices.getDictionary().Item(name).Value);
}

function addEntry(name: string, values: SessionValues): void {
  StationServices.getDictionary().Add(name, convertToDictionaryValue(values));
}

function rewriteEntry(name: string, values: SessionValues): void {
  try {
    StationServices.getDictionary().Remove(name);
  } catch {
    // An earlier attempt may have removed it already.
  }
  addEntry(name, values);
}
