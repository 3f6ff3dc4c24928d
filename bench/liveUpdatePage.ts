import ko from 'knockout';
import { BindingsRegistry } from '#pelori/bindings/BindingsRegistry.ts';
import { CorvaneServices } from '#pelori/CorvaneServices.ts';
import { CorvaneServicesProxy } from '#pelori/CorvaneServicesProxy.ts';
import { ServerDataProvider } from '#pelori/ServerDataProvider.ts';
import { ShapeRegistry } from '#pelori/ShapeRegistry.ts';
import { ShapeLoader } from '#pelori/shapes/ShapeLoader.ts';
import styles from '#pelori/styles/sysEquipmentDark.css?inline';
import cardList from '#pelori/templates/cardList.html?raw';
import pagination from '#pelori/templates/pagination.html?raw';
import tableSections from '#pelori/templates/tableSections.html?raw';
import { PathUtils } from '#pelori/util/PathUtils.ts';
import { ComposerViewModelSelector } from '#pelori/viewmodels/ComposerViewModelSelector.ts';
import { BusDouble, type RequestDouble } from '#services/services/BusDouble.ts';
import { CursorUpdate } from '#services/wire/generated/EquipmentServices.js';
import { compare, type Ratio } from './compare.ts';
import { grids } from './grids.ts';
import { type Cell, COLUMNS, cellsAt, ROWS } from './liveCells.ts';

const SECTIONS =
  '<main data-bind="foreach: sections"><!-- ko template: VIEW_TEMPLATE_NAME --><!-- /ko --></main>';

const server = new BusDouble();

/** Is ready at once, on a bus that the benchmark answers. */
class ReadyServices extends CorvaneServices {
  override isReady = true;
  override getRequirements = () => [];
  override register = () => this.createServices(server);
}

/** Runs in a page: one table gets its server's messages, another has its parts written by hand. */
export async function measure(): Promise<Ratio[]> {
  const [table, written] = await openTables('Live', 'Written');
  if (!table || !written) throw new Error('There are no tables');
  const parts = elementsOf('Written').map((element) => ({
    element,
    value: element.querySelector('.value') as HTMLElement,
  }));
  const last = elementsOf('Live').at(-1) as HTMLElement & { updateComplete: Promise<unknown> };

  let sequenceNo = 1;
  const messages = Array.from({ length: 1000 }, (_, index) => encode(index + 1, false));
  const update = async () => {
    table.replies.next({ type_url: '', value: messages[sequenceNo++ - 1] as Uint8Array });
    await last.updateComplete;
    layOut();
  };
  const name = `a live update of ${ROWS * COLUMNS} cells`;

  let round = 0;
  const byHand = () => {
    round++;
    cellsAt(round)
      .flat()
      .forEach(({ text, status }, index) => {
        const { element, value } = parts[index] as (typeof parts)[number];
        value.textContent = text;
        if (!element.classList.contains(status)) {
          element.classList.remove('quality-ok', 'quality-badvalue');
          element.classList.add(status);
        }
      });
    layOut();
  };
  const results = [await compare(`${name}, laid out / written by hand`, 2.5, update, byHand)];
  const [shown, expected] = ['Live', 'Written'].map((table) =>
    elementsOf(table).map(({ className, textContent }) => `${className} ${textContent}`),
  );
  if (String(shown) !== String(expected))
    throw new Error(`The two tables differ: ${shown?.[0]} | ${expected?.[0]}`);

  for (const [grid, open] of Object.entries(grids)) {
    const container = document.body.appendChild(document.createElement('div'));
    const updateGrid = await open(container, cellsAt(0));
    let gridRound = 0;
    results.push(
      await compare(`${name} / the same in ${grid}`, 1, update, async () => {
        await updateGrid(cellsAt(++gridRound));
        layOut();
      }),
    );
    const texts = cellsAt(gridRound)
      .flat()
      .map(({ text }) => text);
    if (!texts.every((text) => container.textContent?.includes(text)))
      throw new Error(`${grid} shows other values`);
    container.remove();
  }
  return results;
}

async function openTables(...tableIds: string[]): Promise<RequestDouble[]> {
  BindingsRegistry.register();
  ComposerViewModelSelector.register();
  ShapeRegistry.loader = new ShapeLoader({
    'pelori/shapes/alphanumeric/main': () => import('#pelori/shapes/alphanumeric/main.ts'),
  });
  PathUtils.toScriptUrl = (path) => path;
  const proxy = new CorvaneServicesProxy(new ReadyServices());
  ServerDataProvider.proxy = () => proxy;
  document.head.append(Object.assign(document.createElement('style'), { textContent: styles }));
  document.body.innerHTML = cardList + pagination + tableSections + SECTIONS;

  const columnDefinition = Array.from({ length: COLUMNS }, (_, index) => ({
    name: `c${index}`,
    label: `Label ${index}`,
    elementType: 'alphanumeric',
    visible: true,
  }));
  const requests: RequestDouble[] = [];
  const sections = tableIds.map((name) => {
    const section = ComposerViewModelSelector.createViewModel('tabular');
    section?.initialise({
      name,
      label: name,
      context: {},
      expanded: true,
      initialPageSize: ROWS,
      columnDefinition,
    });
    const request = server.last('EquipmentManager::CreateTableCursor');
    request.replies.next({ type_url: '', value: encode(0, true) });
    requests.push(request);
    return section;
  });
  ko.applyBindings({ sections }, document.querySelector('main'));
  while (elementsOf(tableIds.at(-1) as string).length < ROWS * COLUMNS)
    await new Promise((resolve) => setTimeout(resolve, 10));
  return requests;
}

function encode(sequenceNo: number, completeData: boolean): Uint8Array {
  const rows = cellsAt(sequenceNo).map((cells, index) => ({
    index,
    completeData,
    cells: cells.map((cell) => ({ source: sourceOf(cell, completeData) })),
  }));
  return CursorUpdate.encode({
    cursorId: 'Cursor1',
    updateInfo: JSON.stringify({ totalRows: ROWS, updateId: 1, sequenceNo, isTableLocked: false, rows }),
  });
}

function sourceOf({ value, quality }: Cell, isComplete: boolean): object {
  return {
    value: { data: value, type: 'real4' },
    quality,
    ...(isComplete && { point: 'P1', param: 'PV', units: 'kPa', presentationType: 0 }),
  };
}

function elementsOf(table: string): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(`[aria-label="${table}"] zk-alpha`)];
}

function layOut(): number {
  return document.body.offsetHeight;
}
