import ko, { type MaybeObservable } from 'knockout';
import { ComUtils } from '#core/interop/ComUtils.ts';
import type { SafeArray } from '#core/interop/StationHost.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { log } from '#pelori/page/log.ts';
import { StrUtils } from '#pelori/page/StrUtils.ts';
import type { PinPaneViewModel } from './PinPaneViewModel.ts';
import type { MenuRow } from './TabularMenuViewModels.ts';

interface ListTreeData {
  /** A filter expression */
  AuxFilter: string;
  /** What the tree is to select: a list, or full names separated by semicolons. */
  SelectionListString: string;
  /** The ticked rows, one after the other, behind the titles of their columns. */
  SelectedRowData?: SafeArray | null;
}

/** The station's list tree. */
interface ListTree extends HTMLElement {
  Binding?: { DataObjects?: { Item(index: number): ListTreeData | null } };
}

/** The search's part of the tree's filter expression; a quote in the pattern is doubled. */
const EQUIPMENT_CLAUSE = /\band\s*\(\s*EquipmentFilter\s+like\s+'%(?:[^']|'')*%'\s*\)/i;

function dataOf(tree: ListTree, failure: string): ListTreeData | null {
  const data = tree.Binding?.DataObjects?.Item(0) ?? null;
  if (!data) log.error`${failure} failed, could not find DO for element`;
  return data;
}

function toFilled(text: unknown): string {
  return StrUtils.isNullOrWhitespace(text) ? '' : (text as string);
}

/** Narrows the tree down to the equipment that holds a text. */
export class ListTreeSearchBinding {
  /** The filter without a search. */
  static auxFilterBase: string | undefined;

  static update(tree: ListTree, valueAccessor: () => MaybeObservable<string | undefined>): void {
    const searchText = toFilled(ko.unwrap(valueAccessor()));
    const data = dataOf(tree, 'ListTreeSearchBinding::update | Search');
    if (!data) return;
    ListTreeSearchBinding.auxFilterBase ??= data.AuxFilter;
    const clause = `and (EquipmentFilter like '%${searchText.replaceAll("'", "''")}%')`;
    const filter = ListTreeSearchBinding.auxFilterBase.replace(EQUIPMENT_CLAUSE, () => clause);
    log.info`ListTreeSearchBinding | Search for ${searchText} | AuxFilter ${filter}`;
    data.AuxFilter = filter;
  }
}

/** Shows the chosen list in the tree. */
export class ListTreeSelectListBinding {
  static currentSelectionListString: string | undefined;

  static update(tree: ListTree, valueAccessor: () => MaybeObservable<MenuRow | null | undefined>): void {
    const name = toFilled(ko.unwrap(valueAccessor())?.command?.context?.point);
    const data = dataOf(tree, 'ListTreeSelectListBinding | Select list');
    if (!data) return;
    if (name === ListTreeSelectListBinding.currentSelectionListString) {
      log.info`ListTreeSelectListBinding | Do nothing, ${name} already selected`;
      return;
    }
    log.info`ListTreeSelectListBinding | Select list ${name}`;
    data.SelectionListString = name;
    // The tree now ticks what the list holds, so what it reported before no longer counts. Without a list it ticks nothing.
    ListTreeSelectedBinding.currentSelectedFullNames = name ? undefined : '';
    ListTreeSelectListBinding.currentSelectionListString = name;
  }
}

/** Carries what the operator ticks in the tree into the pinned pane, and what the pane restores into the tree. */
export class ListTreeSelectedBinding {
  static readonly SELECTEDROWDATA_DIMENSIONS = 3;
  static readonly TAG_NAME_OFFSET = 0;
  static readonly FULL_NAME_OFFSET = 1;
  static readonly REMOTE_TYPE_OFFSET = 2;
  static readonly EQUIPMENT_TYPE = 5;
  /** What the tree has reported, or was asked to tick since. */
  static currentSelectedFullNames: string | undefined;

  static init(
    tree: ListTree,
    _valueAccessor: unknown,
    _allBindings: unknown,
    pane: Pick<PinPaneViewModel, 'updateSelectedListItems' | 'selectedListItemFullNames'>,
  ): void {
    listenWhileBound(tree, 'onupdate', () => {
      const data = dataOf(tree, 'ListTreeSelectedBinding::init | Select list');
      if (!data) return;
      const equipment = equipmentIn(data.SelectedRowData);
      const fullNames = equipment.map(({ fullName }) => fullName);
      log.loop`ListTreeSelectedItems::onupdate | ${fullNames.length} items selected`;
      if (!pane.updateSelectedListItems(equipment.map(({ tagName }) => tagName))) return;
      // Set before the pane takes the names over, so that they don't go back to the tree.
      ListTreeSelectedBinding.currentSelectedFullNames = fullNames.join(';');
      pane.selectedListItemFullNames(fullNames);
    });
  }

  static update(tree: ListTree, valueAccessor: () => MaybeObservable<string[]>): void {
    const fullNames = ko.unwrap(valueAccessor());
    const selection = fullNames.join(';');
    if (selection === ListTreeSelectedBinding.currentSelectedFullNames) return;
    const data = dataOf(tree, 'ListTreeSelectedBinding::update | Select list');
    if (!data) return;
    log.info`ListTreeSelectedItems::update | Set SelectionListString to ${fullNames.length} items`;
    data.SelectionListString = selection;
    ListTreeSelectedBinding.currentSelectedFullNames = selection;
  }
}

function equipmentIn(selectedRowData: SafeArray | null | undefined): { tagName: string; fullName: string }[] {
  const {
    SELECTEDROWDATA_DIMENSIONS: columns,
    TAG_NAME_OFFSET,
    FULL_NAME_OFFSET,
    REMOTE_TYPE_OFFSET,
    EQUIPMENT_TYPE,
  } = ListTreeSelectedBinding;
  const cells = selectedRowData ? ComUtils.safeArrayToJsArray<string>(selectedRowData) : [];
  const equipment = [];
  for (let row = columns; row + columns <= cells.length; row += columns) {
    if (ConvUtil.toNumber(cells[row + REMOTE_TYPE_OFFSET]) !== EQUIPMENT_TYPE) continue;
    equipment.push({
      tagName: cells[row + TAG_NAME_OFFSET] as string,
      fullName: cells[row + FULL_NAME_OFFSET] as string,
    });
  }
  return equipment;
}
