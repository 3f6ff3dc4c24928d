/*
 * Supplies limits trend models without a plant, a logger that keeps its lines for checking, and
 * plot records to feed the models with. `createLimitsTrend` builds the models, joins them to a
 * chart double, starts them and clears the log, so a test sees only the problems it causes itself.
 */
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
import { TraceFlagEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { LimitsTrendDataModelFactory } from '#limitstrend/models/LimitsTrendDataModelFactory.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { PlotDataRecord } from '#limitstrend/models/PlotDataRecord.ts';
import { LoggerDouble } from './LoggerDouble.ts';
import { plainFormatter, TrendChartDouble } from './TrendChartDouble.ts';

export class LimitsTrendLoggerDouble extends LoggerDouble implements LimitsTrendLogger {
  /**
   * Borrowed from the real logger's prototype without creating one; called on this object, they
   * run with the double as `this`.
   */
  readonly enumToString = SorvikTsLogger.prototype.enumToString;
  readonly flagsToString = SorvikTsLogger.prototype.flagsToString;

  /** The warnings and errors since the last call. */
  takeProblems(): string[] {
    // Takes all lines out of the log and only then filters, so the info lines are gone as well.
    return this.lines.splice(0).filter((line) => !line.startsWith('info'));
  }

  /**
   * Lets everything through, so no message is lost to a filter before a test can look at it.
   */
  passesFilter(): boolean {
    return true;
  }

  /**
   * Constant, so timings can't make the log differ between runs.
   */
  measureStart(): number {
    return 0;
  }

  measureEnd(): void {}
}

/** A limits trend's models on a started chart; changes count as the operator's. */
export function createLimitsTrend(): {
  model: LimitsTrendDataModel;
  chart: TrendChartDouble;
  logger: LimitsTrendLoggerDouble;
} {
  const logger = new LimitsTrendLoggerDouble();
  const factory = new LimitsTrendDataModelFactory(logger, SorvikTsLocalisation.instance, null);
  const model = factory.createDataModels();
  const chart = new TrendChartDouble();
  factory.initializeDataModels(model, chart, plainFormatter);
  model.start();
  model.resumeUpdatesToTrendDataObject();
  // The start finds no station settings.
  logger.takeProblems();
  return { model, chart, logger };
}

/** An enabled value plot with a range of 0 to 100, unless told otherwise. */
export function plotRecord(traceId: number, changes: Partial<PlotDataRecord> = {}): PlotDataRecord {
  // The changes come last and replace single fields: `plotRecord(7, { description: 'Level' })` is
  // still named FIC7 and enabled.
  return {
    traceId,
    traceTypeProt: 0,
    traceRef: null,
    traceName: `FIC${traceId}`,
    paramName: 'PV',
    description: 'Flow',
    paramUnits: 'm3/h',
    displayYRangeLow: 0,
    displayYRangeHigh: 100,
    pointYRangeLow: 0,
    pointYRangeHigh: 100,
    alarmLimitLow: null,
    alarmLimitHigh: null,
    traceFlags: TraceFlagEnum.Valid | TraceFlagEnum.Enabled,
    color: 'rgb(1, 2, 3)',
    enumSet: null,
    ...changes,
  };
}
