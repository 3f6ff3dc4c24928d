import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { AxisRangeEditingPositionEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendTimeData } from '#limitstrend/models/LimitsTrendTimeData.ts';
import type { LimitsTrendTrazelsAxesPlugin } from '#limitstrend/plugins/LimitsTrendTrazelsAxesPlugin.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import { AxesViewModel } from '#trend/viewmodels/AxesViewModel.ts';
import type { FormatHelper } from '#trend/viewmodels/FormatHelper.ts';
import { refuseScaleEnd } from './refuseScaleEnd.ts';

const { Left, Right, Centre, LeftRight } = AxisRangeEditingPositionEnum;

/** The value range that the operator can edit on the axis. */
export interface EditableRange {
  /** The string id of the trace that has it; null for the scale that all share. */
  name: string | null;
  range: TrendRange;
}

/** Tells what the range editors on the axes show, and applies what the operator enters there. */
export class LimitsTrendAxesViewModel extends AxesViewModel {
  declare protected readonly _dataModel: LimitsTrendDataModel;
  declare protected _plugin: LimitsTrendTrazelsAxesPlugin | null;

  override initialize(
    plugin: LimitsTrendTrazelsAxesPlugin,
    parentDiv: HTMLElement,
    formatHelper: FormatHelper,
  ): void {
    super.initialize(plugin, parentDiv, formatHelper);
    const { limitsTrendTraces, limitsTrendTimeData, traceCanvas } = this._dataModel;
    traceCanvas.addSignalListener(['zoomed', 'panned'], () => {
      if (this.isZoomedAlongY()) plugin.cancelRangeChanges();
    });
    limitsTrendTraces.addSignalListener(['units', 'selection', 'visible', 'sortedTraces', 'traces'], () =>
      plugin.updateUnitsElement(),
    );
    limitsTrendTimeData.addSignalListener('timeEditPosition', () => plugin.updateTimeEditLocation());
  }

  override get plugin(): LimitsTrendTrazelsAxesPlugin | null {
    return this._plugin;
  }

  get localisation(): SorvikTsLocalisation {
    return this._localisation;
  }

  get limitsTrendDataModel(): LimitsTrendDataModel {
    return this._dataModel;
  }

  // The value axis

  getUnitsMenuLabel(): string {
    if (this._dataModel.unitsInPercentage) return '%';
    return this.traces.firstSelected?.units || 'EU';
  }

  /** While every trace has a scale of its own, the axis shows the selected one's or none. */
  override get yAxisTraceIds(): number[] | null {
    const selected = this._dataModel.multiScale ? this.traces.firstSelected : null;
    return selected && [selected.id];
  }

  override get yAxisIdxs(): number[] | null {
    if (!this._dataModel.multiScale) return [0];
    return this.yAxisTraceIds?.map((id) => this.traces.getYAxesIdx(id) ?? 0) ?? null;
  }

  getTraceNameAndRange(): EditableRange | null {
    const { multiScale, unitsInPercentage } = this._dataModel;
    if (!multiScale) return { name: null, range: this.traces.singleYAxisInfo.getCurrentVisibleRange() };
    const trace = this.yAxisTraces?.[0];
    if (!trace) return null;
    const { yAxisInfo, stringId } = trace;
    const range = unitsInPercentage
      ? yAxisInfo.getCurrentVisibleRangeInPerc()
      : yAxisInfo.getCurrentVisibleRange();
    return { name: stringId, range };
  }

  /** Why a text can't become the low or the high end of the value range; null if it can. */
  refuseRangeEnd(text: string, isLow: boolean): string | null {
    const range = this.getTraceNameAndRange()?.range ?? [null, null];
    return refuseScaleEnd(text, isLow, range, this._localisation);
  }

  formatRange({ name, range }: EditableRange): [low: string, high: string] {
    const trace = name === null ? null : this.traces.traceByStringId(name);
    return this.formatHelper.yAxisRangeFormatter(range, trace?.id);
  }

  isZoomedAlongY(): boolean {
    return this.trazel.isZoomed('y');
  }

  // The time axis

  /** The locale's format with "d", "y" and "h" for day, year and hour, and "tt" for the day period. */
  getMelvoDateTimeFormat(): string {
    return this._localisation
      .getLocaleDateTimeFormat()
      .replaceAll('D', 'd')
      .replaceAll('Y', 'y')
      .replaceAll('H', 'h')
      .replaceAll('A', 'tt');
  }

  getLocalisedDateTimeStringFromDate(date: number): string {
    return this._localisation.getLocalisedDateTimeStringFromDate(date);
  }

  get showLeftTimeEdit(): boolean {
    return this.isTimeEditedAt(Left, LeftRight);
  }

  get showCenterTimeEdit(): boolean {
    return this.isTimeEditedAt(Centre);
  }

  get showRightTimeEdit(): boolean {
    return this.isTimeEditedAt(Right, LeftRight);
  }

  /** With both editors, each moves its own end; past the other end it moves the whole window. */
  setLeftTime(date: number | null): void {
    const { rightDate, period } = this.timeData;
    if (date === null || rightDate == null || period == null || !this.showLeftTimeEdit) return;
    if (this.isTimeEditedAt(LeftRight) && date < rightDate) this.timeData.period = rightDate - date;
    else this.timeData.rightDate = date + period;
  }

  setCenterTime(date: number | null): void {
    const { period } = this.timeData;
    if (date === null || period == null || !this.showCenterTimeEdit) return;
    this.timeData.rightDate = date + Math.floor(period / 2);
  }

  setRightTime(date: number | null): void {
    const { leftDate } = this.timeData;
    if (date === null || !this.showRightTimeEdit) return;
    if (this.isTimeEditedAt(LeftRight) && leftDate != null && date > leftDate) {
      this.timeData.setDateWindow(null, date, date - leftDate);
    } else {
      this.timeData.rightDate = date;
    }
  }

  private isTimeEditedAt(...positions: AxisRangeEditingPositionEnum[]): boolean {
    return positions.includes(this.timeData.timeEditPosition);
  }

  private get timeData(): LimitsTrendTimeData {
    return this._dataModel.limitsTrendTimeData;
  }
}
