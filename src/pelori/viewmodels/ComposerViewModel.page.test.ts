/*
 * Renders whole views from the real templates in a page and compares the text an operator would
 * read. The server double records what the page requests, and the test answers by calling the
 * recorded callbacks. Page, composer and server are set up once, so a second view replaces the
 * first in the same document.
 */
import ko from 'knockout';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { BindingsRegistry } from '#pelori/bindings/BindingsRegistry.ts';
import { ServerDataDouble } from '#pelori/ServerDataDouble.ts';
import { ShapeRegistry } from '#pelori/ShapeRegistry.ts';
import { ShapeLoader } from '#pelori/shapes/ShapeLoader.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';
import banner from '#pelori/templates/banner.html?raw';
import cardList from '#pelori/templates/cardList.html?raw';
import equipmentPage from '#pelori/templates/equipmentPage.html?raw';
import pagination from '#pelori/templates/pagination.html?raw';
import parameterList from '#pelori/templates/parameterList.html?raw';
import sortControl from '#pelori/templates/sortControl.html?raw';
import tableSections from '#pelori/templates/tableSections.html?raw';
import { ComposerViewModel } from './ComposerViewModel.ts';

let server: ServerDataDouble;
let composer: ComposerViewModel;

// Bindings, shapes and templates must be in place before applyBindings, which walks the body as it
// is at that moment.
beforeAll(() => {
  server = new ServerDataDouble();
  BindingsRegistry.register();
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  document.body.innerHTML =
    equipmentPage + tableSections + cardList + sortControl + pagination + parameterList + banner;
  composer = new ComposerViewModel();
  ko.applyBindings(composer);
});
// Knockout lets go of the nodes before they are removed from the body.
afterAll(() => {
  composer.clearView();
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

const columns = (...labels: string[]) =>
  labels.map((label) => ({ name: label, label, elementType: 'alphanumeric' }));

/** What an operator reads in the display. */
const seen = () =>
  expect.poll(() => {
    // biome-ignore lint/performance/useDomNodeTextContent: what is hidden doesn't count
    const text = document.querySelector<HTMLElement>('#mainContent')?.innerText;
    // Line breaks and runs of blanks become one space, so layout between elements doesn't matter.
    // Polling gives the page time to render.
    return text?.split(/\s+/).join(' ').trim();
  });

/** Lets the server show a view, and opens each of its tables with one row of numbers. */
function show(pointName: string, pageParts: object[], rows: Record<string, number[]>): void {
  // The order matters: navigating asks for the definition, and the answer to it makes the tables
  // ask for their cursors.
  composer.navigateTo({ point: pointName });
  server.replyTo('getViewDefinition')(`View ${pointName}`, { viewContext: { pointName }, pageParts });
  for (const [table, values] of Object.entries(rows)) {
    // Two views can hold a table of the same name, so the latest request is the one to answer. Its
    // last argument is the callback.
    const reply = server.calls.findLast(([name, id]) => name === 'createTableCursor' && id === table)?.at(-1);
    const cells = values.map((data) => ({ source: { quality: 0x2c0, value: { data } } }));
    (reply as (...update: unknown[]) => void)(`Cursor ${table} ${pointName}`, {
      sequenceNo: 0,
      totalRows: 1,
      rows: [{ index: 0, completeData: true, cells }],
    });
  }
}

test('shows the sections of a view one below the other, and ends them before the next view', async () => {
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
  // The part of type hologram leaves no trace in the expected text and asks for no cursor that is
  // ended later.
  show(
    'Area1',
    [
      { type: 'banner', name: 'Key', columnDefinition: keyValues },
      { type: 'hologram', name: 'Unknown' },
      table,
      {
        type: 'parameters',
        name: 'Limits',
        label: 'Limits',
        expanded: true,
        columnDefinition: columns('High'),
      },
    ],
    { Key: [1, 2], Pumps: [3], Totals: [4], Limits: [5] },
  );
  await seen().toBe('Summary 1.00 Level 2.00 Pumps (1) Flow 3.00 4.00 Limits (1) Parameter Value High 5.00');

  // Drops the requests of the first view, so that the next list starts with the change of view.
  server.takeRequests();
  show('Area2', [table], { Pumps: [6], Totals: [7] });
  const requests = server.takeRequests().map(([operation, id]) => `${operation} ${id}`);
  // The old view and its four cursors end before the new ones are created, the footer's cursor
  // ahead of its table's.
  expect(requests.slice(1)).toEqual([
    'destroyView View Area1',
    'destroyCursor Cursor Key Area1',
    'destroyCursor Cursor Totals Area1',
    'destroyCursor Cursor Pumps Area1',
    'destroyCursor Cursor Limits Area1',
    'createTableCursor Pumps',
    'createTableCursor Totals',
  ]);
  await seen().toBe('Pumps (1) Flow 6.00 7.00');
});
