import type { DataModel } from '#trend/models/DataModel.ts';
import type { YAxisMode } from '#trend/models/YAxisMode.ts';
import type { AxisScriptInterface } from './AxisScriptInterface.ts';
import type { HairlineCollectionScriptInterface } from './HairlineCollectionScriptInterface.ts';
import type { LegendScriptInterface } from './LegendScriptInterface.ts';
import type { TraceCanvasScriptInterface } from './TraceCanvasScriptInterface.ts';
import type { TraceCollectionScriptInterface } from './TraceCollectionScriptInterface.ts';

/** What the scripts of a display see of its trend. It keeps nothing itself: a change goes to the models. */
export class ScriptInterfaceRoot {
  constructor(
    private readonly dataModel: DataModel,
    readonly traces: TraceCollectionScriptInterface,
    readonly traceCanvas: TraceCanvasScriptInterface,
    readonly yAxis: AxisScriptInterface,
    readonly xAxis: AxisScriptInterface,
    readonly legend: LegendScriptInterface,
    readonly hairlines: HairlineCollectionScriptInterface,
  ) {}

  get yAxisMode(): YAxisMode {
    return this.dataModel.axes.yAxisMode;
  }

  set yAxisMode(mode: YAxisMode) {
    this.dataModel.axes.yAxisMode = mode;
  }

  /** Whether each trace has a scale of its own. */
  get multiScale(): boolean {
    return this.dataModel.multiScale;
  }

  set multiScale(multiScale: boolean) {
    this.dataModel.multiScale = multiScale;
  }

  /** Width of the plot in pixels. */
  get canvasWidth(): number {
    return this.dataModel.traceCanvas.width;
  }

  getVisibleDataAsStrings(): string[][] {
    return this.dataModel.getVisibleDataAsStrings();
  }

  getVisibleEventDataAsStrings(): string[][] {
    return this.dataModel.getVisibleEventDataAsStrings();
  }
}
