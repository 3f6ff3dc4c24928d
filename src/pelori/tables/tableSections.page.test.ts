import '#pelori/app/sysEquipmentDark.css';
import ko from 'knockout';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PageStation } from '#hosts/server/PageStation.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { ComposerViewModelSelector } from '#pelori/content/ComposerViewModelSelector.ts';
import { CorvaneServicesProxy } from '#pelori/data/CorvaneServicesProxy.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import elementPlaceholders from '#pelori/elements/elementPlaceholders.html?raw';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
import cardList from './cardList.html?raw';
import pagination from './pagination.html?raw';
import sortControl from './sortControl.html?raw';
import type { TabularViewModel } from './TabularViewModel.ts';
import tableSections from './tableSections.html?raw';

const SECTIONS =
  '<main id="mainContent" class="scrollArea" data-bind="foreach: sections"><!-- ko template: VIEW_TEMPLATE_NAME --><!-- /ko --></main>';

/** A busy machine takes its time. */
const eventually = (assertion: () => unknown) => vi.waitFor(assertion, 10_000);

let station: PageStation;
let library: GRPCWebCorvaneServicesPelori;
const sections = ko.observableArray<TabularViewModel>();
const subscriptions: BusSubscription[] = [];

beforeAll(() => {
  BindingsRegistry.register();
  ComposerViewModelSelector.register();
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  document.body.innerHTML = [
    elementPlaceholders,
    cardList,
    pagination,
    sortControl,
    tableSections,
    SECTIONS,
  ].join('');
  ko.applyBindings({ sections }, find('main'));
});

beforeEach(async () => {
  station = await PageStation.start();
  EquipmentAppOptions.corvaneServicesUrl = `${station.url}/station/data`;
  EquipmentAppOptions.sessionInfoUrl = `${station.url}/station/auth/sessioninfo`;
  library = new GRPCWebCorvaneServicesPelori();
  const proxy = new CorvaneServicesProxy(library);
  vi.spyOn(ServerDataProvider, 'proxy').mockReturnValue(proxy);
  await eventually(() => expect(proxy.isLoaded()).toBe(true));
});

afterEach(async () => {
  vi.useRealTimers();
  for (const subscription of subscriptions.splice(0)) subscription.dispose();
  for (const section of sections.removeAll()) section.destroy();
  library.dispose();
  await station.stop();
  vi.restoreAllMocks();
});

/** Of the columns; the last one can't be seen. */
let elementTypes = ['alarmicon', 'link', 'alphanumeric', 'alphanumeric'];

const LINK = { action: 'NavigateInternal', context: { point: 'P1' } };

/** Shows a section whose cursor brings these updates, each as soon as the one before is there. */
async function open(type: string, ...updates: object[]): Promise<TabularViewModel> {
  const replies = updates.map((updateInfo) => ({
    type: 'CursorUpdate',
    fields: { cursorId: 'c1', updateInfo },
  }));
  await station.play({ answers: { 'EquipmentManager::CreateTableCursor::CreateCursorRequest': replies } });
  const section = ComposerViewModelSelector.createViewModel(type) as TabularViewModel;
  const columnDefinition = elementTypes.map((elementType, index) => ({
    name: `c${index}`,
    label: `Label ${index}`,
    elementType,
    visible: index < 3,
  }));
  section.initialise({ name: type, label: 'Pumps', context: {}, expanded: 'true', columnDefinition });
  sections.push(section);
  return section;
}

/** Rows of a pump with its flow. */
const update = (sequenceNo: number, flows: number[], fields: object = {}) => ({
  sequenceNo,
  updateId: 0,
  totalRows: flows.length,
  ...fields,
  rows: flows.map((flow, index) => ({
    index,
    completeData: true,
    icon: index ? '$hidden' : 'pump.png',
    cells: [
      { source: { quality: 0x2c0, mostImportantAlarm: 1856 } },
      {
        source: { point: 'P1', quality: 0x2c0, securityLevel: 0, value: { data: `Pump ${index}` } },
        command: LINK,
      },
      {
        source: { point: 'P1', param: 'PV', quality: 0x3c0, value: { data: flow } },
        behavior: { enableParameterView: false },
      },
      { source: { quality: 0x2c0, value: { data: 99 } } },
    ],
  })),
});
const change = (sequenceNo: number, ...flows: number[]) => ({
  ...update(sequenceNo, flows),
  rows: flows.map((flow, index) => ({
    index,
    completeData: false,
    cells: [{}, {}, { source: { value: { data: flow } } }, {}],
  })),
});

const find = (selector: string) => document.querySelector(selector) as HTMLElement;
const isShown = (selector: string) => find(selector)?.checkVisibility() ?? false;
const fields = () => [...document.querySelectorAll<HTMLInputElement>('zk-alpha input')];
const flows = () =>
  fields()
    .filter((field) => field.checkVisibility())
    .map(({ value }) => Number(value));

/** What stands around the values of a section. */
const look = () => ({
  isThere: isShown('.tableSection'),
  hasPageBar: isShown('.paginationControl'),
  saysPaused: isShown('.paused'),
  isHeld: isShown('.tableContainer.held'),
  isOutdated: isShown('.outdated'),
  isLoading: isShown('.loadingIndicator'),
  offersToTryAgain: isShown('.notLive button'),
});

/** The points to which clicks lead. */
function followClicks(): unknown[] {
  const points: unknown[] = [];
  subscriptions.push(
    bus.subscribe('command.NavigateInternal', ({ bindingParameters }) => {
      points.push(ko.unwrap(bindingParameters?.point));
    }),
  );
  return points;
}

test('updates that overtake each other on their way are shown in their order', async () => {
  await open('tabular', update(65534, [1, 2]), change(0, 5, 6), change(65535, 3, 4));
  await eventually(() => expect(flows()).toEqual([5, 6]));
  const headings = [...document.querySelectorAll('.mainTable th')].filter((cell) => cell.checkVisibility());
  expect(headings.map((cell) => cell.textContent?.trim())).toEqual(['Label 0', 'Label 1', 'Label 2']);
});

test('no digit is cut off where a column has no room for the common place of its numbers', async () => {
  const number = { source: { quality: 0x2c0, presentationType: 0 } };
  await open('tabular', update(0, [1234.5]), {
    ...change(1, 0),
    rows: [{ index: 0, completeData: false, cells: [{}, {}, number, {}] }],
  });
  await vi.waitFor(() => expect(isShown('td .value')).toBe(true), 10_000);
  const cell = find('td:has(.value)');
  cell.style.setProperty('--number-width', '12em');
  const overflow = () => find('td .value').getBoundingClientRect().right - cell.getBoundingClientRect().right;
  expect(overflow()).toBeGreaterThan(0);
  find('main').style.width = '20rem';
  await vi.waitFor(() => expect(overflow()).toBeLessThan(0), 10_000);
  find('main').style.width = '';
});

test('in a wide window a number stands in its element, and what a site places in a cell in that cell', async () => {
  await page.viewport(1000, 700);
  const bad = { source: { quality: 0x20c, presentationType: 0 } };
  await open('tabular', update(0, [1234.5]), {
    ...change(1, 0),
    rows: [{ index: 0, completeData: false, cells: [{}, {}, bad, {}] }],
  });
  await eventually(() => expect(find('.mainTable .value.short')?.textContent).toBe('1234.50'));
  const text = document.createRange();
  text.selectNodeContents(find('.mainTable .value.short'));
  const [number, ground] = [text, find('.mainTable .read-only-container')].map((it) =>
    it.getBoundingClientRect(),
  );
  expect(number?.left).toBeGreaterThanOrEqual(ground?.left ?? Number.NaN);
  expect(number?.right).toBeLessThanOrEqual(ground?.right ?? Number.NaN);

  const mark = document.createElement('i');
  mark.style.cssText = 'position: absolute; inset: 0; z-index: 1';
  const cell = find('.mainTable td:nth-child(2)');
  cell.append(mark);
  const { left, right, top } = mark.getBoundingClientRect();
  expect(right).toBeCloseTo(cell.getBoundingClientRect().right, 0);
  const notice = document.createElement('p');
  notice.style.cssText = 'position: absolute; inset: 0; z-index: 1';
  find('.tableContainer').prepend(notice);
  expect(document.elementFromPoint(left + 5, top + 5)).toBe(notice);
  await page.viewport(414, 896);
});

test('every row’s numbers stay whole in a narrow column, below its heading, also one that grows', async () => {
  const row = (index: number, type: number, data: unknown) => ({
    index,
    completeData: false,
    cells: [{}, {}, { source: { quality: 0x2c0, presentationType: type, value: { data } } }, {}],
  });
  await open('tabular', update(0, [0, 0]), {
    ...change(1, 0),
    rows: [row(0, 12, 'off'), row(1, 0, 10234.56)],
  });
  const boxOf = (selector: string) => {
    const text = document.createRange();
    text.selectNodeContents(find(selector));
    return text.getBoundingClientRect();
  };
  const NUMBER = 'tr:nth-child(2) .presentation-type-numeric .value';
  await eventually(() => expect(find(NUMBER)?.textContent).toBe('10234.56'));
  const look = () => {
    const [cell, number] = [find('tr:nth-child(2) td:has(.value)').getBoundingClientRect(), boxOf(NUMBER)];
    return {
      isWhole: number.left >= cell.left && number.right <= cell.right && number.height < 25,
      isBelowHeading: Math.abs(boxOf('.mainTable th:nth-child(3) .tableLabel').right - number.right) < 2,
    };
  };
  await eventually(() => expect(look()).toEqual({ isWhole: true, isBelowHeading: true }));
  find('main').style.width = '21rem';
  await eventually(() => expect(look()).toEqual({ isWhole: true, isBelowHeading: true }));

  find('main').style.width = '28rem';
  await eventually(() => expect(find('.mainTable').classList).not.toContain('narrow'));
  sections()[0]
    ?.rowViewModels()[1]
    ?.onDataUpdate(row(1, 0, 123456789012.34));
  await eventually(() => expect(find('.mainTable').classList).toContain('narrow'));
  expect(look()).toEqual({ isWhole: true, isBelowHeading: true });
  find('main').style.width = '';
});

/** A row whose number has units. */
const measured = (index: number, data: number | null, quality = 0x2c0, units = 'm3/h') => ({
  index,
  completeData: false,
  cells: [{}, {}, { source: { quality, presentationType: 0, value: { data }, units } }, {}],
});

/** Where the last digit of each number in the third column ends. */
const numberEnds = () =>
  [...document.querySelectorAll('td:nth-child(3) .value')].map((value) => {
    const field = value.closest('.editable')?.querySelector('input');
    if (field) {
      return field.getBoundingClientRect().right - Number.parseFloat(getComputedStyle(field).paddingRight);
    }
    const text = document.createRange();
    text.selectNodeContents(value);
    return text.getBoundingClientRect().right;
  });

test.each([0, 1, 2, 3])(
  'numbers with %i decimals are whole and below each other, also in fields',
  async (decimals) => {
    const format = { numericDisplayFormat: `%.${decimals}f` };
    const rows = [
      measured(0, 12.5, 0x2c0, '% of range'),
      measured(1, -12345678.5),
      measured(2, 1.5, 0x3c0, '%'),
      measured(3, decimals === 3 ? 12345678.5 : 123456789.5, 0x3c0),
    ];
    for (const { cells } of rows) Object.assign(cells[2] ?? {}, { format });
    await open('tabular', update(0, [0, 0, 0, 0]), { ...change(1, 0), rows });
    const cutOff = () => fields().filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
    for (const width of ['60rem', '32rem', '26rem', '24rem']) {
      find('main').style.width = width;
      await eventually(() => {
        expect(find('tr:nth-child(4) input')?.checkVisibility()).toBe(true);
        expect(Math.max(...numberEnds()) - Math.min(...numberEnds()), width).toBeLessThan(3);
        expect(cutOff(), width).toEqual([]);
      });
    }
    find('main').style.width = '';
  },
);

test.each([
  { elementType: 'alphaled', names: ['alpha', 'led', 'almenable'] },
  { elementType: 'extCheckedAlpha', names: ['alpha', 'check'] },
  { elementType: 'indaltnd', names: ['bar', 'arrow', 'alpha', 'plot1'] },
])('a number in an $elementType is in one line, with its units once, in any column', async (element) => {
  await page.viewport(1000, 700);
  const [icon = '', link = '', , last = ''] = elementTypes;
  elementTypes = [icon, link, element.elementType, last];
  const value = { source: { quality: 0x2c0, presentationType: 0, units: 'kPa', value: { data: 1234.5 } } };
  const cell = Object.fromEntries(element.names.map((name) => [name, value]));
  await open('tabular', {
    ...update(0, [0]),
    rows: [{ index: 0, completeData: true, cells: [{}, {}, cell, {}] }],
  });
  await eventually(() => expect(find('td .value')?.textContent).toBe('1234.50'));
  const text = document.createRange();
  text.selectNodeContents(find('td .value'));
  const faults = [];
  for (let width = 300; width < 700; width += 25) {
    find('main').style.width = `${width}px`;
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    const { right, height } = text.getBoundingClientRect();
    const cell = find('td:nth-child(3)');
    const isWhole = right <= cell.getBoundingClientRect().right && height < 25;
    const units = [...cell.querySelectorAll('span')].filter(
      (part) => part.textContent === 'kPa' && part.checkVisibility(),
    );
    // A column without room isn't there at all.
    if (height > 0 && !(isWhole && units.length === 1)) faults.push(width);
  }
  find('main').style.width = '';
  elementTypes = [icon, link, last, last];
  await page.viewport(414, 896);
  expect(faults).toEqual([]);
});

test.each([2, 3])('a long word over column %i covers no other, nor scrolls its table', async (column) => {
  await page.viewport(1000, 700);
  await open('tabular', update(0, [0]), { ...change(1, 0), rows: [measured(0, 12.5)] });
  await eventually(() => expect(find('.mainTable th.ofNumbers')).not.toBeNull());
  const heading = find(`.mainTable th:nth-child(${column})`);
  const label = heading.querySelector('.tableLabel') as HTMLElement;
  label.textContent = 'Hydrodesulphurisation';
  find('main').style.width = '28rem';
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  const { scrollWidth, clientWidth } = find('.tableContainer');
  const room = heading.getBoundingClientRect().right - label.getBoundingClientRect().right;
  find('main').style.width = '';
  await page.viewport(414, 896);
  expect(scrollWidth).toBe(clientWidth);
  expect(room).toBeGreaterThanOrEqual(0);
});

test('units that have no room beside their number stand below its end', async () => {
  await open('tabular', update(0, [0, 0]), {
    ...change(1, 0),
    rows: [measured(0, 12.5, 0x2c0, 'mbar abs'), measured(1, 12.5, 0x3c0, 'mbar abs')],
  });
  const partsOf = (selector: string) =>
    [...document.querySelectorAll(`td:nth-child(3) ${selector}`)]
      .filter((part) => part.checkVisibility())
      .map((part) => part.getBoundingClientRect());
  for (const width of [1000, 414]) {
    await page.viewport(width, 896);
    find('main').style.width = '28rem';
    await eventually(() => {
      const units = partsOf(':is(.units, .input-units)');
      const numbers = partsOf(':is(.value, input)');
      expect(units).toHaveLength(2);
      expect(units.every(({ top }, row) => top > (numbers[row]?.bottom ?? top) - 5)).toBe(true);
      expect(units.every(({ right }, row) => right > (numberEnds()[row] ?? right) - 2)).toBe(true);
    });
  }
  find('main').style.width = '';
});

test('a number that goes, or becomes shorter, moves nothing in its column', async () => {
  await open('tabular', update(0, [0, 0]), {
    ...change(1, 0),
    rows: [measured(0, 12.5), measured(1, -123456789.5)],
  });
  const places = () =>
    [...document.querySelectorAll('td:nth-child(3) .units')].map(
      (units) => units.getBoundingClientRect().left,
    );
  await eventually(() => {
    expect(find('tr:nth-child(2) .value').textContent).toBe('-123456789.50');
    expect(places()[0]).toBeCloseTo(places()[1] ?? 0);
  });
  const before = places();
  const [first, second] = sections()[0]?.rowViewModels() ?? [];
  first?.onDataUpdate(measured(0, null));
  second?.onDataUpdate(measured(1, 5));
  find('.mainTable tbody tr').style.height = '5rem';
  await eventually(() => expect(find('tr:nth-child(2) .value').textContent).toBe('5.00'));
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  expect(places()).toEqual(before);
  const table = find('.mainTable');
  table.style.display = 'none';
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  table.style.display = '';
  expect(places(), 'when it is shown again').toEqual(before);
});

test('a number that leads to its trend is underlined under the pointer', async () => {
  await page.viewport(1000, 700);
  const { rows, ...fields } = change(1, 0);
  const cell = { source: { quality: 0x2c0, presentationType: 0 }, behavior: { enableParameterView: true } };
  await open('tabular', update(0, [1234.5]), {
    ...fields,
    rows: [{ ...rows[0], cells: [{}, {}, cell, {}] }],
  });
  await eventually(() => expect(isShown('.parameterView .value.short')).toBe(true));
  await userEvent.hover(find('.parameterView .units').parentElement as HTMLElement);
  expect(getComputedStyle(find('.parameterView .value')).textDecorationLine).toBe('underline');
  await userEvent.unhover(find('.parameterView'));
  await page.viewport(414, 896);
});

test('a click on a row holds the rows, a link only leads on, and a lock without an answer can be undone', async () => {
  await station.play({ answers: { 'EquipmentManager::SetTableLockedState::LockTableRequest': [] } });
  await open('tabular', update(0, [1, 2]));
  await eventually(() => expect(flows()).toEqual([1, 2]));
  const points = followClicks();
  await userEvent.click(find('.mainTable tbody td:nth-child(2) span'));
  expect(points).toEqual(['P1']);
  expect(look()).toMatchObject({ saysPaused: false });

  await userEvent.click(find('.mainTable tbody td'));
  expect(look()).toMatchObject({ saysPaused: true, isHeld: true });
  await userEvent.click(find('.pauseResume button'));
  expect(look()).toMatchObject({ saysPaused: false, isHeld: false });
  await eventually(() => expect(isShown('.outdated')).toBe(false));
  const locks = (await station.play()).filter(({ type }) => type === 'LockTableRequest');
  expect(locks.map(({ fields }) => [fields.cursorId, fields.updateId])).toEqual([['c1', 0]]);
});

test('a table that heard nothing for 20 s looks old and offers to try again', async () => {
  await page.viewport(1000, 600);
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  await open('tabular', update(0, [1, 2]));
  await eventually(() => expect(flows()).toEqual([1, 2]));
  const rowTop = () => find('.mainTable tbody').getBoundingClientRect().top;
  const top = rowTop();
  const notice = () => [...find('.notLive').children].map(({ textContent }) => textContent);
  expect(notice()).toEqual(['']);
  expect(look()).toMatchObject({ isOutdated: false });
  vi.advanceTimersByTime(35_000);
  expect(notice()).toEqual(['Not live', 'Last updated 35 seconds ago', 'Try again']);
  expect(rowTop(), 'no row moves under the pointer').toBe(top);
  expect(look()).toMatchObject({ isOutdated: true });
  const inner = document.createElement('table');
  find('.mainTable td').append(inner);
  expect(getComputedStyle(inner.createTBody()).opacity, 'a table within a value is dimmed with it').toBe('1');
  expect(flows()).toEqual([1, 2]);
  find('main').style.width = '16rem';
  const boxes = () =>
    ['.title', '.notLive', 'section'].map((part) => find(part).getBoundingClientRect()) as [
      title: DOMRect,
      notice: DOMRect,
      section: DOMRect,
    ];
  const [title, narrow, section] = boxes();
  expect(title.right <= narrow.left || title.bottom <= narrow.top, 'the title stays readable').toBe(true);
  expect(narrow.left).toBeGreaterThanOrEqual(section.left);
  find('.sectionHeader').click();
  await eventually(() => expect(isShown('.mainTable')).toBe(false));
  const [, closed, line] = boxes();
  expect(closed.bottom).toBeLessThanOrEqual(line.bottom);
  find('.sectionHeader').click();
  find('main').style.width = '';
  vi.useRealTimers();
  await userEvent.click(find('.notLive button'));
  await eventually(() => expect(isShown('.outdated')).toBe(false));
  expect(look()).toMatchObject({ offersToTryAgain: false });
});

test('a section that got no answer at all says so after 20 s', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  for (const type of ['tabular', 'card']) {
    const section = await open(type);
    vi.advanceTimersByTime(20_000);
    expect(look()).toMatchObject({ offersToTryAgain: true, isLoading: false });
    sections.remove(section);
    section.destroy();
  }
});

test('a browser’s narrow window offers all pages in one line', async () => {
  await page.viewport(360, 600);
  await open('tabular', update(0, [1, 2], { totalRows: 90 }));
  await eventually(() => expect(flows()).toEqual([1, 2]));
  const buttons = [...document.querySelectorAll('.paginationControl > button')];
  expect(buttons.filter((button) => button.checkVisibility({ visibilityProperty: true }))).toHaveLength(9);
  expect(new Set(buttons.map((button) => button.getBoundingClientRect().top)).size).toBe(1);
});

test('a card leads to its equipment, but not from a field in it', async () => {
  await open('card', update(0, [1, 2]));
  await eventually(() => expect(flows()).toEqual([1, 2]));
  const alarms = [...document.querySelectorAll('.cardAlarm')].map((alarm) => alarm.checkVisibility());
  expect(alarms, 'of the two cards').toEqual([true, false]);
  const points = followClicks();
  await userEvent.click(find('.cardBody input'));
  expect(points).toEqual([]);
  await userEvent.click(find('.card'), { position: { x: 5, y: 5 } });
  expect(points).toEqual(['P1']);
});

test('an empty table is not there unless it is filtered, an empty list of cards says so', async () => {
  const table = await open('tabular', update(0, []));
  await open('card', update(0, []));
  await eventually(() => expect(isShown('.emptyCard span')).toBe(true));
  expect(look()).toMatchObject({ isThere: false, hasPageBar: false });
  table.activeFilters(['InAlarm']);
  expect(find('.tableSection').checkVisibility({ visibilityProperty: true })).toBe(true);
  expect(isShown('.mainTable tbody + tbody span'), 'which says so').toBe(true);
  expect(isShown('.tableSection .pauseResume')).toBe(false);
});

test.each(['tabular', 'card'])(
  'an element that fails in one row takes nothing else of a %s along',
  async (type) => {
    vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
    ShapeRegistry.addShape('nameplate', {
      init: () => true,
      getViewTemplates: () => ({
        nameplate: `<u data-bind="template: source.value() === 'Pump 1' ? 'missing' : 'plate'"></u>`,
        plate: '<!-- ko text: source.value --><!-- /ko -->',
      }),
      createViewModel: () => 'PointParamViewModel',
    });
    const [icon = '', , ...values] = elementTypes;
    elementTypes = [icon, 'nameplate', ...values];
    await open(type, update(0, [1, 2, 3]), change(1, 4, 5, 6));
    await eventually(() => expect(flows()).toEqual([4, 5, 6]));
    const names = [...document.querySelectorAll('u')].filter((name) => name.checkVisibility());
    expect(names.map(({ textContent }) => textContent?.trim())).toEqual(['Pump 0', '---', 'Pump 2']);
  },
);

test('in a card, a number without room stays in one line, where it can’t read as two', async () => {
  const number = { source: { quality: 0x2c0, presentationType: 0 } };
  await open('card', update(0, [-1234567890.5]), {
    ...change(1, 0),
    rows: [{ index: 0, completeData: false, cells: [{}, {}, number, {}] }],
  });
  await vi.waitFor(() => expect(isShown('.cardBody .value')).toBe(true), 10_000);
  find('.cardBody').style.width = '10rem';
  expect(find('.cardBody .value').getClientRects()).toHaveLength(1);
});

test('a value whose element can’t be loaded is seen to be missing, in a card, too', async () => {
  elementTypes = ['alarmicon', 'link', 'gone'];
  await open('card', update(0, [1]));
  await eventually(() => expect(isShown('.cardBody .invalidElement')).toBe(true));
});

test.each([
  ['100%', 'beside'],
  ['200%', 'below'],
])('with text at %s, the values of a narrow list stand %s their names', (textSize, place) => {
  const list = document.createElement('section');
  list.className = 'collapsibleSection parameterList';
  const row = (value: string) => `<tr><th>Flow</th><td><div class="bulletChart">
    <div class="flexContainerHorizontal"><b class="actualValue">${value}</b><i class="flexible"></i></div></div></td></tr>`;
  list.innerHTML = `<div class="content"><div class="loadingIndicator">Processing</div><table>
    <thead><tr><th>Parameter</th></tr></thead><tbody>${row('1.00')}${row('1000.00')}</tbody></table></div>`;
  list.style.width = '15rem';
  document.body.append(list);
  document.documentElement.style.fontSize = textSize;
  const boxes = (selector: string) =>
    Array.from(list.querySelectorAll(selector), (element) => element.getBoundingClientRect());
  const [name, value] = boxes('tbody :is(th, td)');
  const [bar, nextBar] = boxes('.flexible');
  list.querySelector('tbody')?.replaceChildren();
  const [content, notice] = boxes('.content, .loadingIndicator');
  document.documentElement.style.fontSize = '';
  list.remove();
  expect(name?.top === value?.top ? 'beside' : 'below').toBe(place);
  expect(bar?.width, 'the length of a bar beside a longer number').toBe(nextBar?.width);
  expect(notice?.bottom, 'the notice of a list that is empty').toBeLessThanOrEqual(content?.bottom ?? 0);
});
