import { afterEach, expect, test, vi } from 'vitest';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { CellViewModelSelector } from './CellViewModelSelector.ts';
import { PointParamViewModel } from './PointParamViewModel.ts';
import { ShapeRegistry } from './ShapeRegistry.ts';
import { InvalidElementViewModel, UnsupportedElementViewModel } from './UnsupportedElementViewModel.ts';

afterEach(() => {
  EquipmentAppOptions.unsupportedShapes = [];
  vi.restoreAllMocks();
});

test('elements are created by type, the last registration of a name counts', () => {
  CellViewModelSelector.addViewModelFunction('LED', () => null);
  CellViewModelSelector.addViewModelType('Led', PointParamViewModel, { viewTemplateName: 'ledTemplate' });
  const element = CellViewModelSelector.createViewModel('lED', { label: 'Running' });
  expect(element).toBeInstanceOf(PointParamViewModel);
  expect(element.VIEW_TEMPLATE_NAME).toBe('ledTemplate');
  expect(element.primaryParameter()?.metaData.label()).toBe('Running');
});

test('a placeholder stands in for what cannot be shown', () => {
  CellViewModelSelector.addViewModelType('alarmicon', PointParamViewModel);
  EquipmentAppOptions.unsupportedShapes = ['alarmicon'];
  expect(CellViewModelSelector.createViewModel('alarmicon')).toBeInstanceOf(UnsupportedElementViewModel);
  const invalid = CellViewModelSelector.createViewModel('mystery') as InvalidElementViewModel;
  expect(invalid).toBeInstanceOf(InvalidElementViewModel);
  expect(invalid.message()).toBe('---');
  expect(invalid.VIEW_TEMPLATE_NAME).toBe('kyvInvalidElementTemplate');
});

test.each([
  { operation: 'constructor', ends: 0 },
  { operation: 'setConfig', ends: 0 },
  { operation: 'initialise', ends: 3 },
])('so it does for one whose $operation throws', ({ operation, ends }) => {
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  const fail = () => {
    throw new Error('Broken');
  };
  const dispose = vi.fn();
  const create = operation === 'constructor' ? fail : () => ({ setConfig() {}, dispose, [operation]: fail });
  CellViewModelSelector.addViewModelFunction(operation, create, { viewTemplateName: 'broken' });
  for (let row = 0; row < 3; row++) {
    expect(CellViewModelSelector.createViewModel(operation)).toBeInstanceOf(InvalidElementViewModel);
  }
  expect(dispose).toHaveBeenCalledTimes(ends);
  expect(exception).toHaveBeenCalledExactlyOnceWith(new Error('Broken'), expect.stringContaining(operation));
});

test('a placeholder is not kept for data with which the element works', () => {
  vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  class Level extends PointParamViewModel {
    override initialise(column: { label: string }): void {
      super.initialise({ label: column.label.trim() });
    }
  }
  CellViewModelSelector.addViewModelType('level', Level);
  const placeholder = CellViewModelSelector.createViewModel('level', {});
  expect(placeholder).toBeInstanceOf(InvalidElementViewModel);
  const level = CellViewModelSelector.createViewModel('level', { label: 'Tank' }, placeholder);
  expect(level).toBeInstanceOf(Level);
  expect(CellViewModelSelector.createViewModel('level', { label: 'Sump' }, level)).toBe(level);
});

test('only missing element types are loaded, and the answer comes at once without any', () => {
  vi.spyOn(ShapeRegistry, 'isShapeRegistered').mockImplementation((name) => name === 'led');
  const load = vi.spyOn(ShapeRegistry, 'loadShapes').mockReturnValue();
  const onReady = vi.fn();
  CellViewModelSelector.ensureViewModelsAvailable([{ elementType: 'led' }, { elementType: '' }, {}], onReady);
  expect(onReady).toHaveBeenCalledExactlyOnceWith();
  CellViewModelSelector.ensureElementTypesAvailable(['led', 'gauge', null], onReady);
  expect(load).toHaveBeenCalledExactlyOnceWith(['gauge'], onReady);
  expect(onReady).toHaveBeenCalledOnce();
});
