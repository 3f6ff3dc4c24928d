import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { logLines } from '#hosts/faults/logLines.ts';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { ViewModelSelector } from '#pelori/elements/ViewModelSelector.ts';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { ParameterListViewModel } from './ParameterListViewModel.ts';

const COLUMNS = [
  { name: 'flow', label: 'Flow', units: 'm3/h', elementType: 'alphanumeric' },
  { name: 'mode', label: 'Mode', elementType: 'combobox' },
];
const PART = {
  type: 'parameters',
  name: 'Pump1',
  label: 'Pump 1',
  context: { type: 'Settings', point: 'P1' },
  expanded: 'true',
  columnDefinition: COLUMNS,
};

let server: ServerDataDouble;

beforeEach(() => {
  server = new ServerDataDouble();
  vi.spyOn(ShapeRegistry, 'isShapeRegistered').mockReturnValue(true);
  for (const type of ['alphanumeric', 'combobox'])
    ViewModelSelector.addViewModelType(type, PointParamViewModel);
});
afterEach(() => vi.restoreAllMocks());

function makeList(part: object = PART, stateMap: StateMap | null = null): ParameterListViewModel {
  const list = new ParameterListViewModel();
  list.initialise({ ...part }, stateMap);
  return list;
}

/** A complete update; the row carries good, writable values. */
function update(sequenceNo: number, ...values: (number | string)[]): object {
  const cells = values.map((data) => ({ source: { quality: 0x3c0, value: { data, type: 'real8' } } }));
  return { sequenceNo, totalRows: 1, rows: [{ index: 0, completeData: true, cells }] };
}

/** What the server was asked since the last look: the table or cursor, and the window. */
function requests(): string[] {
  return server
    .takeRequests()
    .map(([operation, id, _sort, _filter, ...window]) => [operation, id, ...window].join(' ').trim());
}

/** The lines as an operator reads them. */
function linesOf(list: ParameterListViewModel): string[] {
  return list.parameters().map(({ paramName, paramValue }) => {
    const element = paramValue as PointParamViewModel;
    const value =
      element.source.quality() === PointParamViewModel.QUALITY_HIDDEN ? '-' : element.source.value();
    return `${paramName.label()} ${value} ${paramValue.units() ?? ''}`.trim();
  });
}

/** What the operator sees of a list. */
const look = (list: ParameterListViewModel) => ({
  title: list.title(),
  count: list.titleInfo(),
  isOpen: list.isVisible(),
  lines: linesOf(list),
});

test('shows the single row of its table, one line for each column', () => {
  const list = makeList();
  const reply = server.replyTo('createTableCursor');
  expect(requests()).toEqual(['createTableCursor Pump1 0 1']);
  expect(look(list)).toMatchObject({ title: 'Pump 1', count: '(2)', lines: [] });

  reply('Cursor1', update(0, 12.5, 0));
  expect(linesOf(list)).toEqual(['Flow 12.5 m3/h', 'Mode 0']);
  const change = (sequenceNo: number, data: number) => ({
    sequenceNo,
    totalRows: 1,
    rows: [{ index: 0, completeData: false, cells: [{ source: { value: { data } } }] }],
  });
  reply('Cursor1', { sequenceNo: 1, totalRows: 1, rows: [] });
  expect(linesOf(list)).toEqual(['Flow 12.5 m3/h', 'Mode 0']);
  reply('Cursor1', change(2, 13));
  expect(linesOf(list)).toEqual(['Flow 13 m3/h', 'Mode 0']);
  reply('Cursor1', { sequenceNo: 3, totalRows: 0, rows: [] });
  expect(linesOf(list), 'the point is gone').toEqual(['Flow - m3/h', 'Mode -']);
  expect(requests()).toEqual([]);
  reply('Cursor1', change(4, 14));
  server.replyTo('updateTableCursor')(update(5, 14, 0));
  expect(linesOf(list), 'it is back').toEqual(['Flow 14 m3/h', 'Mode 0']);
  list.toggleVisible();
  list.destroy();
  expect(requests()).toEqual([
    'updateTableCursor Pump1 0 1',
    'updateTableCursor Pump1 0 0',
    'destroyCursor Cursor1',
  ]);
  const next = makeList();
  server.replyTo('createTableCursor')('Cursor2', { sequenceNo: 0, totalRows: 0, rows: [] });
  expect(linesOf(next), 'also for who comes later').toEqual(['Flow - m3/h', 'Mode -']);
});

test('a kept list shows nothing of the previous equipment', () => {
  const list = makeList();
  server.replyTo('createTableCursor')('Cursor1', update(0, 12.5, 2));
  const elements = list.parameters().map(({ paramValue }) => paramValue);
  list.toggleVisible();
  list.toggleVisible();
  const lateReply = server.replyTo('updateTableCursor');
  server.takeRequests();

  const columnDefinition = [
    { name: 'level', label: 'Level', units: '%', elementType: 'alphanumeric' },
    { name: 'state', label: 'State', elementType: 'combobox', visualization: 'message' },
  ];
  const part = { ...PART, name: 'Tank7', context: { type: 'Settings', point: 'T7' }, columnDefinition };
  expect(list.canUpdateDefinition(part)).toBe(true);
  list.updateDefinition(part);
  const reply = server.replyTo('createTableCursor');
  expect(requests()).toEqual(['destroyCursor Cursor1', 'createTableCursor Tank7 0 1']);
  expect(list.parameters().map(({ paramValue }) => paramValue)).toEqual(elements);
  expect(linesOf(list)).toEqual(['Level - %', 'State -']);
  lateReply(update(1, 99, 99));
  expect(linesOf(list)).toEqual(['Level - %', 'State -']);
  reply('Cursor2', update(0, 40, 1));
  expect(linesOf(list)).toEqual(['Level 40 %', 'State 1']);

  const [level = {}, state = {}] = columnDefinition;
  list.updateDefinition({ ...part, columnDefinition: [state, level] });
  expect(linesOf(list)).toEqual([]);
  server.replyTo('createTableCursor')('Cursor3', update(0, 3, 50));
  expect(linesOf(list)).toEqual(['State 3', 'Level 50 %']);
});

test('a kept list whose new part has no parameters shows none', () => {
  const errors = logLines('error');
  const list = makeList();
  server.replyTo('createTableCursor')('Cursor1', update(0, 12.5, 2));
  server.takeRequests();
  list.updateDefinition({ type: 'parameters', name: 'Tank7', label: 'Tank 7' });
  expect(look(list)).toMatchObject({ title: 'Tank 7', count: '(0)', lines: [] });
  expect(requests()).toEqual(['destroyCursor Cursor1']);
  expect(errors).toEqual([expect.stringContaining('table definition is invalid')]);
});

test.each([
  { case: 'open as its part says', part: {}, saved: null, isOpen: true },
  { case: 'closed as it was left', part: {}, saved: false, isOpen: false },
  { case: 'open as it was left', part: { expanded: 'false' }, saved: true, isOpen: true },
  { case: 'closed when nobody says otherwise', part: { expanded: undefined }, saved: null, isOpen: false },
  {
    case: 'always open when it cannot be closed',
    part: { isExpandable: 'false' },
    saved: false,
    isOpen: true,
  },
])('starts $case', ({ part, saved, isOpen }) => {
  const stateMap: StateMap = saved === null ? {} : { Key_Settings_P1: { visible: saved } };
  const list = makeList({ ...PART, ...part }, stateMap);
  expect(look(list)).toMatchObject({ isOpen });
  expect(requests()).toHaveLength(isOpen ? 1 : 0);
  const left: StateMap = {};
  list.saveState(left);
  expect(left).toEqual({ Key_Settings_P1: { visible: isOpen } });
  if (!isOpen) {
    list.toggleVisible();
    expect(requests()).toEqual(['createTableCursor Pump1 0 1']);
  }
});
