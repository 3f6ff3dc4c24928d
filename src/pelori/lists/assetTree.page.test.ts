import type { NavigationRecord } from '#pelori/page/PostboxMessages.ts';
import '#pelori/app/sysEquipmentDark.css';
import ko from 'knockout';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { TreeViewModel } from '#pelori/header/TreeViewModel.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { AssetTreeViewModelView } from './AssetTreeViewModelView.ts';
import assetTree from './assetTree.html?raw';

interface Asset {
  name: string;
  description: string;
  children: Asset[];
}

const asset = (name: string, ...children: Asset[]): Asset => ({ name, description: `${name}.`, children });
const areas = (count: number) =>
  Array.from({ length: count }, (_, area) =>
    asset(`Area${area}`, ...Array.from({ length: 99 }, (_, unit) => asset(`Unit${area}-${unit}`))),
  );
const publishModel = (count: number) =>
  bus.publish(Constants.EVENT_ASSETMODEL_CHANGED, {
    assets: asset('Plant', ...areas(count)),
    lists: asset('Lists', asset('Day', asset('Unit1-1'))),
  });
const goTo = (point: string) =>
  bus.publish(Constants.TOPIC_ONNAVIGATE, { context: { point } } as NavigationRecord);

const pane = () => document.querySelector('#assetTreePane') as HTMLElement;
const tree = () => pane().querySelector('[role=tree]') as HTMLElement;
const rows = () => [...pane().querySelectorAll<HTMLElement>('.treeNode')];
const find = (text: string) => rows().find((row) => row.textContent?.trim() === `${text}.`);
const active = () => document.getElementById(tree().getAttribute('aria-activedescendant') ?? '');
const navigate = vi.fn();
let subscription: BusSubscription;

beforeAll(() => {
  BindingsRegistry.register();
  document.body.innerHTML = assetTree;
  pane().style.maxHeight = '400px';
  const globalViewModels = { assetTree: new AssetTreeViewModelView(), treeViewModel: new TreeViewModel() };
  ko.applyBindings({ globalViewModels }, document.body);
  subscription = bus.subscribe(Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, navigate);
});
beforeEach(() => navigate.mockClear());
afterAll(() => {
  subscription.dispose();
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

test('a tree that is opened without assets asks for them', async () => {
  const getAssetModel = vi.spyOn(EquipmentListProvider, 'getAssetModel').mockReturnValue();
  pane().style.display = '';
  await expect.poll(() => getAssetModel.mock.calls.length).toBe(1);
  pane().style.display = 'none';
});

test('of thousands of assets those in sight are drawn, from the point on display on', async () => {
  goTo('Unit1-1');
  publishModel(50);
  expect(rows()).toEqual([]);
  pane().style.display = '';
  await expect.poll(() => active()?.textContent?.trim()).toBe('Unit1-1.');
  expect(rows().length).toBeLessThan(40);
  expect(active()?.getBoundingClientRect().top).toBeLessThan(60);

  // A new model keeps what the operator closed, and the elements of what goes on.
  const before = active();
  await userEvent.click(find('Unit1-2') as HTMLElement);
  expect(navigate.mock.lastCall?.[0].command.context).toEqual({ point: 'Unit1-2' });
  publishModel(51);
  expect(find('Unit1-1')).toBe(before);
  expect(before?.classList.contains('isSelected')).toBe(true);
  goTo('Elsewhere');
  expect(before?.classList.contains('isSelected')).toBe(false);
});

test('keys move through the tree as through any other', async () => {
  tree().focus();
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    return active()?.textContent?.trim();
  };
  expect(await press('{Home}')).toBe('Lists.');
  expect(await press('{ArrowRight}{ArrowRight}')).toBe('Unit1-1.');
  expect(await press('{ArrowLeft}{ArrowLeft}')).toBe('Day.');
  expect(active()?.ariaExpanded).toBe('false');
  expect(find('Unit1-1'), 'in a closed branch').toBeUndefined();
  expect(await press('{ArrowDown}')).toBe('Plant.');
  expect(await press('{End}')).toBe('Unit50-98.');
  expect(await press('d')).toBe('Day.');
  await press('{Enter}');
  expect(navigate.mock.calls.map(([{ command }]) => command.context)).toEqual([{ point: 'Day' }]);
});

test("a choice in one of the station's trees is told to the page", () => {
  const error = vi.spyOn(PeloriFunctionalLogger, 'error').mockReturnValue();
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  const table = document.createElement('div');
  table.className = 'kyv.table';
  table.innerHTML = '<b>P1</b>';
  const names = ['$LISTMODEL', 'P0', 'P1'];
  const GetValue = (row: number) => {
    if (!names[row]) throw new Error(`No row ${row}`);
    return names[row];
  };
  Object.assign(table, { ViewPosn: 10, Fields: { Item: () => ({ GetValue }) } });
  const chosen: unknown[] = [];
  const { treeViewModel } = globalThis as unknown as { treeViewModel: TreeViewModel };
  const listener = bus.subscribe(Constants.EVENT_SELECTION_CHANGED, ({ caller, selectedItem }) =>
    chosen.push(caller === treeViewModel && selectedItem),
  );
  const target = table.firstChild;
  for (const SelectedRowIndex of [12, 10, 19]) {
    Object.assign(table, { SelectedRowIndex });
    treeViewModel.select(null, { target } as unknown as Event);
  }
  treeViewModel.select(null, { target: document.body } as unknown as Event);
  expect(chosen).toEqual(['P1']);
  expect(exception).toHaveBeenCalledTimes(1);
  expect(error).toHaveBeenCalledTimes(1);
  listener.dispose();
});
