import { ScaleMode } from '#trend/models/ScaleMode.ts';
import type { TraceData } from '#trend/models/TraceData.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import { forwarding } from './forwarding.ts';
import { type ScriptNumber, toNumber } from './toNumber.ts';

/** One trace, for as long as it exists. */
export class TraceScriptInterface extends forwarding<TraceData>()(
  'description',
  'units',
  'visible',
  'color',
  'lineWidth',
  'lineStyle',
  'step',
  'selected',
) {
  constructor(private readonly trace: TraceData) {
    super(trace);
  }

  get id(): number {
    return this.trace.id;
  }

  /** The trace's own scale, also while it is stacked. */
  getYAxisScale(): TrendRange {
    const { yAxisInfo: axis } = this.trace;
    return [...(axis.stackedScale ? axis.getUnstackedScale() : axis.getYAxisScale())];
  }

  setYAxisScale([min, max]: readonly [min: ScriptNumber, max: ScriptNumber]): void {
    this.trace.setScale(toNumber(min), toNumber(max));
  }

  /** The scale follows the data. */
  get continuousAutoScale(): boolean {
    return this.trace.yAxisInfo.scaleMode === ScaleMode.Auto;
  }

  set continuousAutoScale(isAuto: boolean) {
    this.trace.yAxisInfo.scaleMode = isAuto ? ScaleMode.Auto : ScaleMode.Custom;
    this.trace.showScale();
  }
}
