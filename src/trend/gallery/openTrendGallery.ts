import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { Trend } from '#trend/element/Trend.ts';
import { YAxisMode } from '#trend/models/YAxisMode.ts';
import { eventSource } from './events.ts';
import { SIGNALS, sample } from './signals.ts';
import { TrendSpecimen } from './TrendSpecimen.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const UPDATE_MS = 1000;

interface Specimen {
  caption: string;
  width: number;
  height: number;
  period: number;
  signals: number;
  mode?: YAxisMode;
  /** The window's right end; without one it follows the clock. */
  end?: number;
  /** With the event lane and a note on the plot. */
  events?: boolean;
}

const SPECIMENS: readonly Specimen[] = [
  { caption: 'one signal', width: 900, height: 300, period: 10 * MINUTE, signals: 1 },
  { caption: 'one signal on a phone', width: 340, height: 220, period: 10 * MINUTE, signals: 1 },
  {
    caption: 'one scale',
    width: 620,
    height: 300,
    period: 8 * HOUR,
    signals: 3,
    mode: YAxisMode.Single,
  },
  {
    caption: 'stacked',
    width: 620,
    height: 360,
    period: 8 * HOUR,
    signals: 4,
    mode: YAxisMode.Stacked,
  },
  { caption: 'events and a note', width: 620, height: 300, period: 8 * HOUR, signals: 2, events: true },
  {
    caption: 'the night in which the clocks went forward',
    width: 900,
    height: 240,
    period: 14 * HOUR,
    signals: 1,
    end: new Date(2025, 2, 30, 10, 17).getTime(),
  },
];

/** Shows live trends in their shapes, on dark and on light ground; `?culture=de-DE` in another culture. */
export function openTrendGallery(page: HTMLElement, settings: URLSearchParams): void {
  const localisation = SorvikTsLocalisation.instance;
  localisation.culture = settings.get('culture') ?? localisation.culture;
  const log = (_group: string, message: string) => console.info(message);
  Trend.register(
    { debug: () => {}, info: () => {}, warn: log, error: log },
    localisation,
    Promise.resolve(eventSource),
  );
  customElements.define('trend-specimen', TrendSpecimen);
  for (const theme of ['dark', 'light']) {
    const ground = document.createElement('div');
    ground.className = 'ground';
    ground.dataset.theme = theme;
    page.append(ground);
    for (const specimen of SPECIMENS) show(ground, specimen);
  }
}

function show(ground: HTMLElement, specimen: Specimen): void {
  const { caption, width, height, period, signals, mode, end, events } = specimen;
  const figure = document.createElement('figure');
  figure.style.width = `${width}px`;
  figure.style.height = `${height}px`;
  const trend = document.createElement('trend-specimen') as TrendSpecimen;
  const words = document.createElement('figcaption');
  words.textContent = caption;
  figure.append(trend, words);
  ground.append(figure);
  trend.initialize();

  const { model } = trend;
  useColors(trend, getComputedStyle(ground));
  for (const [index, signal] of SIGNALS.slice(0, signals).entries()) {
    Object.assign(model.traces.add(index) ?? {}, signal);
  }
  if (mode !== undefined) model.axes.yAxisMode = mode;
  const step = Math.max(1000, period / 2000);
  const update = () => model.updateData(sample(end ?? Date.now(), period, step, signals));
  update();
  if (events) {
    model.trendLayout.loadConfiguration({ bottomLaneVisible: true });
    model.annotations.add(Date.now() - period / 2, 0.2);
  }
  if (end === undefined) setInterval(update, UPDATE_MS);
}

function useColors({ model, views }: TrendSpecimen, style: CSSStyleDeclaration): void {
  const color = (name: string) => style.getPropertyValue(name);
  const { xAxis, yAxis, eventAxis } = model.axes;
  views.events.backgroundColor = color('--surface-page');
  for (const axis of [xAxis, yAxis, eventAxis]) {
    axis.lineColor = color('--line-control');
    axis.tickLineColor = color('--line-control');
    axis.labelColor = color('--text-quiet');
    axis.gridLineColor = color('--line');
  }
}
