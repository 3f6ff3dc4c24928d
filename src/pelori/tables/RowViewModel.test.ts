import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { logLines } from '#hosts/faults/logLines.ts';
import { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ViewModelSelector } from '#pelori/elements/ViewModelSelector.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { RowViewModel } from './RowViewModel.ts';

const errors = logLines('error');
const columns = ['value', 'mystery', 'value'].map(
  (elementType, index) => new ColumnDefinition({ elementType, label: `Column ${index}` }),
);
const cells = (...values: number[]) =>
  values.map((data) => ({ source: { quality: 0x2c0, value: { data } } }));

let row: RowViewModel;
const shown = () =>
  row.cellViewModels().map((cell) => (cell instanceof PointParamViewModel ? cell.source.value() : '---'));

beforeAll(() => ViewModelSelector.addViewModelType('value', PointParamViewModel));
beforeEach(() => {
  row = new RowViewModel(columns);
  errors.length = 0;
});

test('a row has a cell for each column, and a complete update leaves nothing of the row before', () => {
  expect(row.cellViewModels().map((cell) => cell.primaryParameter()?.metaData.label())).toEqual([
    'Column 0',
    undefined,
    'Column 2',
  ]);
  const parentContext = { type: 'table', rowIndex: 0 };
  row.onDataUpdate({ icon: 'pump', cells: cells(1, 2, 3) }, true, parentContext);
  expect(row.cellViewModels()[2]?.primaryParameter()?.command.parentContext).toBe(parentContext);
  row.onDataUpdate({ icon: '', cells: cells(4) });
  expect(shown()).toEqual([4, '---', 3]);
  row.onDataUpdate({ cells: cells(5) }, true);
  expect(shown()).toEqual([5, '---', null]);
  const last = row.cellViewModels()[2]?.primaryParameter();
  expect(last?.isVisible()).toBe(false);
  row.onDataUpdate({ cells: [{}, {}, { source: { quality: 0xc0, value: { data: 6 } } }] }, true);
  expect(last?.isVisible()).toBe(true);
  expect(last?.source.quality(), 'with the security it had').toBe(0x2c0);
  expect(row.icon()).toBe('pump');
  row.dispose();
  expect(errors).toEqual([]);
});

test('cells without a column are dropped with an error', () => {
  row.onDataUpdate({ cells: cells(1, 2, 3, 4) });
  expect(shown()).toEqual([1, '---', 3]);
  expect(errors).toEqual([
    'RowViewModel::onDataUpdate | 3 columns in view definition != 4 columns in row update',
  ]);
});

test('a cell that fails shows nothing old, and the others get their values and their end', () => {
  const exceptions = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  const fail = () => {
    throw new Error('Broken element');
  };
  const [faulty, , sound] = row.cellViewModels() as PointParamViewModel[];
  const complete = (point: string, data: number | null) =>
    row.onDataUpdate(
      {
        cells: [
          { source: { point, quality: 0x2c0, value: { data } }, format: { inverseLogic: true } },
          {},
          {},
        ],
      },
      true,
    );
  complete('PUMP1', 1);
  const drawn: unknown[] = [];
  faulty?.source.value.subscribe((value) => value ?? fail());
  faulty?.source.value.subscribe((value) => drawn.push(value));
  for (const lose of [
    () => row.onDataUpdate({ cells: [{ source: { value: { data: null } } }, {}, cells(6)[0]] }),
    () => complete('PUMP2', null),
  ]) {
    lose();
    expect(faulty?.isVisible()).toBe(false);
    row.onDataUpdate({ cells: [{ source: { value: { data: null }, quality: 0x2c0 } }] });
    expect(faulty?.isVisible(), 'while it still fails').toBe(false);
    // What comes next says nothing of all that stays as it was.
    row.onDataUpdate({ cells: [{ source: { value: { data: 0 } } }] });
    expect(faulty?.isVisible()).toBe(true);
    expect(faulty?.format.inverseLogic()).toBe(true);
    expect(drawn.at(-1)).toBe(0);
  }
  expect(faulty?.source.dataRefPoint()).toBe('PUMP2');

  vi.spyOn(faulty as PointParamViewModel, 'dispose').mockImplementation(fail);
  const end = vi.spyOn(sound as PointParamViewModel, 'dispose');
  row.dispose();
  expect(end).toHaveBeenCalledOnce();
  expect(exceptions).toHaveBeenCalledOnce();
});
