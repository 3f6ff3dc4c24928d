/*
 * Times a table that is fed by server messages against DOM writes by hand and against other grids.
 * openTables sets up the application's registries on a bus double, shows the tables Live and
 * Written, and returns for each a function that delivers its next message. writeByHand then
 * replaces the cells of Written with plain copies and steps through the same rounds. The two
 * tables must end up equal; after that, Live goes on with its next messages while each library in
 * grids gets rounds of its own.
 */
import ko from 'knockout';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import styles from '#pelori/app/sysEquipmentDark.css?inline';
import { ComposerViewModelSelector } from '#pelori/content/ComposerViewModelSelector.ts';
import { CorvaneServicesProxy } from '#pelori/data/CorvaneServicesProxy.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { PathUtils } from '#pelori/page/PathUtils.ts';
import cardList from '#pelori/tables/cardList.html?raw';
import pagination from '#pelori/tables/pagination.html?raw';
import tableSections from '#pelori/tables/tableSections.html?raw';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
import { CursorUpdate } from '#services/wire/generated/EquipmentServices.js';
import { compare, type Ratio } from './compare.ts';
import { grids, LIMITS } from './grids.ts';
import { COLUMNS, cellsAt, ROWS, statusOf, textOf, updateAt } from './liveCells.ts';
import { withoutScript } from './withoutScript.ts';

const SECTIONS =
  '<main data-bind="foreach: sections"><!-- ko template: VIEW_TEMPLATE_NAME --><!-- /ko --></main>';
/** The cells of other grids show a bad value as well. */
const GRID_STYLES =
  ':is(.ag-cell, .tabulator-cell).quality-badvalue { background: var(--bad-surface); color: var(--bad-text); }';
/** More than the rounds of all comparisons. */
const UPDATES = 800;
const NAME = `an update of ${ROWS * COLUMNS} cells`;

type Update = () => unknown;

/**
 * Shared by the services, which are created on it, and by openTables, which picks up the tables'
 * reply streams there.
 */
const server = new BusDouble();

/** Is ready at once, on a bus that the benchmark answers. */
class ReadyServices extends GRPCWebCorvaneServicesPelori {
  override isReady = true;
  override getRequirements = () => [];
  override register = () => this.createServices(server);
}

/** Runs in a page: one table gets its server's messages, the other has its texts and classes written by hand. */
export async function measure(): Promise<Ratio[]> {
  // Only the update of Live is kept: Written gets its opening message and is changed by hand from
  // then on.
  const [update] = await openTables('Live', 'Written');
  const results = [
    await compare(`${NAME}, laid out / written by hand`, 2, update as Update, writeByHand('Written')),
  ];
  // Both tables opened on round 0 and have taken one step per round of compare, so they now have
  // the same round to show.
  const [live, written] = ['Live', 'Written'].map((table) =>
    elementsOf(table).map(({ className, textContent }) => `${className} ${textContent}`),
  );
  if (String(live) !== String(written)) throw new Error('The two tables differ');

  for (const [library, open] of Object.entries(grids)) {
    const container = document.body.appendChild(document.createElement('div'));
    const show = await open(container, updateAt(0));
    // Made beforehand to keep the encoding out of the timing. These 400 suffice for the 251 rounds
    // of one comparison, warm-up included.
    const updates = Array.from({ length: UPDATES / 2 }, (_, index) => updateAt(index + 1));
    let round = 0;
    const updateGrid = async () => {
      await show(updates[round++] as string);
      layOut();
    };
    results.push(
      await compare(`${NAME} / the same in ${library}`, LIMITS[library] ?? 1, update as Update, updateGrid),
    );
    // The grid opened on round 0 and updates[0] holds round 1, so after n updates the counter
    // equals the round that should be on display.
    const texts = cellsAt(round).flat().map(textOf);
    if (!texts.every((text) => container.textContent?.includes(text))) throw new Error(`${library} is late`);
    container.remove();
  }
  return results;
}

/** Shows tables of the server and gives, for each, what brings it the next update. */
async function openTables(...tableIds: string[]): Promise<Update[]> {
  BindingsRegistry.register();
  ComposerViewModelSelector.register();
  PathUtils.toScriptUrl = (path) => path;
  ShapeRegistry.loader = new ShapeLoader({
    'pelori/shapes/alphanumeric/main': () => import('#pelori/shapes/alphanumeric/main.ts'),
  });
  const proxy = new CorvaneServicesProxy(new ReadyServices());
  ServerDataProvider.proxy = () => proxy;
  document.head.append(Object.assign(document.createElement('style'), { textContent: styles + GRID_STYLES }));
  // Knockout looks up named templates in the document, so they must be there before applyBindings
  // runs.
  document.body.innerHTML = cardList + pagination + tableSections + SECTIONS;

  const columnDefinition = Array.from({ length: COLUMNS }, (_, index) => ({
    name: `c${index}`,
    label: `Label ${index}`,
    elementType: 'alphanumeric',
    visible: true,
  }));
  // Only round 0 carries the complete data, such as the units. A table takes one message on
  // opening, and Live another 251 in each of three comparisons: 754 of the 800.
  const messages = Array.from({ length: UPDATES }, (_, round) =>
    CursorUpdate.encode({ cursorId: 'Cursor1', updateInfo: updateAt(round, round === 0) }),
  );
  const tables = tableIds.map((name) => {
    const section = ComposerViewModelSelector.createViewModel('tabular');
    section?.initialise({
      name,
      label: name,
      context: {},
      expanded: true,
      initialPageSize: ROWS,
      columnDefinition,
    });
    // Read right after initialise, while the latest request for a cursor is still the one of this
    // table.
    const { replies } = server.last('EquipmentManager::CreateTableCursor');
    let round = 0;
    const receive = () => replies.next({ type_url: '', value: messages[round++] as Uint8Array });
    receive();
    return { name, section, receive };
  });
  ko.applyBindings(
    { sections: tables.map(({ section }) => section) },
    document.querySelector('main') as Element,
  );
  // Cells may need several frames to appear. Two tables of 50 rows and 10 columns make 1,000
  // values to wait for, and writeByHand needs their text nodes.
  while (document.querySelectorAll('zk-alpha .value').length < tables.length * ROWS * COLUMNS) {
    await new Promise(requestAnimationFrame);
  }
  return tables.map(({ name, receive }) => {
    const last = elementsOf(name).at(-1) as HTMLElement & { updateComplete: Promise<unknown> };
    return async () => {
      receive();
      await last.updateComplete;
      layOut();
    };
  });
}

function writeByHand(table: string): Update {
  const cells = withoutScript(elementsOf(table)).map((element) => ({
    element,
    value: element.querySelector('.value')?.firstChild as Text,
  }));
  // Texts and classes are worked out in advance, so that the timed job does little but write them.
  const rounds = Array.from({ length: UPDATES / 2 }, (_, round) =>
    cellsAt(round)
      .flat()
      .map((cell) => ({ text: textOf(cell), status: statusOf(cell) })),
  );
  let round = 0;
  return () => {
    // The old entry is the round on display: the first call moves from rounds[0] to rounds[1].
    const old = rounds[round++];
    rounds[round]?.forEach(({ text, status }, index) => {
      const { element, value } = cells[index] as (typeof cells)[number];
      value.nodeValue = text;
      const oldStatus = old?.[index]?.status as string;
      // Few cells change their class: the one in row 4, column 5 turns bad in round 11, as 4 + 5 +
      // 11 is 20, and good again in round 12.
      if (status !== oldStatus) element.classList.replace(oldStatus, status);
    });
    layOut();
  };
}

function elementsOf(table: string): HTMLElement[] {
  // Both element names are matched, because withoutScript turns zk-alpha into plain-alpha.
  return [...document.querySelectorAll<HTMLElement>(`[aria-label="${table}"] :is(zk-alpha, plain-alpha)`)];
}

function layOut(): number {
  // Asking for the height forces the pending layout to happen now, within the job that caused it.
  return document.body.offsetHeight;
}
