import { describe, expect, test } from 'vitest';
import { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import { PowerMonitorViewModel } from '#pelori/shapes/powermonitor/PowerMonitorViewModel.ts';
import { MultiPointParamViewModel } from './MultiPointParamViewModel.ts';
import { MultiValuePointParamViewModel } from './MultiValuePointParamViewModel.ts';
import type { CellData, PointParamViewModel } from './PointParamViewModel.ts';

const cellOf = (point: string, data = 1): CellData => ({
  source: { point, param: 'PV', quality: 0x2c0, value: { data }, units: 'kW' },
});

const look = (element: MultiPointParamViewModel) => ({
  isConfigured: element.isConfigured(),
  units: element.units(),
  isVisible: element.isVisible(),
});

describe('an element of several parameters', () => {
  type Parameters = Record<'bar' | 'arrow' | 'alpha', PointParamViewModel>;
  const create = (...names: string[]) => {
    const element = new MultiPointParamViewModel(names, names[1]) as MultiPointParamViewModel & Parameters;
    element.initialise(new ColumnDefinition({ label: 'Flow', units: 'm' }));
    return element;
  };

  test('is represented by its primary parameter', () => {
    const element = create('bar', 'arrow', '', 'alpha');
    expect(element.primaryParameter()).toBe(element.arrow);
    expect(element.bar.metaData.label()).toBe('Flow');
    expect(look(element)).toMatchObject({ isConfigured: false, units: 'm' });
    element.onDataUpdate({ arrow: cellOf('FLOW1') });
    expect(look(element)).toEqual({ isConfigured: true, units: 'kW', isVisible: true });
    element.hide();
    expect(element.isVisible()).toBe(false);
  });

  test('is made of parameters of a point, unless told otherwise', () => {
    const element = new MultiPointParamViewModel(['bar'], 'bar', null);
    expect(element.primaryParameter()?.isConfigured()).toBe(false);
  });

  test('may have none', () => {
    const element = create();
    element.onDataUpdate({ bar: cellOf('FLOW1'), hide: cellOf('FLOW1') }, null, true);
    expect(element.primaryParameter()).toBeNull();
    expect(look(element)).toEqual({ isConfigured: false, units: 'm', isVisible: true });
  });

  test('hides the parameters that a complete update lacks', () => {
    const element = create('bar', 'arrow', 'alpha');
    element.onDataUpdate({ bar: cellOf('A'), arrow: cellOf('B'), alpha: cellOf('C') }, null, true);
    element.onDataUpdate({ bar: cellOf('D') });
    expect(element.arrow.source.dataRefPoint()).toBe('B');
    element.onDataUpdate({ bar: cellOf('D'), alpha: null as never }, null, true);
    expect(element.bar.isVisible()).toBe(true);
    expect(element.arrow.isVisible()).toBe(false);
    expect(element.alpha.isVisible()).toBe(false);
  });
});

test('an element of like values lists those in use, in their order', () => {
  const element = new MultiValuePointParamViewModel(10, ['alpha']);
  expect(element.primaryParameter()).toBe((element as never as { alpha: unknown }).alpha);
  const lists: string[][] = [];
  element.params.subscribe((params) => lists.push(params.map(({ source }) => source.dataRefPoint())));
  const update = (cells: Record<string, CellData>, isComplete = false) => {
    element.onDataUpdate(cells, null, isComplete);
    return lists.splice(0);
  };
  expect(update({ value5: cellOf('E'), value2: cellOf('B') })).toEqual([['B', 'E']]);
  expect(update({ value2: cellOf('B', 8) })).toEqual([]);
  expect(update({ value1: cellOf('A'), value3: cellOf('C') })).toEqual([['A', 'B', 'C', 'E']]);
  expect(update({ value5: cellOf('E') }, true)).toEqual([['E']]);
  element.hide();
  expect(element.params()).toEqual([]);
});

test.each([
  { powers: [5, -3, 0], active: ['meter1NodeActive', 'meter2NodeActive', 'meter1Meter2ConnectorActive'] },
  { powers: [0, 3, 3], active: ['meter2NodeActive', 'siteNodeActive', 'meter2SiteConnectorActive'] },
  { powers: [5, Number.NaN, 5], active: ['meter1NodeActive', 'siteNodeActive', 'meter1SiteConnectorActive'] },
  { powers: [], active: [] },
])('power of $powers flows through $active', ({ powers, active }) => {
  const monitor = new PowerMonitorViewModel();
  const cells = powers.map((power, index) => [
    ['meter1power', 'meter2power', 'sitepower'][index],
    cellOf('M', power),
  ]);
  monitor.onDataUpdate(Object.fromEntries(cells));
  const flags = Object.entries(monitor).filter(([name]) => name.endsWith('Active'));
  expect(flags).toHaveLength(6);
  expect(flags.filter(([, isActive]) => isActive()).map(([name]) => name)).toEqual(active);
});
