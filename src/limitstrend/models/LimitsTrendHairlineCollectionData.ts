import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { HairlineCollectionData } from '#trend/models/HairlineCollectionData.ts';
import type { TraceDateValue } from '#trend/models/TraceDateValue.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { LimitsTrendContext } from './LimitsTrendContext.ts';

/** The reference line, of which there is at most one, and the crosshair. */
export class LimitsTrendHairlineCollectionData extends HairlineCollectionData {
  override clickToAddHairline = true;
  override showTraceLabelWithCrosshair = true;
  override showTraceUnitWithCrosshair = true;
  override traceInfoVisible = true;
  override snap = true;
  declare protected _dataModel: LimitsTrendContext;

  constructor(logger: TrendLogger) {
    super(logger);
    this.crosshairVisible = !SorvikUtils.onOTP();
  }

  override initialize(dataModel: LimitsTrendContext): void {
    super.initialize(dataModel);
    const { limitsTrendTraces, timeData } = dataModel;
    limitsTrendTraces.addSignalListener(['added', 'traces', 'selection', 'visible'], () =>
      this.refreshValues(timeData.visibleDateWindow),
    );
  }

  override get maxHairlines(): number {
    return 1;
  }

  /** A new line takes the place of the old one. */
  override get canAdd(): boolean {
    return true;
  }

  override add(date: number): boolean {
    this.removeAll();
    return super.add(date);
  }

  /**
   * The values of all value plots, for the legend, and of the limits on view: the target ranges of the visible plots
   * or, if a plot is selected, all limits of that one. A missing limit has no entry.
   */
  override getValues(date: number, getValuesOnlyForTraceId: number | null = null): TraceDateValue[] {
    const traces = this._dataModel.limitsTrendTraces;
    const { firstSelected } = traces;
    const entry = (traceId: number) => ({
      traceId,
      value: traces.getValueForHairline(traceId, date),
      enumString: null,
    });
    const limitEntries = (ids: readonly (number | undefined)[]) =>
      ids
        .filter((id) => id != null)
        .map(entry)
        .filter(({ value }) => value != null && !Number.isNaN(value));

    const valuePlots = traces.valueTraces();
    if (getValuesOnlyForTraceId != null) {
      return valuePlots.filter(({ id }) => id === getValuesOnlyForTraceId).map(({ id }) => entry(id));
    }
    if (firstSelected) {
      const limits = limitEntries(traces.getLimitTracesForTrace(firstSelected.id));
      return [...valuePlots.map(({ id }) => entry(id)), ...limits];
    }
    return valuePlots.flatMap(({ id, visible }) => {
      if (!visible) return [entry(id)];
      const { lo, hi } = traces.getTargetRangeLoHiForTrace(id);
      return [entry(id), ...limitEntries([lo?.id, hi?.id])];
    });
  }
}
