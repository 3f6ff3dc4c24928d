import './cross.css';
import './indicators.css';
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BulletChartAlarmBinding } from '#pelori/shapes/bulletchart/BulletChartAlarmBinding.ts';
import { StackedIndicatorBarBinding } from '#pelori/shapes/stackedbarchart/StackedIndicatorBarBinding.ts';
import { AlarmDisplayBinding } from './AlarmDisplayBinding.ts';
import { IndicatorArrowBinding } from './IndicatorArrowBinding.ts';
import { IndicatorBarBinding } from './IndicatorBarBinding.ts';
import { QualityRendering } from './QualityRendering.ts';

const GOOD = 0xc0;
const LAST_KNOWN = 0x14;
const CONFIGURATION_ERROR = 0x04;
const NOT_AVAILABLE = 0x1c0;

beforeEach(() => {
  Object.assign(ko.bindingHandlers, {
    bar: new IndicatorBarBinding(),
    segment: new StackedIndicatorBarBinding(),
    arrow: new IndicatorArrowBinding(),
    bullet: BulletChartAlarmBinding,
    alarmDisplay: AlarmDisplayBinding,
  });
});

afterEach(() => {
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

function bind(viewModel: object, html: string): void {
  ko.cleanNode(document.body);
  document.body.innerHTML = html;
  ko.applyBindings(viewModel, document.body);
}

const find = (selector: string) => document.querySelector(selector) as HTMLElement;
const FILL = '<div class="indicatorBarFillDiv"></div>';
const BAR = `<div><div class="chart"><div class="kyv.indicator.bar" data-bind="bar: params">${FILL}</div></div></div>`;

/** What a bar of 400 px fills, in percent, and whether a cross lies over it. */
function draw(params: object) {
  bind({ params: { quality: GOOD, min: 0, max: 100, ...params } }, BAR);
  find('.chart').style.width = '400px';
  const bar = find('[data-bind="bar: params"]').getBoundingClientRect();
  const fill = find('.indicatorBarFillDiv').getBoundingClientRect();
  const cross = document.querySelector('.kyvCross');
  return {
    from: (fill.left - bar.left) / 4,
    to: (fill.right - bar.left) / 4,
    isCrossed: cross != null && getComputedStyle(cross).display !== 'none',
  };
}

test.each([
  { name: 'a value', params: { value: 25 }, from: 0, to: 25 },
  { name: 'zero', params: { value: 0 }, from: 0, to: 0 },
  { name: 'below the range', params: { value: -5 }, from: 0, to: 0 },
  { name: 'above the range', params: { value: 105 }, from: 0, to: 100 },
  { name: 'a visible range of its own', params: { value: 5, visibleMin: 10 }, from: 0, to: 0 },
  { name: 'a visible range from 0', params: { value: 20, min: -100, visibleMin: 0 }, from: 0, to: 20 },
  { name: 'a visible range up to 0', params: { value: -20, min: -100, visibleMax: 0 }, from: 0, to: 80 },
  { name: 'below its origin', params: { value: 20, origin: 50 }, from: 20, to: 50 },
  { name: 'above its origin', params: { value: 75, origin: 50 }, from: 50, to: 75 },
  { name: 'an origin at the low end', params: { value: 75, origin: 0 }, from: 0, to: 75 },
  { name: 'an empty range', params: { value: 5, min: 1, max: 1 }, from: 0, to: 0, isCrossed: true },
  { name: 'a text', params: { value: '5' }, from: 0, to: 0, isCrossed: true },
  {
    name: 'null that shows',
    params: { value: null, indicateNaNState: true },
    from: 0,
    to: 100,
    isCrossed: true,
  },
  {
    name: 'a last known value',
    params: { value: 30, quality: LAST_KNOWN },
    from: 0,
    to: 30,
    isCrossed: true,
  },
])('a bar of $name', ({ params, from, to, isCrossed = false }) => {
  expect(draw(params)).toEqual({ from, to, isCrossed });
});

test('a bar without data is not there, and a wrong configuration has its colour', () => {
  expect(draw({ value: 1, quality: NOT_AVAILABLE }).isCrossed).toBe(false);
  expect(find('[data-bind="bar: params"]').style.display).toBe('none');
  draw({ value: 1, quality: CONFIGURATION_ERROR, fillColor: 'blue' });
  expect(find('.indicatorBarFillDiv').style.backgroundColor).toBe('rgb(255, 0, 0)');
});

test('the cross of several bars stays while one of them is bad, and is not placed anew by live values', () => {
  const applyCross = vi.spyOn(QualityRendering, 'applyCross');
  const bar = (quality: number) => ({
    value: ko.observable(1),
    quality: ko.observable(quality),
    min: 0,
    max: 9,
  });
  const bars = ko.observableArray([bar(LAST_KNOWN), bar(GOOD)]);
  bind({ bars }, `<div><div data-bind="foreach: bars"><div data-bind="bar: $data">${FILL}</div></div></div>`);
  const isCrossed = () => getComputedStyle(find('.kyvCross')).display !== 'none';
  expect(isCrossed()).toBe(true);
  applyCross.mockClear();
  for (const { value } of bars()) value(5);
  expect(isCrossed()).toBe(true);
  expect(applyCross).not.toHaveBeenCalled();
  bars()[0]?.quality(GOOD);
  expect(isCrossed()).toBe(false);
  bars()[1]?.quality(LAST_KNOWN);
  expect(isCrossed()).toBe(true);
  bars.pop();
  expect(isCrossed()).toBe(false);
  bars.push(bar(LAST_KNOWN));
  bars.unshift(bar(CONFIGURATION_ERROR));
  expect(find('.kyvCross line').getAttribute('stroke'), 'of the first bad bar on the page').toBe('#FF0000');
});

test('a colour that the browser does not know leaves the normal one', () => {
  const fillColor = ko.observable('red');
  const params = { value: 25, quality: GOOD, min: 0, max: 100, fillColor };
  bind({ params }, `${BAR}<svg data-bind="arrow: params"><path /></svg>`);
  expect(find('path').style.fill).toBe('red');
  fillColor('17');
  expect(find('.indicatorBarFillDiv').style.backgroundColor).toBe('');
  expect(find('path').style.fill).toBe('rgb(160, 160, 160)');
});

test('segments share a stacked bar and its colours', () => {
  const segments = [{ value: 10 }, { value: 30 }, { value: 20, fillColor: 5 }];
  const params = segments.map((segment) => ({ quality: GOOD, min: 0, max: 100, ...segment }));
  bind(
    { params },
    `<div><div class="indicatorContainer" style="width: 400px" data-bind="foreach: params">
      <div data-bind="segment: { ...$data, index: $index }" style="height: 8px">${FILL}</div></div></div>`,
  );
  const fills = [...document.querySelectorAll('.indicatorBarFillDiv')];
  expect(fills.map((fill) => [fill.getAttribute('colourIndex'), fill.clientWidth])).toEqual([
    ['0', 40],
    ['1', 120],
    ['5', 80],
  ]);
  expect(getComputedStyle(fills[1] as Element).backgroundColor).toBe('rgb(18, 114, 178)');
});

test('an arrow points at its value', () => {
  const value = ko.observable<number | null>(25);
  const quality = ko.observable(GOOD);
  const params = ko.observable<object | null>({ value, quality, min: 0, max: 100 });
  bind({ params }, '<svg style="position: relative" data-bind="arrow: params"><path /></svg>');
  const { style } = find('svg');
  expect(style.left).toBe('25%');
  expect(find('path').style.fill).toBe('rgb(160, 160, 160)');
  value(null);
  expect(style.left).toBe('0px');
  quality(NOT_AVAILABLE);
  expect(style.display).toBe('none');
  quality(GOOD);
  expect(style.display).toBe('');
  params(null);
  expect(style.display).toBe('none');
});

test.each([
  { params: { value: 80, upperLimit: 80 }, classes: 'high' },
  { params: { value: 9, upperLimit: '10', lowerLimit: '9' }, classes: 'low' },
  { params: { value: null, upperLimit: null, lowerLimit: 0, alarm: 0 }, classes: '' },
  { params: { value: 5, alarm: '0' }, classes: '' },
  { params: { value: 5, alarm: true }, classes: 'alarm' },
  { params: { value: 5, alarm: 'HIHI' }, classes: 'alarm' },
])('a bullet chart with $params', ({ params, classes }) => {
  bind({ params }, '<i data-bind="bullet: params"></i>');
  expect(find('i').className).toBe(classes);
});

test('an alarm display shows only while there is an alarm', () => {
  const alarmState = ko.observable(0);
  bind({ alarmState }, '<i data-bind="alarmDisplay: { alarmState: alarmState }"></i>');
  expect(find('i').className).toBe('hidden');
  alarmState(0x410);
  expect(find('i').className).toBe('');
});
