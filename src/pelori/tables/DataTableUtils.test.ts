import ko from 'knockout';
import { expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { type DataTable, DataTableUtils } from './DataTableUtils.ts';
import { TabularViewModel } from './TabularViewModel.ts';

function tableViewModel() {
  const row = (...names: string[]) => ({
    cellViewModels: ko.observableArray(names.map((name) => ({ VIEW_TEMPLATE_NAME: name }))),
  });
  return {
    row,
    tableId: 'RTU_TABLE',
    isLoadingData: ko.observable(true),
    isOutdated: () => false,
    _columnIndexToName: (index: number) => ['Name', 'Asset', 'Level'][index],
    requestServerData: vi.fn(),
    getVisibleColumnDefinition: () => [],
    totalRows: ko.observable(0),
    scrollOffset: ko.observable(0),
    scrollWindowSizeDesired: ko.observable(0),
    rowViewModels: ko.observableArray<ReturnType<typeof row>>(),
  };
}

test.each([
  [0, 15, [10, 15, 20, 50]],
  [20, 20, [10, 15, 20, 50]],
  [25, 25, [25, 10, 15, 20, 50]],
])('a desired page size of %i shows %i rows of %j', (desired, rowsPerPage, rowsPerPageChoices) => {
  const viewModel = tableViewModel();
  viewModel.scrollWindowSizeDesired(desired);
  viewModel.scrollOffset(30);
  expect(DataTableUtils.initSummaryTableOptions(viewModel)).toMatchObject({
    rowsPerPage,
    rowsPerPageChoices,
    firstRow: 30,
    texts: { rowsPerPage: 'Display: #{CHOOSER} items' },
  });
});

test.each([
  [0, 'asc', { name: 'Name', direction: 'ascending' }],
  [2, 'desc', { name: 'Level', direction: 'descending' }],
  [2, 'ASC', undefined],
  [undefined, 'asc', undefined],
  [9, 'asc', undefined],
])('a page sorted by column %s %s asks for %j', (column, direction, sort) => {
  const viewModel = tableViewModel();
  const request = Object.entries({
    sEcho: 4,
    iDisplayStart: 15,
    iDisplayLength: 10,
    iSortCol_0: column,
    sSortDir_0: direction,
  }).map(([name, value]) => ({ name, value }));
  DataTableUtils.serverData(request, viewModel, {} as Element, () => {});
  expect(viewModel.requestServerData.mock.calls).toEqual([[15, 10, sort]]);
});

test('answers a page request once, when its rows have come', () => {
  const viewModel = tableViewModel();
  const table: DataTable = { firstRow: 0, sorting: [] };
  const find = vi.spyOn(DataTableUtils, 'findTable').mockReturnValue(table);
  const answer = vi.fn();
  DataTableUtils.serverData([{ name: 'sEcho', value: 4 }], viewModel, {} as Element, answer);
  expect(answer).not.toHaveBeenCalled();

  const tellOfUpdate = (tableId: string) => bus.publish(Constants.TOPIC_DATA_UPDATE, tableId);
  tellOfUpdate('RTU_TABLE');
  viewModel.totalRows(40);
  viewModel.scrollOffset(15);
  viewModel.rowViewModels([viewModel.row('a', 'b'), viewModel.row('c')]);
  viewModel.isLoadingData(false);
  tellOfUpdate('COUNTS_TABLE');
  expect(answer).not.toHaveBeenCalled();
  tellOfUpdate('RTU_TABLE');
  tellOfUpdate('RTU_TABLE');
  expect(table.firstRow).toBe(15);
  expect(answer.mock.calls).toEqual([
    [
      {
        sEcho: 4,
        iTotalRecords: 40,
        iTotalDisplayRecords: 40,
        aaData: [[{ VIEW_TEMPLATE_NAME: 'a' }, { VIEW_TEMPLATE_NAME: 'b' }], [{ VIEW_TEMPLATE_NAME: 'c' }]],
      },
    ],
  ]);
  find.mockRestore();
});

test('answers each of several requests with its own page', () => {
  const viewModel = tableViewModel();
  const answers: [unknown, unknown][] = [];
  for (const [echo, first] of [
    [1, 0],
    [2, 15],
  ]) {
    const request = Object.entries({ sEcho: echo, iDisplayStart: first, iDisplayLength: 15 });
    DataTableUtils.serverData(
      request.map(([name, value]) => ({ name, value })),
      viewModel,
      {} as Element,
      ({ sEcho, aaData }) => answers.push([sEcho, aaData[0]?.[0]?.VIEW_TEMPLATE_NAME]),
    );
  }
  viewModel.isLoadingData(false);
  for (const page of ['first', 'second', 'third']) {
    viewModel.rowViewModels([viewModel.row(page)]);
    bus.publish(Constants.TOPIC_DATA_UPDATE, 'RTU_TABLE');
  }
  expect(answers).toEqual([
    [1, 'first'],
    [2, 'second'],
  ]);
  expect(viewModel.requestServerData.mock.calls.map(([offset]) => offset)).toEqual([0, 15]);
});

test('goes on after refused pages, which have no answer', async () => {
  const server = new ServerDataDouble();
  const table = new TabularViewModel();
  table.initialise({ name: 'RTU_TABLE', expanded: true, columnDefinition: [] });
  const answered: unknown[] = [];
  const ask = (echo: number, first: number) => {
    const request = [
      { name: 'sEcho', value: echo },
      { name: 'iDisplayStart', value: first },
    ];
    DataTableUtils.serverData(request, table, {} as Element, ({ sEcho }) => answered.push(sEcho));
  };
  const reply = async (...answer: unknown[]) => {
    const [, , , , first] = server.calls.at(-1) ?? [];
    server.replyTo('createTableCursor')(...answer);
    await new Promise((resolve) => setTimeout(resolve));
    return [first, ...answered.splice(0)];
  };
  ask(1, 0);
  ask(2, 15);
  expect(await reply(null, null)).toEqual([0]);
  expect(await reply(null, null)).toEqual([15]);
  ask(3, 30);
  expect(await reply('Cursor1', { sequenceNo: 1, totalRows: 40, rows: [{ index: 30 }] })).toEqual([30, 3]);
  table.destroy();
  vi.restoreAllMocks();
});

test('converts directions and pages, and compares sorts', () => {
  expect(['Descending', 'ascending', 'up'].map(DataTableUtils.peloriToDtDirection)).toEqual([
    'desc',
    'asc',
    null,
  ]);
  expect([DataTableUtils.getPageNumber(45, 15), DataTableUtils.getPageNumber(45, 0)]).toEqual([3, 0]);
  const table: DataTable = {
    firstRow: 0,
    sorting: [
      [1, 'asc', 0],
      [2, 'desc'],
    ],
  };
  expect(DataTableUtils.hasSortChanged(table, [[1, 'asc']])).toBe(false);
  expect(DataTableUtils.hasSortChanged(table, [[1, 'desc']])).toBe(true);
});
