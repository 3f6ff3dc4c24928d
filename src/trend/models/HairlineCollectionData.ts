import { CrosshairData } from './CrosshairData.ts';
import type { DataModel } from './DataModel.ts';
import { HairlineData } from './HairlineData.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { SignalBase } from './SignalBase.ts';
import type { EnumStrings } from './TraceData.ts';
import { firstDifference, type TraceDateValue } from './TraceDateValue.ts';
import type { TrendRange } from './TrendChart.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

/**
 * The hairlines by their time in milliseconds since 1970 UTC, and the crosshair.
 *
 * Raises `added`, `removing` and `removed` (date), `changed` (old date, new date), `selected` and `pinned` (date,
 * flag) and `dragFinished` (old date, new date) for one hairline, and `oneOrMoreChanged` once after a batch of
 * `changed`; for the crosshair `crosshairChanged` and `crosshairVisibilityChanged` (flag).
 */
export class HairlineCollectionData extends SignalBase implements IPersistConfiguration {
  /** The style sheet decides on an empty colour and on no width. */
  lineColor = '';
  lineWidth: number | null = null;

  clickToAddHairline = false;
  doubleClickToRemoveHairline = false;
  mouseOverToSelectHairline = false;
  showTraceLabelWithCrosshair = false;
  showTraceDescriptionWithCrosshair = false;
  showTraceUnitWithCrosshair = false;
  traceInfoVisible = false;
  /** Moves new and dragged hairlines, and the crosshair, to the nearest row of data. */
  snap = false;
  readonly showLineWithCrosshair: boolean = true;
  readonly showValueLabelsWithCrosshair: boolean = true;
  readonly showValueLabelsForSelectedHairlineOnly: boolean = false;
  readonly showTimeLabelWithCrosshair: boolean = true;

  readonly crosshair = new CrosshairData(this);
  protected readonly log = trendLog(this._logger);
  protected _dataModel!: DataModel;
  private readonly _hairlines = new Map<number, HairlineData>();
  private _crosshairVisible = true;

  constructor(protected readonly _logger: TrendLogger) {
    super();
  }

  initialize(dataModel: DataModel): void {
    this._dataModel = dataModel;
    const { timeData, traceCanvas, traces } = dataModel;
    traceCanvas.addSignalListener(['panned', 'zoomed'], (_name, range: TrendRange | null) => {
      if (range && range[0] != null && range[1] != null) this.refreshValues(range);
    });
    dataModel.addSignalListener('dataChanged', (_name, window: TrendRange | null) => {
      this.refreshValues(window);
      this.crosshair.refresh();
    });
    // Another trace may take the place of the one that has gone.
    traces.addSignalListener('removed', () => {
      this.refreshValues(timeData.visibleDateWindow);
      this.crosshair.refresh();
    });
    traces.addSignalListener(
      'enumStringsChanged',
      (_name, traceId: number, enumStrings: EnumStrings | null) => {
        this.updateHairlineStringValue(traceId, enumStrings);
        this.crosshair.updateStringValue(traceId, enumStrings);
      },
    );
  }

  get maxHairlines(): number {
    return 4;
  }

  get hairlines(): ReadonlyMap<number, HairlineData> {
    return this._hairlines;
  }

  hairline(date: number): HairlineData | null {
    return this._hairlines.get(date) ?? null;
  }

  /** The master switch of the crosshair's line and labels. */
  get crosshairVisible(): boolean {
    return this._crosshairVisible;
  }

  set crosshairVisible(visible: boolean) {
    if (visible === this._crosshairVisible) return;
    this._crosshairVisible = visible;
    this.signalChanged('crosshairVisibilityChanged', visible);
  }

  get canAdd(): boolean {
    return this.count < this.maxHairlines;
  }

  add(date: number): boolean {
    if (!this.canAdd || this._hairlines.has(date)) return false;
    this._hairlines.set(date, this.createHairlineData(date));
    this.signalChanged('added', date);
    return true;
  }

  createHairlineData(date: number): HairlineData {
    return new HairlineData(this, date);
  }

  remove(date: number): boolean {
    if (!this._hairlines.has(date)) return false;
    this.signalChanged('removing', date);
    this._hairlines.delete(date);
    this.signalChanged('removed', date);
    return true;
  }

  removeAll(): void {
    for (const date of [...this._hairlines.keys()]) this.remove(date);
  }

  /** Moves a hairline; refused where another one stands. */
  update(oldDate: number, newDate: number): boolean {
    const hairline = this._hairlines.get(oldDate);
    if (!hairline || this._hairlines.has(newDate)) return false;
    this._hairlines.delete(oldDate);
    this._hairlines.set(newDate, hairline);
    hairline.date = newDate;
    this.fireChanged(oldDate, newDate);
    this.fireOneOrMoreChanged();
    return true;
  }

  /** Moves a hairline by one row of data, counted from the row nearest to it. */
  move(date: number, inc: number): void {
    const chart = this._dataModel.trazel;
    if (!inc || !chart || !this._hairlines.has(date)) return;
    const time = chart.rowTime(chart.findClosestRowByXVal(date) + Math.sign(inc));
    if (time != null) this.update(date, time);
  }

  moveLeft(date: number): void {
    this.move(date, -1);
  }

  moveRight(date: number): void {
    this.move(date, 1);
  }

  /** Only announces: the drag itself arrives as updates. */
  dragFinished(oldDate: number, newDate: number): void {
    this.signalChanged('dragFinished', oldDate, newDate);
  }

  pin(date: number, pin: boolean): boolean {
    const hairline = this._hairlines.get(date);
    if (!hairline) return false;
    if (pin !== hairline.pinned) {
      hairline.pinned = pin;
      this.signalChanged('pinned', date, pin);
    }
    return true;
  }

  /** Selecting one hairline deselects the others. */
  select(date: number, select: boolean): void {
    for (const [time, hairline] of [...this._hairlines]) {
      const isSelected = time === date ? select : hairline.selected && !select;
      if (isSelected === hairline.selected) continue;
      hairline.selected = isSelected;
      this.signalChanged('selected', time, isSelected);
    }
  }

  get count(): number {
    return this._hairlines.size;
  }

  /** Without a date the crosshair is hidden; with a trace id it shows that trace alone. */
  updateCrosshair(date: number | null, showValueOnlyForTraceId: number | null = null): void {
    this.crosshair.update(date, showValueOnlyForTraceId);
  }

  getValues(date: number, getValuesOnlyForTraceId: number | null = null): TraceDateValue[] {
    const { traces } = this._dataModel;
    return traces
      .traces()
      .filter(({ id }) => getValuesOnlyForTraceId == null || id === getValuesOnlyForTraceId)
      .map((trace) => {
        const value = traces.getValueForHairline(trace.id, date);
        return { traceId: trace.id, value, enumString: trace.enumerated ? trace.getEnumString(value) : null };
      });
  }

  getNullValues(): TraceDateValue[] {
    return this._dataModel.traces.traces().map(({ id }) => ({ traceId: id, value: null, enumString: null }));
  }

  /** Reads the values again; a hairline outside the window has none, since the data there may be outdated. */
  refreshValues(dateWindow: TrendRange | null): void {
    let isAnyChanged = false;
    for (const [date, hairline] of [...this._hairlines]) {
      const values = contains(dateWindow, date) ? this.getValues(date) : this.getNullValues();
      const previous = hairline.values ?? [];
      const index = firstDifference(previous, values);
      if (index < 0) continue;
      const [oldId, newId] = [previous[index]?.traceId, values[index]?.traceId];
      if (previous.length === values.length && oldId !== newId) {
        this.log
          .warn`refreshValues: traceId of value ${index} changing from ${oldId} to ${newId} should not be detected here.`;
      }
      hairline.values = values;
      this.fireChanged(date, date);
      isAnyChanged = true;
    }
    if (isAnyChanged) this.fireOneOrMoreChanged();
  }

  updateHairlineStringValue(traceId: number, enumStrings: EnumStrings | null): void {
    let isAnyChanged = false;
    for (const [date, hairline] of [...this._hairlines]) {
      if (!hairline.updateStringValue(traceId, enumStrings)) continue;
      this.fireChanged(date, date);
      isAnyChanged = true;
    }
    if (isAnyChanged) this.fireOneOrMoreChanged();
  }

  fireChanged(oldDate: number, newDate: number): void {
    this.signalChanged('changed', oldDate, newDate);
  }

  fireOneOrMoreChanged(): void {
    this.signalChanged('oneOrMoreChanged');
  }

  fireCrosshairChanged(): void {
    this.signalChanged('crosshairChanged');
  }

  loadConfiguration(): void {}

  saveConfiguration(): object {
    return { crosshairVisible: this._crosshairVisible };
  }

  get persistName(): string {
    return 'HairlineCollection';
  }
}

function contains(window: TrendRange | null, date: number): boolean {
  if (!window) return false;
  const [start, end] = window;
  return start != null && end != null && start <= date && date <= end;
}
