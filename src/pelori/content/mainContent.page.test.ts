/*
 * Runs the whole display, with its templates, view models and shapes, against a double of the
 * server and compares the text an operator can read. A test navigates to a point, answers the
 * request for the view, then answers the requests for table rows that follow from it. One composer
 * and one server serve all tests, so each view replaces the one before it, also across tests. That
 * is how the tests see which sections go on, which end, and in what order the server hears of it.
 */
import ko from 'knockout';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import display from '#pelori/app/display.html?raw';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';
import banner from '#pelori/tables/banner.html?raw';
import cardList from '#pelori/tables/cardList.html?raw';
import pagination from '#pelori/tables/pagination.html?raw';
import parameterList from '#pelori/tables/parameterList.html?raw';
import sortControl from '#pelori/tables/sortControl.html?raw';
import tableSections from '#pelori/tables/tableSections.html?raw';
import { ComposerViewModel } from '#pelori/views/ComposerViewModel.ts';
import contentSections from './contentSections.html?raw';
import frame from './frame.html?raw';
import mainContent from './mainContent.html?raw';

let server: ServerDataDouble;
let composer: ComposerViewModel;

beforeAll(() => {
  server = new ServerDataDouble();
  BindingsRegistry.register();
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  // Knockout looks templates up by their id in the document, so they must be in place before the
  // composer is bound.
  document.body.innerHTML = [
    display,
    frame,
    mainContent,
    contentSections,
    tableSections,
    cardList,
    sortControl,
    pagination,
    parameterList,
    banner,
  ].join('');
  composer = new ComposerViewModel();
  ko.applyBindings(composer);
});
afterAll(() => {
  // Ends the last view while its bindings still exist; the page is taken apart after that.
  composer.clearView();
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

const columns = (...labels: string[]) =>
  labels.map((label) => ({ name: label, label, elementType: 'alphanumeric' }));

/**
 * Shapes are loaded while the test runs, so the text may take longer to appear than a poll waits
 * by default.
 */
const SHAPES_LOAD = { timeout: 10_000 };

/** What an operator reads in the display. */
const seen = () =>
  expect.poll(() => {
    // biome-ignore lint/performance/useDomNodeTextContent: what is hidden doesn't count
    const text = document.querySelector<HTMLElement>('#mainContent')?.innerText;
    // Line breaks and indents of the layout become single spaces, so that expected texts fit on
    // one line.
    return text?.split(/\s+/).join(' ').trim();
  }, SHAPES_LOAD);

/** Lets the server show a view, and opens each of its tables with one row of numbers. */
function show(pointName: string, pageParts: object[], rows: Record<string, number[]>, context = {}): void {
  // Has to come first: this raises the request that the reply below answers. The tables ask for
  // their cursors only once the definition is there.
  composer.navigateTo({ point: pointName });
  const viewContext = { pointName, ...context };
  server.replyTo('getViewDefinition')(`View ${pointName}`, { viewContext, pageParts });
  for (const [table, values] of Object.entries(rows)) {
    // The cursor's id names table and point, such as "Cursor Pumps Area1", so a later
    // destroyCursor shows whose it was.
    replyTo('createTableCursor', table)(`Cursor ${table} ${pointName}`, rowOf(values));
  }
}

function replyTo(operation: string, table: string): (...reply: unknown[]) => void {
  // The last match, because tables of the same name in earlier views have sent the same request.
  const request = server.calls.findLast(([name, id]) => name === operation && id === table);
  // A call ends with its callback. Without a matching call this is undefined, and the test stops
  // where it tries to reply.
  return request?.at(-1) as () => void;
}

/** An update with one row of numbers, or with none. */
function rowOf(values: number[]): object {
  const cells = values.map((data) => ({ source: { quality: 0x2c0, value: { data } } }));
  // The total stays 1 even when no row comes along.
  return { totalRows: 1, rows: cells.length ? [{ index: 0, completeData: true, cells }] : [] };
}

const table = {
  type: 'tabular',
  name: 'Pumps',
  label: 'Pumps',
  expanded: true,
  hideRowCountSelection: true,
  hideRowLock: true,
  columnDefinition: columns('Flow'),
  footer: { type: 'footer', name: 'Totals', columnDefinition: columns('Total') },
};
const keyValues = [...columns('Name'), { name: 'Level', label: 'Level', elementType: 'slimbannervalue' }];
const keys = { type: 'banner', name: 'Key', columnDefinition: keyValues };
const limits = {
  type: 'parameters',
  name: 'Limits',
  label: 'Limits',
  expanded: true,
  columnDefinition: columns('High'),
};

test('shows the sections one below the other under the banners, and ends them before the next view', async () => {
  show('Area1', [table, keys], { Key: [1, 2], Pumps: [3], Totals: [4] });
  // The banner stands first although the view lists the table before it, and the totals follow
  // directly under their table.
  await seen().toBe('Summary 1.00 Level 2.00 Pumps (1) Flow 3.00 4.00');

  server.takeRequests();
  show('Area2', [table], { Pumps: [6], Totals: [7] });
  const requests = server.takeRequests().map(([operation, id]) => `${operation} ${id}`);
  // The old view and its cursors end before the new ones are created, as both views use the same
  // table names. A footer goes before the table it belongs to. The first request is left out of
  // the comparison.
  expect(requests.slice(1)).toEqual([
    'destroyView View Area1',
    'destroyCursor Cursor Key Area1',
    'destroyCursor Cursor Totals Area1',
    'destroyCursor Cursor Pumps Area1',
    'createTableCursor Pumps',
    'createTableCursor Totals',
  ]);
  await seen().toBe('Pumps (1) Flow 6.00 7.00');
});

test('under a table that goes on with the next asset stand the totals of that asset', async () => {
  // With this context and an asset as point, the table goes on in the next view instead of being
  // built anew.
  const kept = { ...table, context: { type: 'Pump' } };
  const asset = { pointType: 'asset' };
  show('Area1', [kept], { Pumps: [3], Totals: [4] }, asset);
  await seen().toBe('Pumps (1) Flow 3.00 4.00');
  // Another name and a second column, so that the expected 7.00 and 8.00 can't come from the
  // totals of Area1.
  const footer = { ...table.footer, name: 'Totals 2', columnDefinition: columns('Total', 'Mean') };
  show('Area2', [{ ...kept, footer }], { 'Totals 2': [7, 8] }, asset);
  // The table has kept its cursor, so its new row answers an update, while the new totals needed a
  // cursor of their own.
  server.replyTo('updateTableCursor')(rowOf([6]));
  await seen().toBe('Pumps (1) Flow 6.00 7.00 8.00');
  expect(server.takeRequests()).toContainEqual(['destroyCursor', 'Cursor Totals Area1']);
});

test('totals are there only while they follow the plant', async () => {
  // The filter is named in the definition so that a shortcut can choose it below.
  const filtered = { ...table, context: { type: 'Pump' }, configuredFilters: [{ name: 'Running' }] };
  const asset = { pointType: 'asset' };
  show('Area1', [filtered], { Pumps: [3], Totals: [4] }, asset);
  await seen().toBe('Pumps (1) Flow 3.00 4.00');
  const choose = (command: object) => bus.publish(Constants.TOPIC_FILTER_SHORTCUT, { command } as never);
  const answer = (id: string, ...values: number[]) => replyTo('updateTableCursor', id)(rowOf(values));
  choose({ ownerName: 'Pumps', name: 'Running' });
  answer('Pumps', 5);
  // An answer without a row: totals of all rows don't stand under some of them.
  answer('Totals');
  await seen().toBe('Pumps (1) Flow 5.00');
  // The filter is still active, so showFooter creates the new footer with a hidden state. It asks
  // for its cursor all the same, and an empty answer serves.
  show('Area2', [filtered], { Totals: [] }, asset);
  answer('Pumps', 6);
  await seen().toBe('Pumps (1) Flow 6.00');
  choose({ isReset: true });
  answer('Pumps', 7);
  // After the reset the footer that started hidden asks again and gets its row, 8.
  answer('Totals', 8);
  await seen().toBe('Pumps (1) Flow 7.00 8.00');
});

test('puts an equipment’s parameters above what is related to it', async () => {
  const related = { ...table, type: 'relationshipsTable' };
  const context = { pointType: 'Equipment', relatedLabel: 'Related' };
  // Watches without replacing, so errors are still logged as usual.
  const error = vi.spyOn(PeloriFunctionalLogger, 'error');
  const menu = { type: 'menu', name: 'Lists' };
  show('P1', [related, keys, menu, limits], { Key: [1, 2], Pumps: [3], Totals: [4], Limits: [5] }, context);
  // The order differs from that of the parts: banner, parameters, then the related table under its
  // label. The menu adds no text.
  await seen().toBe(
    'Summary 1.00 Level 2.00 Limits (1) Parameter Value High 5.00 Related Pumps (1) Flow 3.00 4.00',
  );
  const list = document.querySelector('.parameterList');
  show('P2', [{ ...limits, columnSpan: 2, height: 'flexible' }], { Limits: [6] }, context);
  await seen().toBe('Limits (1) Parameter Value High 6.00');
  // The same element, not merely an equal one: the parameter list goes on from P1 to P2.
  expect(document.querySelector('.parameterList')).toBe(list);
  // Attribute names in HTML ignore case, so this reads the same attribute as "height".
  expect(list?.getAttribute('Height')).toBe('flexible');
  // The part's span of 2 reaches the block around the list, in a layout of four columns.
  expect(list?.parentElement?.classList).toContain('col-lg-2_4');
  expect(error).not.toHaveBeenCalled();
});

test('shows another display in a frame, unless frames are hidden', () => {
  const address = `${location.origin}/frame`;
  const addressInFrame = (hideFrameViews: boolean) => {
    // Set before the view is shown, since it decides what is drawn.
    EquipmentAppOptions.hideFrameViews = hideFrameViews;
    show('P1', [{ type: 'frame', url: address }], {});
    return document.querySelector('iframe')?.getAttribute('src');
  };
  expect(addressInFrame(false)).toBe(`${address}?CurrentPoint=P1`);
  // Undefined means that there is no iframe; one without an address would give null.
  expect(addressInFrame(true)).toBeUndefined();
});

test('a display of which nothing can be drawn is reported, and the next one is drawn again', async () => {
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  const notices = () =>
    composer.globalViewModels.notificationZoneViewModel.notifications().map(({ title }) => title);
  const template = document.getElementById('kyvLinearMainContentViewTemplate') as HTMLElement;
  show('Pump', [limits], { Limits: [1] }, { pointType: 'equipment' });
  // Without its id, Knockout can't find the template and drawing fails. An equipment view is on
  // display meanwhile.
  template.id = '';
  for (const area of ['Area1', 'Area2']) {
    show(area, [table], {}, { pointType: 'asset' });
    // Exactly one notice, for the current area: the second failure replaces the notice of the
    // first.
    expect(notices()).toEqual([`${area} cannot be shown`]);
    // A failed view must not leave the operator waiting.
    expect(composer.feedback.isWaiting()).toBe(false);
  }
  expect(exception).toHaveBeenCalled();
  template.id = 'kyvLinearMainContentViewTemplate';
  show('Area3', [table], { Pumps: [3], Totals: [4] }, { pointType: 'asset' });
  // A view that can be drawn takes the notice away.
  expect(notices()).toEqual([]);
  await seen().toBe('Pumps (1) Flow 3.00 4.00');
});
