/*
 * Runs the loading of a display's settings in a real page, since the values come from computed
 * styles. `load` puts a host element with the given JSON and style rules into the document,
 * applies them to a fresh data model, and returns the model with the problems that were logged.
 * The tests then compare the model with what the rules, the JSON or the mix of both should give.
 * The style sheet is shared by all tests, and each `load` overwrites its text.
 */
import { afterEach, expect, test } from 'vitest';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { LimitsTrendLoggerDouble } from '#hosts/trend/limitsTrendFixture.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { LimitsTrendDataModelFactory } from '#limitstrend/models/LimitsTrendDataModelFactory.ts';
import { LimitsTrendCustomProperties } from './LimitsTrendCustomProperties.ts';
import '#limitstrend/styles/customProperties.css';

const place = document.createElement('div');
document.body.append(place);
/** A display's own; its rules hold although the trend's come later. */
const sheet = document.createElement('style');
document.head.prepend(sheet);
// Removes only the hosts; the rules in the sheet stay until the next `load` replaces them.
afterEach(() => place.replaceChildren());

function load(json: string | null, rules = '', systemTrend = false) {
  const logger = new LimitsTrendLoggerDouble();
  const factory = new LimitsTrendDataModelFactory(logger, SorvikTsLocalisation.instance, null);
  const model = factory.createDataModels();
  // Set before loading, because it decides whether a missing attribute is reported.
  model.systemTrend = systemTrend;
  sheet.textContent = rules;
  const element = document.createElement('div');
  if (json !== null) element.dataset.trendproperties = json;
  // The host must be in the document before the properties load, since rules of the page give no
  // computed values for a detached element.
  place.append(element);
  const properties = new LimitsTrendCustomProperties(logger);
  properties.initialize(model, element);
  properties.loadAndApplyToDataModel();
  // Checked on every load: the element that was added for reading the styles must be gone
  // afterwards.
  expect(element.childElementCount).toBe(0);
  return { model, problems: logger.takeProblems() };
}

test('takes colours, sizes and visibility from the rules of the page', () => {
  // An empty object is valid JSON without keys, so no error is logged and the values checked here
  // come from no key of the JSON.
  const { model } = load(
    '{}',
    `.custom-prop-chart { background-color: red }
     .custom-prop-grid-y { visibility: hidden; width: 2px; color: rgb(1, 2, 3) }
     .custom-prop-toolsbar-pane-trend { height: 30px }
     .custom-prop-exceedance-shading { opacity: 0.35 }`,
  );
  // Computed colours come back in `rgb` form, whatever notation the rule uses.
  expect(model.traceCanvas.backgroundColor).toBe('rgb(255, 0, 0)');
  expect(model.axes.yAxis).toMatchObject({
    gridLinesVisible: false,
    gridLineWidth: 2,
    gridLineColor: 'rgb(1, 2, 3)',
  });
  expect(model.axes.xAxis.gridLinesVisible).toBe(true);
  // The time toolbar has no height rule and no `xAxis` key here, so the fallback of 40 doesn't
  // come in and the height stays 0.
  expect(model.limitsTrendTrendLayout).toMatchObject({ topToolBarHeight: 30, bottomToolBarHeight: 0 });
  expect(model.limitsTrendTraces).toMatchObject({
    exceedanceShadingAlpha: 0.35,
    exceedanceBorderWidth: 0.75,
  });
});

type Row = { name: string; data: unknown; read(model: LimitsTrendDataModel): unknown; expected: unknown };

test.each<Row>([
  {
    name: 'a display without target ranges',
    data: { legend: { columns: { targetRange: { visible: false } } } },
    // The legend key is given and the axes are not, so the value axis keeps its own visibility.
    read: ({ limitsLegend, axes }) => [limitsLegend.showTargetRangeColumns, axes.yAxis.visible],
    expected: [false, true],
  },
  {
    name: 'a title without keys',
    data: { title: 'Reactor', toolBars: { title: {} } },
    // A missing `visible` is not false, so the 30 pixels of the style rule stay; a missing label
    // key is not true, so labels are off.
    read: (model) => [
      model.trendTitle,
      model.showTraceLabelInSelectionDropdown,
      model.limitsTrendTrendLayout.topToolBarHeight,
    ],
    expected: ['Reactor', false, 30],
  },
  {
    name: 'toolbars that are hidden or have no height',
    data: { toolBars: { title: { visible: false }, xAxis: { showTimeSlider: 'true' } } },
    // False beats the 30 pixels of the rule. The slider is asked for with the text "true", which
    // is not the boolean, so it stays off.
    read: ({ limitsTrendTrendLayout: { topToolBarHeight, bottomToolBarHeight }, limitsTrendTimeData }) => [
      topToolBarHeight,
      bottomToolBarHeight,
      limitsTrendTimeData.showTimeSlider,
    ],
    expected: [0, 40, false],
  },
  {
    name: 'a hidden value axis',
    data: { axes: { y: { visible: false, showScrollbar: false } } },
    // Hiding the axis ends its settings early, so `labelVisible` keeps the model's true. The
    // scrollbar key still works, and the other axis is untouched.
    read: ({ axes: { xAxis, yAxis }, limitsTrendTrendLayout }) => [
      yAxis.visible,
      yAxis.labelVisible,
      xAxis.visible,
      limitsTrendTrendLayout.verticalScrollbarWidth,
    ],
    expected: [false, true, true, 0],
  },
  {
    name: 'an axis that is no object',
    data: { axes: { x: 7 } },
    // Reading a key of the number 7 gives undefined, so the result is that of an empty object.
    read: ({ axes: { xAxis } }) => [xAxis.visible, xAxis.labelVisible, xAxis.tickLabelVisible],
    expected: [true, false, false],
  },
  {
    name: 'grid lines',
    data: { gridLines: { x: { visible: 'false', width: 2, style: 'dash dot' }, y: { style: 'wavy' } } },
    // The text "false" is not the boolean, so the lines are shown. A style name without a pattern
    // gives null.
    read: ({ axes: { xAxis, yAxis } }) => [
      xAxis.gridLinesVisible,
      xAxis.gridLineWidth,
      xAxis.gridLineStyle,
      yAxis.gridLineStyle,
    ],
    expected: [true, 2, [7, 2, 2, 2], null],
  },
  {
    name: 'a reference line without keys',
    data: { referenceLine: {} },
    read: ({ hairlines: { clickToAddHairline, snap, showTraceUnitWithCrosshair } }) => [
      clickToAddHairline,
      snap,
      showTraceUnitWithCrosshair,
    ],
    expected: [true, false, false],
  },
  { name: 'null', data: null, read: ({ trendTitle }) => trendTitle, expected: null },
])('$name', ({ data, read, expected }) => {
  // The same rule applies to every row, which is where the expected height of 30 comes from.
  const rules = '.custom-prop-toolsbar-pane-trend { height: 30px }';
  const { model, problems } = load(JSON.stringify(data), rules);
  // Odd values are no problem to report: a number for an axis and even a JSON of null load
  // silently.
  expect(problems).toEqual([]);
  expect(read(model)).toEqual(expected);
});

test('tells what it can not read', () => {
  const prefix = 'error LimitsTrendCustomProperties::loadDataProperties .. ';
  // No attribute at all is an error for an ordinary trend, but not for a system trend, as the next
  // check shows.
  expect(load(null).problems).toEqual([`${prefix}can not read the data-trendproperties`]);
  expect(load(null, '', true).problems).toEqual([]);
  // Only the start is compared, because the rest of a syntax error's wording differs between
  // browsers.
  expect(load('{"title').problems).toEqual([
    expect.stringContaining(`${prefix}error while parsing the data-trendproperties: SyntaxError`),
  ]);
});
