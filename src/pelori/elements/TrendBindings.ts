import { line } from 'd3-shape';
import ko, { type AllBindings, type MaybeObservable } from 'knockout';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { toJson } from '#pelori/page/PostboxMessages.ts';
import type { PointParamViewModel } from './PointParamViewModel.ts';
import type { Sample, TrendViewModel } from './TrendViewModel.ts';

interface TrendConfig {
  /** Names of the view model's members to draw, one line each. */
  plots: readonly string[];
  data: MaybeObservable<readonly Sample[]>;
  units?: MaybeObservable<string | null>;
}

type InitParameters = [
  element: Element,
  valueAccessor: () => TrendConfig,
  allBindings: AllBindings,
  viewModel: TrendViewModel,
];

const [WIDTH, HEIGHT] = [225, 125];

const SPARKLINE = '<svg class="trendPicture" role="img" viewBox="0 0 225 125"><g class="plots"></g></svg>';

const MINI_TREND = `<svg class="trendPicture" role="img" viewBox="0 0 225 125">
  <path class="axis" d="M40,0 V108 H225" />
  <text x="36" y="10"></text><text x="36" y="108"></text>
  <text class="start" x="40" y="123"></text><text x="225" y="123"></text>
  <svg x="40" width="185" height="108" viewBox="0 0 225 125" preserveAspectRatio="none"><g class="plots"></g></svg>
</svg>`;

/** A line chart with the ends of its axes. */
export class MelvoMiniTrendBinding {
  static init(...parameters: InitParameters): void {
    initTrend(MINI_TREND, ...parameters);
  }
}

/** The lines alone. */
export class MelvoSparklineTrendBinding {
  static init(...parameters: InitParameters): void {
    initTrend(SPARKLINE, ...parameters);
  }
}

function initTrend(
  picture: string,
  element: Element,
  valueAccessor: () => TrendConfig,
  _allBindings: AllBindings,
  viewModel: TrendViewModel,
): void {
  const { plots, data, units } = valueAccessor();
  if (!Array.isArray(plots) || !data) {
    const config = toJson(valueAccessor());
    log.error`MelvoMiniTrendBinding::init | Invalid binding config ${config}`;
    return;
  }
  element.innerHTML = picture;
  const svg = element.firstElementChild as SVGSVGElement;
  const labels = svg.querySelectorAll('text');
  const lines = svg.querySelector('.plots') as SVGGElement;
  lines.innerHTML = '<path />'.repeat(plots.length);

  const draw = () => {
    const samples = (ko.unwrap(data) as readonly Sample[]).flatMap((sample) => readSample(sample, plots));
    samples.sort((one, other) => one.time - other.time);
    const [from = 0, to = 0] = [samples[0]?.time, samples.at(-1)?.time];
    const [low, high] = valueRange(viewModel, samples);
    plots.forEach((_, index) => {
      const path = line<SampleValues>()
        .defined(({ values }) => values[index] != null)
        .x(({ time }) => WIDTH * share(time, from, to))
        .y(({ values }) => HEIGHT * (1 - share(Number(values[index]), low, high)));
      lines.children[index]?.setAttribute('d', path(samples) ?? '');
    });
    const texts = Number.isFinite(low)
      ? [numberText(high), numberText(low), timeText(from), timeText(to)]
      : [];
    labels.forEach((label, index) => {
      label.textContent = texts[index] ?? '';
    });
    const unitsText = ko.unwrap(units);
    svg.ariaLabel = `Trend of ${plots.map((name) => nameOf(viewModel, name)).join(', ')}${unitsText ? ` (${unitsText})` : ''}`;
  };
  // Many live values make one picture.
  ko.computed(draw, null, { disposeWhenNodeIsRemoved: element }).extend({ rateLimit: 1 });
}

interface SampleValues {
  time: number;
  /** Null where there is none that may be drawn. */
  values: (number | null)[];
}

/** Nothing for a sample whose time isn't known. */
function readSample(sample: Sample, plots: readonly string[]): SampleValues[] {
  const time = sample.datetime?.source.value();
  return time instanceof Date
    ? [{ time: time.getTime(), values: plots.map((name) => numberOf(sample[name])) }]
    : [];
}

function numberOf(parameter: PointParamViewModel | undefined): number | null {
  const value = parameter?.source.value();
  return typeof value === 'number' && Number.isFinite(value) && !isBad(parameter?.source.quality())
    ? value
    : null;
}

/** The station may send no quality for a history; then its values keep that of a new element. */
function isBad(quality: number | undefined): boolean {
  const state = IpsQualityUtils.getQualityState(quality ?? 0);
  return state !== IpsQualityUtils.STATE_OK && state !== IpsQualityUtils.STATE_CONFIGERR;
}

function valueRange(
  { rangeMin, rangeMax }: TrendViewModel,
  samples: readonly SampleValues[],
): [number, number] {
  const [low, high] = [rangeMin(), rangeMax()];
  if (low != null && high != null) return [low, high];
  const values = samples.flatMap((sample) => sample.values).filter((value) => value != null);
  return [Math.min(...values), Math.max(...values)];
}

function share(value: number, from: number, to: number): number {
  return to > from ? (value - from) / (to - from) : 0.5;
}

function nameOf(viewModel: TrendViewModel, plot: string): string {
  const { source } = (viewModel as unknown as Record<string, PointParamViewModel>)[plot] ?? {};
  return source ? `${source.dataRefPoint()}.${source.dataRefParam()}` : plot;
}

function numberText(value: number): string {
  return SorvikTsLocalisation.instance.toLocaleFloat(Number(value.toPrecision(4)));
}

function timeText(time: number): string {
  return SorvikTsLocalisation.instance.formatDate(time, Constants.DATE_TIME_SHORT_TIME_FORMAT);
}
