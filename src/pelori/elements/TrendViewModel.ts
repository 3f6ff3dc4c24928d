import ko from 'knockout';
import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { type DirectDataSubscription, GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import { log } from '#pelori/page/log.ts';
import { MultiPointParamViewModel } from './MultiPointParamViewModel.ts';
import { type CellData, PointParamViewModel } from './PointParamViewModel.ts';
import type { PointValue } from './PropertyGroup.ts';

/** One place in the plots' histories: a value for each plot that has a parameter, and "datetime". */
export type Sample = Readonly<Record<string, PointParamViewModel>>;

interface SubscribedPlot {
  name: string;
  point: string;
  param: string;
  dataType: number;
}

/** One wrong number must not fill the page's memory. */
const MAX_SAMPLES = 10_000;
/** Many live values make one picture. */
const TOGETHER = { rateLimit: { timeout: 1, method: 'notifyWhenChangesStop' } } as const;

/** Values beside small trends of their histories, which the station's own data connection brings. */
export class TrendViewModel extends MultiPointParamViewModel {
  readonly samples: ko.PureComputed<readonly Sample[]>;
  /** Ends of the value axis; null to fit it to the values. */
  readonly rangeMin: ko.PureComputed<number | null>;
  readonly rangeMax: ko.PureComputed<number | null>;

  private readonly plots: readonly PointParamViewModel[];
  private readonly _samples = ko.observableArray<Sample>();
  private sampleSubscriptions: DirectDataSubscription[] = [];
  /** The histories to which the samples belong, as a text that is compared with the next one. */
  private subscribedHistories: string | null = null;

  constructor(
    readonly plotNames: readonly string[],
    otherComponentNames: readonly string[] = [],
  ) {
    super([...plotNames, ...otherComponentNames]);
    this.plots = plotNames.map((name) => this.subParameters.get(name) as PointParamViewModel);
    this.samples = ko.pureComputed(() => this._samples()).extend(TOGETHER);
    this.rangeMin = ko
      .pureComputed(() => this.rangeEnd('visibleRangeLow', 'rangeLow', Math.min))
      .extend(TOGETHER);
    this.rangeMax = ko
      .pureComputed(() => this.rangeEnd('visibleRangeHigh', 'rangeHigh', Math.max))
      .extend(TOGETHER);
  }

  override onDataUpdate(
    cells: Readonly<Record<string, CellData>> | null | undefined,
    parentContext?: NavigationContext | null,
    isDataComplete?: boolean,
  ): void {
    super.onDataUpdate(cells, parentContext, isDataComplete);
    const histories = JSON.stringify(
      this.plots.map(({ source, format }) => [
        source.dataRefPoint.peek(),
        source.dataRefParam.peek(),
        format.parameterOffset.peek(),
        format.parameterOffsetCount.peek(),
      ]),
    );
    if (histories === this.subscribedHistories) return;
    this.resetPlots();
    this.subscribedHistories = histories;
    this._subscribeToAllPlots();
  }

  override reset(): void {
    super.reset();
    this.resetPlots();
  }

  override hide(): void {
    super.hide();
    this.resetPlots();
  }

  override dispose(): void {
    super.dispose();
    this.resetPlots();
  }

  resetPlots(): void {
    GenericDataProvider.unsubscribe(this.sampleSubscriptions);
    this.sampleSubscriptions = [];
    this._samples.removeAll();
    this.subscribedHistories = null;
  }

  private _subscribeToAllPlots(): void {
    const { numeric, time, date } = GenericDataProvider.dataTypes;
    const configured = this.plotNames.filter((_, index) => this.plots[index]?.isConfigured());
    const first = this.plots[0];
    if (!first || configured.length === 0) {
      log.info`TrendViewModel::_subscribeToAllPlots | Not subscribing, no valid plot configurations were found`;
      return;
    }
    const toPlot = (name: string, { source }: PointParamViewModel, dataType: number): SubscribedPlot => ({
      name,
      point: source.dataRefPoint.peek(),
      param: source.dataRefParam.peek(),
      dataType,
    });
    const plots = [
      ...configured.map((name) => toPlot(name, this.subParameters.get(name) as PointParamViewModel, numeric)),
      toPlot('time', first, time),
      toPlot('date', first, date),
    ];
    const start = first.format.parameterOffset.peek() ?? 0;
    const count = Math.min(Math.max(first.format.parameterOffsetCount.peek() ?? 0, 0), MAX_SAMPLES);
    const samples = Array.from({ length: count }, () => createSample(plots.map(({ name }) => name)));
    this._samples(samples);
    this.sampleSubscriptions = plots.flatMap(({ name, point, param, dataType }) => {
      log.debug`TrendViewModel | Creating param offset subscription for ${point}.${param} | offset ${start} | sample count ${count}`;
      return samples.map((sample, index) =>
        GenericDataProvider.createParameterOffsetSubscription(
          point,
          param,
          start + index,
          dataType,
          (update: object) => sample[name]?.onDataUpdate(update as CellData),
        ),
      );
    });
    GenericDataProvider.subscribe(this.sampleSubscriptions);
  }

  private rangeEnd(
    visible: 'visibleRangeLow' | 'visibleRangeHigh',
    own: 'rangeLow' | 'rangeHigh',
    choose: (...ends: number[]) => number,
  ): number | null {
    if (this.plots.some(({ format }) => format.autoScaleTrend())) return null;
    const [sample] = this._samples();
    const ends = this.plots
      .map(({ format }, index): PointValue | undefined => {
        return format[visible]() ?? sample?.[this.plotNames[index] as string]?.source[own]();
      })
      .filter((end) => typeof end === 'number');
    return ends.length > 0 ? choose(...ends) : null;
  }
}

function createSample(names: readonly string[]): Sample {
  const members = [...names, 'datetime'].map((name) => [name, new PointParamViewModel()] as const);
  const sample: Sample = Object.fromEntries(members);
  // The day and the time of day come one after the other.
  ko.computed(() => DateTimeUtils.combine(sample.date?.source.value(), sample.time?.source.value()))
    .extend(TOGETHER)
    .subscribe((datetime) => sample.datetime?.source.value(datetime));
  return sample;
}
