import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { TrendDataObjectDouble } from '#hosts/trend/TrendDataObjectDouble.ts';
import type { LimitsTrend } from '#limitstrend/element/LimitsTrend.ts';
import { register } from '#limitstrend/limitstrend.ts';
import {
  AxisRangeEditingPositionEnum,
  TrendFlagEnum,
  ViewFlagEnum,
  ViewLimitsEnum,
} from '#limitstrend/models/LimitsTrendConstants.ts';

interface Specimen {
  caption: string;
  width: number;
  height: number;
  /** The selected plot. */
  selected?: number;
  limits?: ViewLimitsEnum;
  timeEditors?: AxisRangeEditingPositionEnum;
  /** Changes to the host's settings, whose flags are added. */
  settings?: Partial<TrendDataObjectDouble['settings']>;
  /** A system trend with all its toolbars. */
  system?: boolean;
}

const { LegendHidden, LegendPositionLeft } = ViewFlagEnum;
const { Realtime, Multirange, Percent } = TrendFlagEnum;

const SPECIMENS: readonly Specimen[] = [
  { caption: 'a system trend', width: 960, height: 560, system: true },
  { caption: 'a selected plot', width: 620, height: 360, selected: 0 },
  {
    caption: 'with its advanced limits and both time editors',
    width: 620,
    height: 360,
    selected: 0,
    limits: ViewLimitsEnum.Advanced,
    timeEditors: AxisRangeEditingPositionEnum.LeftRight,
  },
  {
    caption: 'the legend at the side',
    width: 960,
    height: 360,
    settings: { viewFlags: LegendPositionLeft },
  },
  {
    caption: 'one scale',
    width: 620,
    height: 300,
    settings: { viewFlags: LegendHidden, flags: Realtime },
  },
  {
    caption: 'in percent of the range',
    width: 620,
    height: 300,
    selected: 1,
    settings: { viewFlags: LegendHidden, flags: Realtime | Multirange | Percent },
  },
  { caption: 'on a phone', width: 340, height: 300, selected: 1, settings: { viewFlags: LegendHidden } },
];

/** Shows live limits trends, on dark and on light ground; `?culture=de-DE` in another culture. */
export function openLimitsTrendGallery(page: HTMLElement, settings: URLSearchParams): void {
  const localisation = SorvikTsLocalisation.instance;
  localisation.culture = settings.get('culture') ?? localisation.culture;
  page.append(blinkingPage());
  register();
  for (const theme of ['dark', 'light']) {
    const ground = document.createElement('div');
    ground.className = 'ground';
    ground.dataset.theme = theme;
    page.append(ground);
    for (const specimen of SPECIMENS) show(ground, specimen);
  }
}

/** The station's page element, whose event lets the trends' alarms blink. */
function blinkingPage(): HTMLElement {
  const page = document.createElement('div');
  page.id = 'Page';
  const listeners: ((event: object) => void)[] = [];
  const attachEvent = (name: string, listener: (event: object) => void) => {
    if (name === 'onblink') listeners.push(listener);
  };
  let isOn = false;
  setInterval(() => {
    isOn = !isOn;
    for (const listener of listeners) listener({ getAttribute: () => isOn });
  }, 500);
  return Object.assign(page, { attachEvent });
}

function show(ground: HTMLElement, specimen: Specimen): void {
  const figure = document.createElement('figure');
  figure.style.width = `${specimen.width}px`;
  figure.style.height = `${specimen.height}px`;
  const words = document.createElement('figcaption');
  words.textContent = specimen.caption;
  const trend = document.createElement('zk-limits-trend') as LimitsTrend;
  trend.dataset.systemTrend = String(specimen.system ?? false);
  trend.dataset.trendproperties = JSON.stringify(
    specimen.system ? {} : { toolBars: { title: { visible: false }, xAxis: { visible: false } } },
  );

  const plant = new TrendDataObjectDouble();
  plant.now = Math.floor(Date.now() / plant.settings.interval) * plant.settings.interval;
  Object.assign(plant.settings, { date: plant.now }, specimen.settings);
  plant.attach(trend);
  figure.append(trend, words);
  ground.append(figure);
  trend.initialize();

  const { limitsTrendDataModel: model } = trend;
  model.addSignalListener('configurationDataReceived', () => {
    model.limitsTrendTimeData.timeEditPosition = specimen.timeEditors ?? AxisRangeEditingPositionEnum.Right;
    model.limitsTrendTraces.visibleLimits = specimen.limits ?? ViewLimitsEnum.Standard;
    if (specimen.selected !== undefined) model.limitsTrendTraces.select(specimen.selected);
  });
  setInterval(() => plant.tick(), plant.settings.interval);
}
