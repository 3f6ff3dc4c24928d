import { afterAll, expect, test } from 'vitest';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { createLimitsTrend, plotRecord } from '#hosts/trend/limitsTrendFixture.ts';
import { AxisRangeEditingPositionEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import { LimitsTrendAxesViewModel } from './LimitsTrendAxesViewModel.ts';

const localisation = SorvikTsLocalisation.instance;
const { culture } = localisation;
afterAll(() => {
  localisation.culture = culture;
});

function create() {
  const { model, logger } = createLimitsTrend();
  return { model, axes: new LimitsTrendAxesViewModel(model, logger, localisation) };
}

const { Left, Right, Centre, LeftRight, Hidden } = AxisRangeEditingPositionEnum;
const at = (time: string) => Date.parse(`2024-01-15T${time}:00Z`);

test.each([
  { position: Left, edit: 'setLeftTime', time: '10:30', window: ['10:30', '11:30'] },
  { position: LeftRight, edit: 'setLeftTime', time: '10:30', window: ['10:30', '11:00'] },
  { position: LeftRight, edit: 'setLeftTime', time: '11:30', window: ['11:30', '12:30'] },
  { position: LeftRight, edit: 'setRightTime', time: '10:45', window: ['10:00', '10:45'] },
  { position: LeftRight, edit: 'setRightTime', time: '09:30', window: ['08:30', '09:30'] },
  { position: Right, edit: 'setRightTime', time: '10:45', window: ['09:45', '10:45'] },
  { position: Right, edit: 'setLeftTime', time: '10:30', window: ['10:00', '11:00'] },
  { position: Centre, edit: 'setCenterTime', time: '12:00', window: ['11:30', '12:30'] },
  { position: Hidden, edit: 'setRightTime', time: '10:45', window: ['10:00', '11:00'] },
] as const)('editors at $position: $edit $time', ({ position, edit, time, window }) => {
  const { model, axes } = create();
  model.timeData.setDateWindow(at('10:00'), at('11:00'));
  model.timeData.timeEditPosition = position;
  axes[edit](null);
  axes[edit](at(time));
  expect(model.timeData.dateWindow).toEqual(window.map(at));
});

test('shows the scale and the units of the selected plot', () => {
  const { model, axes } = create();
  const { traces } = model;
  traces.setTraceData(plotRecord(0), false);
  traces.setTraceData(plotRecord(1, { displayYRangeHigh: 50, paramUnits: 'bar' }), false);
  const shown = () => ({
    scale: axes.getTraceNameAndRange(),
    chartAxes: axes.yAxisIdxs,
    units: axes.getUnitsMenuLabel(),
  });
  expect(shown()).toEqual({ scale: null, chartAxes: null, units: 'EU' });
  traces.select(1);
  expect(shown()).toEqual({ scale: { name: 'Trace0001', range: [0, 50] }, chartAxes: [1], units: 'bar' });
  model.unitsInPercentage = true;
  expect(shown().units).toBe('%');
  model.multiScale = false;
  expect(shown()).toMatchObject({ scale: { name: null }, chartAxes: [0] });
});

test.each([
  ['en-GB', 'dd/MM/yyyy hh:mm:ss'],
  ['en-US', 'MM/dd/yyyy h:mm:ss tt'],
])('date format of %s', (tag, format) => {
  localisation.culture = tag;
  expect(create().axes.getMelvoDateTimeFormat().replace(/\s/g, ' ')).toBe(format);
});
