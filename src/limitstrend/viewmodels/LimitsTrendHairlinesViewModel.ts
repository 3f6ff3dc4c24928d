import { LimitTypeEnum, TraceTypeEnum, ViewLimitsEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import { HairlinesViewModel } from '#trend/viewmodels/HairlinesViewModel.ts';

/**
 * Chooses the values at the reference line and the crosshair: those of all plots with their target ranges or, while a plot
 * is selected, that one's with the limits on view.
 */
export class LimitsTrendHairlinesViewModel extends HairlinesViewModel {
  declare protected readonly _dataModel: LimitsTrendDataModel;

  override showValueForTrace({ limitType, selected, traceType, visible }: LimitsTrendTraceData): boolean {
    const { anyTraceSelected, visibleLimits } = this._dataModel.limitsTrendTraces;
    if (traceType === TraceTypeEnum.Value) return anyTraceSelected ? selected : visible;
    if (!anyTraceSelected || limitType !== LimitTypeEnum.Advanced) return true;
    return visibleLimits === ViewLimitsEnum.Advanced;
  }

  /** Without a selected plot, the limits of several are on view, and each has its plot's colour. */
  override getTraceColor(trace: LimitsTrendTraceData): string {
    const { limitsTrendTraces: traces } = this._dataModel;
    const isLimit = trace.traceType !== TraceTypeEnum.Value;
    const plot = isLimit && !traces.anyTraceSelected ? traces.trace(trace.reference) : null;
    return (plot ?? trace).color;
  }

  override getValueLabel(value: number | null, trace: LimitsTrendTraceData): string {
    const { showTraceLabelWithCrosshair, showTraceDescriptionWithCrosshair, showTraceUnitWithCrosshair } =
      this._dataModel.hairlines;
    const limit =
      trace.traceType === TraceTypeEnum.Value ? null : `${trace.limitName} ${trace.limitTypeName}`;
    return this._formatHelper.yHairlineLabelFormatter(
      value,
      showTraceLabelWithCrosshair ? (limit ?? trace.label) : null,
      showTraceDescriptionWithCrosshair ? (limit ?? trace.description) : null,
      showTraceUnitWithCrosshair ? trace.units : null,
      trace.id,
    );
  }
}
