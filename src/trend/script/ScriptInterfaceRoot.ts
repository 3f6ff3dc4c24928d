import type { DataModel } from '#trend/models/DataModel.ts';
import type { YAxisMode } from '#trend/models/YAxisMode.ts';

export class ScriptInterfaceRoot {
  readonly traces = null;
  readonly traceCanvas = null;
  readonly yAxis = null;
  readonly xAxis = null;
  readonly legend = null;
  readonly hairlines = null;

  constructor(private readonly dataModel: DataModel) {}

  get multiScale(): boolean {
    return this.dataModel.multiScale;
  }

  set multiScale(multiScale: boolean) {
    this.dataModel.multiScale = multiScale;
  }

  get yAxisMode(): YAxisMode {
    return this.dataModel.axes.yAxisMode;
  }

  set yAxisMode(mode: YAxisMode) {
    this.dataModel.axes.yAxisMode = mode;
  }

  getVisibleDataAsStrings(): string[][] {
    return this.dataModel.getVisibleDataAsStrings();
  }

  getVisibleEventDataAsStrings(): string[][] {
    return this.dataModel.getVisibleEventDataAsStrings();
  }
}
