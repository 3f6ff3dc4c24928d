/*
 * Checks how content adapts to the width at hand: which table columns stay, what share of a row a
 * block takes, and which cells a card shows. The tests change the viewport and then look at
 * computed styles and visible texts. Where a binding reacts to a new width with a delay, they
 * poll; where Knockout updates at once, they compare directly. Column definitions are built with
 * names from their position, so an expected list such as C2, C3 tells which of them are left.
 */
import './responsive.css';
import ko from 'knockout';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { logLines } from '#hosts/faults/logLines.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import { provideGridClasses } from './gridClasses.ts';

// Once is enough: the sheet belongs to the document and outlasts the emptied body, and a further
// call would add another.
beforeAll(provideGridClasses);
beforeEach(() => BindingsRegistry.register());

afterEach(() => {
  vi.restoreAllMocks();
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

function bind(viewModel: object, html: string): void {
  document.body.style.margin = '0';
  document.body.innerHTML = html;
  ko.applyBindings(viewModel, document.body);
}

/**
 * Leaves out what is hidden by any display: none, be it from a visible binding, a style rule or a
 * parent.
 */
const shownTexts = (selector: string) =>
  [...document.querySelectorAll(selector)]
    .filter((element) => element.checkVisibility())
    .map((element) => element.textContent?.trim());

/**
 * The record comes last, so it can replace the name and label made from the index.
 */
const createColumns = (...records: object[]) =>
  records.map((record, index) => new ColumnDefinition({ name: `C${index}`, label: `C${index}`, ...record }));

test('the least important columns leave a narrow area and come back, alike in every row', async () => {
  // C1 is invisible from the start, so its width of 50 must not count. Of the others, the highest
  // priority number leaves first: C0, then C3.
  const columns = createColumns(
    { width: 20, priority: 3 },
    { width: 50, priority: 0, visible: false },
    { width: 10, priority: 1 },
    { width: 30, priority: 2 },
  );
  const rows = ko.observableArray([['a', 'b', 'c', 'd']]);
  // The second group has the same column names and shares an id, but has other definitions, so
  // that rules reaching the wrong table would show.
  const tables = [columns, createColumns({ width: 20 }, { width: 30 }, {}, {})];
  // The table's id contains a space and a quotation mark, and hiding columns has to work with it
  // as well.
  bind(
    { tables, rows },
    `<div id="mainContent" style="height: 300px; overflow: auto" data-bind="foreach: tables">
      <div data-bind="kyvResponsiveColumns: { columnDef: $data, type: 'table', id: 'wells &quot;a' }">
        <table><thead><tr data-bind="foreach: $data"><th data-bind="text: name, visible: visible"></th></tr></thead>
          <tbody data-bind="foreach: $root.rows"><tr data-bind="foreach: $data"><td data-bind="text: $data, visible: $parents[1][$index()].visible"></td></tr></tbody>
          <tbody><tr><td colspan="4">none</td></tr></tbody></table></div>
      <div data-bind="kyvResponsiveColumns: { columnDef: $data, type: 'banner', id: 'wells' }">
        <div class="banner" data-bind="foreach: $data"><i data-bind="text: name, visible: visible"></i></div></div></div>`,
  );
  const first = '#mainContent > :first-child';
  // Between the limits 693 and 1029 lie 336 px for C0's width of 20, about 16.8 for each unit. By
  // that measure C2 alone needs some 189 px, yet it stays at 188: a table keeps its last column.
  // The widths then grow again to bring the others back.
  for (const [width, names] of [
    [1029, ['C0', 'C2', 'C3']],
    [1028, ['C2', 'C3']],
    [692, ['C2']],
    [188, ['C2']],
    [693, ['C2', 'C3']],
    [1200, ['C0', 'C2', 'C3']],
  ] as const) {
    await page.viewport(width, 600);
    await expect.poll(() => shownTexts(`${first} th`)).toEqual(names);
    expect(shownTexts('#mainContent > :nth-child(2) i')).toEqual(names);
  }
  // For a site's own rules
  expect([...document.querySelectorAll('#mainContent > div')].map(({ className }) => className)).toEqual([
    '',
    'wells',
    '',
    'wells',
  ]);
  await page.viewport(600, 600);
  await expect.poll(() => shownTexts(`${first} th`)).toEqual(['C2']);
  rows.push(['e', 'f', 'g', 'h']);
  // The new row follows without a change of width. The cell "none" is the first in its row and
  // still stays, since it spans the columns instead of belonging to the hidden C0.
  expect(shownTexts(`${first} td`)).toEqual(['c', 'g', 'none']);
  // The other table has the same name.
  expect(shownTexts('#mainContent > :nth-child(3) td')).toEqual(['a', 'e', 'none']);

  const countStyles = () => document.querySelectorAll('body > style').length;
  // One style element for each bound element, two tables and two banners; they go when their
  // elements are cleaned.
  expect(countStyles()).toBe(4);
  ko.cleanNode(document.body);
  expect(countStyles()).toBe(0);
});

test('columns of text need the room that the page’s own font takes, and tables in cells keep all of theirs', async () => {
  const columns = createColumns(...Array(8).fill({ width: 15, elementType: 'alphanumeric' }));
  bind(
    { columns },
    `<div data-bind="kyvResponsiveColumns: { columnDef: columns, type: 'table', id: 'wells' }">
      <table><tr data-bind="foreach: columns"><td><table><tr data-bind="foreach: $root.columns"><td>1</td></tr></table></td></tr></table></div>`,
  );
  // 1.4rem is 1.6 times 0.875rem, so of eight columns that just fit, 8 / 1.6 = 5 remain at nearly
  // the same width.
  for (const [fontSize, width, count] of [
    ['0.875rem', 1280, 8],
    ['0.875rem', 1200, 7],
    ['1.4rem', 1281, 5],
  ] as const) {
    document.body.style.fontSize = fontSize;
    await page.viewport(width, 600);
    // The inner cells are counted. Each outer cell that stays keeps its whole inner table of 8, so
    // five columns give 40.
    await expect.poll(() => shownTexts('td td').length).toBe(count * 8);
  }
  // The body outlives the test, and bind resets its margin but not its font size.
  document.body.style.fontSize = '';
});

test('a table outside the content area follows the width of the page', async () => {
  bind(
    { columns: createColumns({ width: 20, priority: 1 }, { width: 30, priority: 2 }) },
    `<div data-bind="kyvResponsiveColumns: { columnDef: columns, type: 'banner', id: 'wells' }">
      <div class="banner" data-bind="foreach: columns"><i data-bind="text: name"></i></div></div>`,
  );
  // There is no content area here. Measured as in the first test, both columns need about 50 ×
  // 16.8 + 21 = 861 px: 900 is enough, 600 is not.
  for (const [width, names] of [
    [900, ['C0', 'C1']],
    [600, ['C0']],
  ] as const) {
    await page.viewport(width, 600);
    await expect.poll(() => shownTexts('i')).toEqual(names);
  }
});

test('a table without a name keeps its columns', () => {
  const errors = logLines('error');
  bind({}, `<i data-bind="kyvResponsiveColumns: { columnDef: [], type: 'table', id: null }"></i>`);
  // A missing id is logged, and binding goes on without an exception.
  expect(errors).toEqual([expect.stringContaining('parameters are undefined')]);
});

// The shares run from the narrowest screen to the widest. Twelve columns become 2, 5, 7 and 12 in
// a row, as 12 × 0.2 = 2.4 is rounded to 2; one of 7 is 0.1428, cut off and not rounded up.
test.each([
  { columns: 4, span: 1, shares: [1, 0.5, 0.5, 0.25] },
  { columns: 3, span: 2, shares: [1, 1, 1, 0.6666] },
  { columns: 12, span: 1, shares: [0.5, 0.2, 0.1428, 0.0833] },
])(
  'a block of $span in $columns columns takes its share of each screen, also in a template of a site',
  async ({ columns, span, shares }) => {
    // In alphabetical order, to match the sorted class list below.
    const classes = ['lg', 'md', 'sm', 'xs'].map((size) => `col-${size}-${span}_${columns}`);
    const items = [{ columnSpan: span }, { columnSpan: 0 }];
    // At 10000 px a share of four decimals is a whole number of pixels. The second paragraph
    // starts with a grid class that must give way and one of its own that must stay.
    bind(
      { columns, items },
      `<div style="width: 10000px"><p class="${classes.join(' ')}"></p></div>
        <p class="col-md-9_9 own" data-bind="kyvResponsiveContent: { columns: columns, items: items }"></p>`,
    );
    const [block, bound] = document.querySelectorAll('p');
    expect([...(bound?.classList ?? [])].sort()).toEqual([...classes, 'own']);
    const widths = [];
    // The first is the last width of the smallest screen; the others are those at which the next
    // sizes begin.
    for (const width of [767, 768, 992, 1200]) {
      await page.viewport(width, 600);
      widths.push(Number(block?.offsetWidth) / 10_000);
    }
    expect(widths).toEqual(shares);
  },
);

// Both go beyond the twelve columns provided beforehand, so their rules are added on demand: 1600
// / 16 = 100, and a span of 13 in 6 is limited to the whole row.
test.each([
  { columns: 16, span: 1, width: 100 },
  { columns: 6, span: 13, width: 1600 },
])('a block of $span in $columns columns has its share, though no template names it', async (row) => {
  // From 1200 px on, the layout columns stand side by side in full number.
  await page.viewport(1200, 600);
  bind(
    { ...row, items: [{ columnSpan: row.span }] },
    '<div style="display: flex; width: 1600px"><p data-bind="kyvResponsiveContent: { columns: columns, items: items }"></p></div>',
  );
  expect(document.querySelector('p')?.offsetWidth).toBe(row.width);
});

test('a block that names no sections keeps the heights of its template', () => {
  bind({}, '<div data-bind="kyvResponsiveContent: { columns: 4 }"><p height="flexible"></p></div>');
  expect(document.querySelector('p')?.getAttribute('height')).toBe('flexible');
});

test('a block has room for the widest value of its parameter lists', () => {
  // Widths may be numbers or text, and a section may have no table definition.
  const items = ko.observableArray<object>([
    { height: 'flexible', tableDefinition: { columnDefinition: [{ width: 5 }, { width: '20' }] } },
    { tableDefinition: null },
  ]);
  bind(
    { items },
    `<div style="width: 900px"><div id="block" data-bind="kyvResponsiveContent: { columns: 6, items: items }, foreach: items"><p></p></div></div>`,
  );
  const block = document.getElementById('block') as HTMLElement;
  const heights = () => [...block.children].map((child) => child.getAttribute('Height'));
  // Comes from the 20, the wider of the two. The 100% keeps the block from growing out of a
  // narrower parent.
  expect(getComputedStyle(block).minWidth).toBe('min(100%, 672px)');
  expect(heights()).toEqual(['flexible', null]);
  items.shift();
  expect(getComputedStyle(block).minWidth).toBe('min(100%, 0px)');
  // Heights belong to sections, not positions: the one left over had none, though it now stands
  // first.
  expect(heights()).toEqual([null]);
});

test('a card shows four configured cells below its header; a banner shows every visible one', () => {
  // C7 is a message and C8 is invisible; both are exceptions to the count of four.
  const columns = createColumns({}, {}, {}, {}, {}, {}, {}, { visualization: 'message' }, { visible: false });
  const isConfigured = columns.map(() => ko.observable(true));
  const isBroken = ko.observable(false);
  const cells = isConfigured.map((isOn, index) => ({
    isConfigured: () => {
      if (index === 2 && isBroken()) throw new Error('Broken');
      return isOn();
    },
  }));
  bind(
    { columns, cells },
    ['cells: $root.cells', 'isBanner: true']
      .map(
        (options) => `<div data-bind="foreach: columns">
          <i data-bind="text: $index, kyvResponsiveCardCell: { index: $index, columnDef: $root.columns, ${options} }"></i></div>`,
      )
      .join(''),
  );
  const card = () => shownTexts('div:first-child i').join('');
  // C0 and C1 are left to the header. C2 to C5 are the four cells, and the message C7 comes on top
  // of them.
  expect(card()).toBe('23457');
  isConfigured[3]?.(false);
  // C3 drops out and C6 moves up, so there are four again.
  expect(card()).toBe('24567');
  isConfigured[7]?.(false);
  expect(card()).toBe('2456');
  // The banner ignores whether a cell is configured: C3 and C7 are still there, and just the
  // invisible C8 is missing.
  expect(shownTexts('div:last-child i').join('')).toBe('01234567');
  expect(document.querySelectorAll('[data-visualization="message"]')).toHaveLength(2);
  isBroken(true);
  isConfigured[4]?.(false);
  // C2 now throws when asked and is shown as if configured. With C3 and C4 off, C5 and C6 are the
  // others left.
  expect(card(), 'also one that can’t tell').toBe('256');
});
