import '#pelori/page/bindings.css';
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { logLines } from '#hosts/faults/logLines.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PaginationViewModel } from './PaginationViewModel.ts';

beforeEach(() => BindingsRegistry.register());

afterEach(() => {
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  EquipmentAppOptions.resetScrollingEnable = false;
  vi.restoreAllMocks();
});

function bind(viewModel: object, html: string): void {
  document.body.innerHTML = html;
  ko.applyBindings(viewModel, document.body);
}

const find = (selector: string) => document.querySelector(selector) as HTMLElement;

/** Two columns that sort and one that doesn't; the sort control is a double that follows its own clicks. */
function createTable(rowCount = 60) {
  const sort = { currentSort: ko.observable(), currentDirection: ko.observable(), toggleSort: vi.fn() };
  const columns = [
    { name: 'Name', label: 'Name', sortable: true },
    { name: 'Flow', label: 'Flow', units: 'kg/h', sortable: true },
    { name: 'Note', label: 'Note' },
  ].map((record) => new ColumnDefinition(record));
  return {
    columnDefinition: columns,
    sortControl: sort,
    paginationControl: new PaginationViewModel(),
    lockTable: vi.fn(),
    rows: Array.from({ length: rowCount }, (_, row) => columns.map(({ name }) => `${name} ${row}`)),
  };
}

const HEADING = `<thead><tr data-bind="foreach: columnDefinition">
  <th scope="col" data-bind="kyvTableColumnHeading: { columnDefinition: $data, sortControl: $parent.sortControl }">
    <span class="tableLabel"></span><span class="tableSortIcon"></span>
  </th></tr></thead>`;

const TABLE = `<div class="block" data-bind="kyvTabularData: $data">
  <table class="fixedHeaderTable" style="table-layout: fixed">${HEADING}</table>
  <table class="mainTable" style="width: 500px">${HEADING}
    <tbody data-bind="foreach: rows"><tr data-bind="foreach: $data">
      <td data-bind="text: $data, kyvTableCellShading: { index: $index, tabularViewModel: $parents[1] }"></td>
    </tr></tbody>
  </table></div>`;

test('mouse and keyboard sort by a heading, which shows the sort with its cells', async () => {
  const table = createTable(2);
  const { currentSort, currentDirection, toggleSort } = table.sortControl;
  bind(table, TABLE);
  const headings = [...document.querySelectorAll<HTMLElement>('.mainTable th')];
  const look = () => headings.map((th) => [th.ariaSort, th.querySelector('.tableSortIcon')?.classList[1]]);
  const shaded = () => [...document.querySelectorAll('.sortColumn')].map((cell) => cell.textContent);
  expect(headings.map((th) => th.textContent?.trim())).toEqual(['Name', 'Flow kg/h', 'Note']);
  expect(look()).toEqual(Array(3).fill([null, undefined]));
  expect(shaded()).toEqual([]);

  await userEvent.click(headings[1] as HTMLElement);
  await userEvent.click(headings[2] as HTMLElement);
  find('.mainTable .tableLabel').focus();
  await userEvent.keyboard('{Enter}');
  await userEvent.tab();
  await userEvent.keyboard(' ');
  expect(toggleSort.mock.calls).toEqual([['Flow'], ['Name'], ['Flow']]);

  currentSort({ name: 'Flow' });
  currentDirection({ name: 'ascending' });
  const unselected = ['none', 'tableSortUnselected'];
  expect(look()).toEqual([unselected, ['ascending', 'tableSortAscending'], [null, undefined]]);
  expect(shaded()).toEqual(['Flow 0', 'Flow 1']);
  currentDirection({ name: 'descending' });
  expect(look()[1]).toEqual(['descending', 'tableSortDescending']);
  currentSort({ name: 'Name' });
  expect(look()).toEqual([['descending', 'tableSortDescending'], unselected, [null, undefined]]);
  expect(shaded()).toEqual(['Name 0', 'Name 1']);
});

test('the direction of a sort keeps its last icon while there is none', () => {
  const direction = ko.observable<{ name: string } | null>({ name: 'Ascending' });
  bind({ direction }, '<i class="sortIcon" data-bind="kyvSortDirection: direction"></i>');
  const classes = () => find('i').className;
  expect(classes()).toBe('sortIcon sortIcon-up');
  direction({ name: 'descending' });
  expect(classes()).toBe('sortIcon sortIcon-down');
  direction(null);
  expect(classes()).toBe('sortIcon sortIcon-down');
});

test('a copy of the heading stays in view with the columns of a scrolled table', async () => {
  bind(
    createTable(),
    `<div class="banner"></div>
    <div class="scrollArea" style="height: 300px; overflow: auto; overflow-anchor: none; margin: 20px"><p class="above">Above</p>${TABLE}
      <div style="height: 900px"></div></div>`,
  );
  const area = find('.scrollArea');
  const copy = find('.fixedHeaderTable');
  const isShown = () => getComputedStyle(copy).display !== 'none';
  const scrollTo = async (top: number) => {
    const scrolled = new Promise((resolve) => area.addEventListener('scroll', resolve, { once: true }));
    area.scrollTop = top;
    await scrolled;
  };
  const boxes = (table: string) =>
    [...document.querySelectorAll(`${table} th`)].map((th) => {
      const { left, width } = th.getBoundingClientRect();
      return [Math.round(left), Math.round(width)];
    });

  expect(isShown()).toBe(false);
  await scrollTo(400);
  expect(isShown()).toBe(true);
  expect(copy.getBoundingClientRect().top).toBe(area.getBoundingClientRect().top);
  expect(boxes('.fixedHeaderTable')).toEqual(boxes('.mainTable'));

  area.style.marginTop = '50px';
  find('.mainTable').style.width = '700px';
  bus.publish(Constants.EVENT_CONTENT_AREA_RESIZED);
  expect(copy.getBoundingClientRect().top).toBe(area.getBoundingClientRect().top);
  expect(boxes('.fixedHeaderTable')).toEqual(boxes('.mainTable'));

  // A banner opens above the area, and a section in it: nothing scrolls.
  find('.banner').style.height = '60px';
  await expect.poll(() => copy.getBoundingClientRect().top).toBe(area.getBoundingClientRect().top);
  find('.above').style.height = '500px';
  await expect.poll(isShown).toBe(false);
  find('.above').style.height = '';
  await expect.poll(isShown).toBe(true);

  // The keyboard comes to a field that lies under the copy.
  const areaTop = area.getBoundingClientRect().top;
  const fields = [...document.querySelectorAll<HTMLElement>('.mainTable td')];
  const field = fields.find((cell) => cell.getBoundingClientRect().top >= areaTop) as HTMLElement;
  field.tabIndex = 0;
  field.focus();
  expect(field.getBoundingClientRect().top).toBeGreaterThanOrEqual(copy.getBoundingClientRect().bottom);

  await scrollTo(find('.mainTable').offsetHeight + 100);
  expect(isShown()).toBe(false);
  await scrollTo(400);
  await scrollTo(0);
  expect(isShown()).toBe(false);
});

test('turning the page of a table scrolls to that table, where the host wants it', () => {
  const tables = [createTable(), createTable()];
  const html = `<div class="scrollArea" style="height: 300px; overflow: auto" data-bind="foreach: tables">${TABLE}</div>`;
  const turnPage = (caller: unknown) =>
    bus.publish(Constants.EVENT_SELECTION_CHANGED, { caller, offset: 15 });

  bind({ tables }, html);
  turnPage(tables[1]?.paginationControl);
  expect(find('.scrollArea').scrollTop).toBe(0);

  EquipmentAppOptions.resetScrollingEnable = true;
  ko.cleanNode(document.body);
  bind({ tables }, html);
  const area = find('.scrollArea');
  const topOf = (block: Element | undefined) =>
    Math.round((block?.getBoundingClientRect().top ?? 0) - area.getBoundingClientRect().top);
  const blocks = [...document.querySelectorAll('.block')];
  turnPage(tables[1]?.paginationControl);
  expect(topOf(blocks[1])).toBe(0);
  turnPage({});
  expect(topOf(blocks[1])).toBe(0);
  turnPage(tables[0]?.paginationControl);
  expect(topOf(blocks[0])).toBe(0);

  ko.cleanNode(document.body);
  turnPage(tables[1]?.paginationControl);
  expect(topOf(blocks[0])).toBe(0);
});

test('cards lock their table when they are pressed', () => {
  const table = createTable();
  bind(table, '<div data-bind="kyvTabularData: $data"><div class="cards" tabindex="0"><b>1</b></div></div>');
  find('b').click();
  find('.cards').focus();
  expect(table.lockTable).toHaveBeenCalledTimes(2);
});

test('a cell shows outside its table as soon as there is one', () => {
  const errors = logLines('error');
  const rowViewModels = ko.observableArray<object>();
  const value = ko.observable(1);
  const row = { cellViewModels: ko.observableArray([{}, { source: { value } }]) };
  bind(
    { table: { rowViewModels } },
    `<b data-bind="kyvTableCell: { table: table, row: 0, cell: 1, binding: { kyvNone: 'a', text: ['source', 'value'] } }"></b>
    <i data-bind="kyvTableCell: { table: table, row: 0, binding: {} }"></i>`,
  );
  expect(find('b').textContent).toBe('');
  expect(errors).toEqual([expect.stringContaining('Invalid binding config')]);
  rowViewModels([row]);
  expect(find('b').textContent).toBe('1');
  expect(errors.at(-1)).toContain('kyvNone does not exist');
  value(2);
  expect(find('b').textContent).toBe('2');
  rowViewModels([]);
  expect(find('b').textContent, 'of a row that is gone').toBe('');
});

test.each([
  [0, '100.00%'],
  [3, '33.33%'],
  [7, '14.29%'],
])('%s even columns', (count, width) => {
  bind(
    { count },
    '<div data-bind="kyvTableColumnWidth: count"><table><tr><th></th><td></td><td></td></tr></table></div>',
  );
  expect([...document.querySelectorAll('td')].map((cell) => cell.getAttribute('style'))).toEqual([
    `width: ${Number.parseFloat(width)}%;`,
    null,
  ]);
});

test('a parameter is drawn again only when it needs another template', () => {
  const paramName = ko.observable({ visualization: 'Message', label: 'A' });
  const template = (id: string) =>
    `<script type="text/html" id="kyvParamTableRow${id}"><td class="${id}" data-bind="text: paramName().label"></td></script>`;
  bind(
    { paramName },
    `${['Default', 'Message', 'FullWidth'].map(template).join('')}<table><tr data-bind="kyvParamTableRow: ko.observable($data)"></tr></table>`,
  );
  const look = () => ({ template: find('td').className, label: find('td').textContent });
  const cell = find('td');
  expect(look()).toEqual({ template: 'Default', label: 'A' });
  paramName({ visualization: '', label: 'B' });
  expect(look()).toEqual({ template: 'Default', label: 'B' });
  expect(find('td')).toBe(cell);
  paramName({ visualization: 'message', label: 'C' });
  expect(look()).toEqual({ template: 'Message', label: 'C' });
  paramName({ visualization: 'card', label: 'D' });
  expect(find('td').className).toBe('FullWidth');
});
