/*
 * Runs the inherited search for a series' lowest and highest value and, before returning the
 * result unchanged, stores both ends on the axis data of the trace with that string id.
 */
import type { OpenRange } from '#chart/ChartOptions.ts';
import { DataHandler } from '#chart/DataHandler.ts';
import type { Samples } from '#chart/DataTable.ts';
import type { DataModel } from '#trend/models/DataModel.ts';

/** Tells the trend's traces how far their data in view reaches. */
export class TrazelsCustomDataHandler extends DataHandler {
  constructor(protected readonly _dataModel: DataModel) {
    super();
  }

  override getExtremeYValues(
    samples: Samples,
    dateWindow: OpenRange | null,
    step: boolean,
    series: string,
  ): OpenRange {
    const extremes = super.getExtremeYValues(samples, dateWindow, step, series);
    const [low = null, high = null] = extremes;
    // An end that is undefined arrives here as null; a series without a trace is skipped.
    this._dataModel.traces.traceByStringId(series)?.yAxisInfo.setVisibleDataRange(low, high);
    return extremes;
  }
}
