import ko from 'knockout';
import { CoreStateManager } from '#core/interop/StateManager.ts';
import { StationAutomation } from '#core/interop/StationAutomation.ts';
import { CommandConfig } from '#pelori/commands/CommandConfig.ts';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { ClosePinPaneViewModel, ListEditItemViewModel } from '#pelori/header/HeaderLinkViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import { log } from '#pelori/page/log.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { showBusy } from '#pelori/page/showBusy.ts';
import type { InputContext, ViewContext } from '#pelori/page/ViewContext.ts';
import type { SelectionChangedMessage } from '#pelori/tables/PaginationViewModel.ts';
import type { Asset } from '#services/wire/generated/PointData.js';
import type { CalloutRequestMessage } from './CalloutBinding.ts';
import type { MenuRow } from './TabularMenuViewModels.ts';

/** What is saved of the pane with its display. */
export interface PinPaneState {
  visible: boolean;
  mode: number;
  equipmentLists: MenuRow[];
  editing: boolean;
  /** The chosen list. */
  tagName?: string;
  selectedListItemFullNames?: string[];
}

/** Tells the pane of a list that the server is about to offer. */
export interface WaitForListMessage {
  /** Tag name */
  list?: string;
  /** For the operator, once the list is there. */
  message?: string;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.TOPIC_COMMAND_WAIT_FOR_LIST]: WaitForListMessage;
    [Constants.PINPANE_SELECTED_LIST]: MenuRow | null;
    /** Tag names; nothing while it isn't known what the chosen list holds. */
    [Constants.PINPANE_SELECTED_LIST_ITEMS]: string[] | undefined;
    [Constants.EVENT_SELECTED_LIST_CHANGED]: MenuRow | null;
  }
}

const { translateString } = StringTable;

/**
 * The side pane with the operators' equipment lists. It edits the chosen list, or the equipment for a new one.
 *
 * Several others decide what it shows, each in its own time:
 *
 * - The operator chooses a list, which also leads to the list's display. `savedState` keeps the pane as it was, for
 *   the way back to the display that is left.
 * - The server offers the lists, and tells what each holds.
 * - The station's list tree, where there is one, follows the choice a little later. It then tells the ticked
 *   equipment through the page's `pinPaneViewModel`. Until it has, `isContentKnown` is false, and nothing can be
 *   saved.
 * - A new or changed list is only there once the server offers it. Until then the pane waits, and is `disabled`.
 */
export class PinPaneViewModel {
  readonly visible = ko.observable(
    ConvUtil.toBool<boolean>(CoreStateManager.getInstance().getState(Constants.PINPANE_DICTIONARY_VISIBLE)),
  );
  /** The pane waits for a list that the server is about to offer. */
  readonly disabled = ko.observable(false);
  readonly closeButton = new ClosePinPaneViewModel();
  /** The equipment isn't saved yet. */
  readonly editing = ko.observable(false);
  readonly searchValue = ko
    .observable<string>()
    .extend({ rateLimit: { timeout: 250, method: 'notifyWhenChangesStop' } });
  readonly searchText = translateString('search');
  readonly clearText = translateString('clearList');
  readonly clearSearchVisible = ko.pureComputed(() => Boolean(this.searchValue()));
  mode: number = Constants.NEW_MODE;
  /** The pane as it was before the choice that leads to another display. */
  savedState: PinPaneState | null = null;

  private hasListTree = false;
  readonly mayEditLists = !EquipmentAppOptions.hideListEditing;
  readonly newList = new ListEditItemViewModel(
    'save-light.png',
    translateString('newList'),
    Constants.TOPIC_COMMAND_NEWLIST,
  );
  readonly saveList = new ListEditItemViewModel(
    'save-light.png',
    translateString('saveList'),
    Constants.TOPIC_COMMAND_SAVELIST,
  );
  readonly editList = new ListEditItemViewModel(
    'edit-light.png',
    translateString('editList'),
    Constants.TOPIC_COMMAND_EDITLIST,
  );
  readonly copyList = new ListEditItemViewModel(
    'copy-light.png',
    translateString('copyList'),
    Constants.TOPIC_COMMAND_COPYLIST,
  );
  readonly deleteList = new ListEditItemViewModel(
    'delete-light.png',
    translateString('deleteList'),
    Constants.TOPIC_COMMAND_DELETELIST,
  );
  readonly clearList = new ListEditItemViewModel(
    'clear-light.png',
    translateString('clearList'),
    Constants.TOPIC_COMMAND_CLEARLIST,
  );

  readonly equipmentLists = ko.observableArray<MenuRow>();
  readonly equipmentListsCaption = ko.observable(translateString('chooseList'));
  private readonly _selectedList = ko.observable<MenuRow | null>(null);
  /** The chosen list. Writing it is the operator's choice, which leads to the list's display. */
  readonly selectedList = ko.pureComputed({
    read: () => this._selectedList(),
    // The chooser's caption stands for no value at all.
    write: (row: MenuRow | null | undefined) => this._chooseList(row ?? null),
  });
  /** Tag names of the equipment that is saved with the list. */
  readonly selectedListItems = ko.observableArray<string>();
  readonly selectedListItemFullNames = ko.observableArray<string>();
  /** Tag name of the list that `selectedListItems` belongs to; empty for a list that is still to be made. */
  private readonly ownerOfItems = ko.observable('');
  /** False while the tree still shows, and would tell, what the list before holds. */
  readonly isContentKnown = ko.pureComputed(() => this.ownerOfItems() === tagNameOf(this._selectedList()));
  readonly clearSelectedListVisible = ko.pureComputed(() => this._selectedList() !== null);
  readonly controlVisibility = ko.computed(() => {
    if (this._selectedList()) this.editListMode();
    else this.newListMode();
    const isContentKnown = this.isContentKnown();
    this.saveList.enabled(isContentKnown);
    this.copyList.enabled(isContentKnown);
    // A list of unknown content can at least be renamed, unless a tree is about to tell what it holds.
    this.editList.enabled(isContentKnown || !this.hasListTree);
  });

  /** No save is under way. */
  allowSave = true;
  /** The operator has clicked in the list tree: it reports what they change, not what it shows by itself. */
  allowPublishEvent = false;
  /** Tag name of the list to choose whenever lists arrive. */
  savedStateSelectedTagName: string | undefined;
  savedMessage: string | undefined;
  /** The page shows the list that the awaited one replaces, so it must go on to the new one. */
  private isReplacingDisplay = false;

  constructor() {
    Object.assign(globalThis, { pinPaneViewModel: this });
    this.closeButton.setTooltip(translateString('cancelbutton'));
    this._selectedList.subscribe((row) => {
      bus.publish(Constants.PINPANE_SELECTED_LIST, row);
      if (!this.disabled.peek()) this.savedStateSelectedTagName = row ? this.getItemPoint(row) : undefined;
      if (row) this.takeServersItems();
      else this.untick();
    });
    ko.computed(() => {
      const items = this.selectedListItems();
      bus.publish(Constants.PINPANE_SELECTED_LIST_ITEMS, this.isContentKnown() ? items : undefined);
    });
    bus.subscribe(Constants.TOPIC_COMMAND_PINTREE, () => this._togglePinTree());
    bus.subscribe(Constants.TOPIC_COMMAND_SAVELIST, () => this._saveList());
    bus.subscribe(Constants.TOPIC_COMMAND_DELETELIST, () => this._deleteList());
    bus.subscribe(Constants.TOPIC_COMMAND_CLEARLIST, () => this._clearList());
    bus.subscribe(Constants.EVENT_SELECTED_LIST_CHANGED, (row) => this._changeSelectedList(row));
    bus.subscribe(Constants.TOPIC_MENU_LISTS, (rows) => this.offerLists(rows));
    bus.subscribe(Constants.TOPIC_COMMAND_WAIT_FOR_LIST, (message) => this._waitForList(message));
    bus.subscribe(Constants.EVENT_ASSETMODEL_CHANGED, () => this.takeServersItems());
  }

  /** Called for each display before anything else of it. */
  initialise({ inputContext }: ViewContext): void {
    this.allowSave = true;
    this.savedState = null;
    this.allowPublishEvent = false;
    // A list that the server never offers must not block the pane for good.
    this.disabled(false);
    if (ConvUtil.toBool(inputContext?.clearPinPane)) this.clearView();
    // What isn't saved yet stays so on the way through other displays.
    if (ConvUtil.toBool(inputContext?.isEditingList)) this.editing(true);
    this.takeServersItems();
  }

  clearView(): void {
    this.savedState = null;
    this.editing(false);
    this.selectedList(null);
    this.untick();
  }

  getState(): PinPaneState {
    return this.savedState ?? this._saveState();
  }

  restoreState(state: PinPaneState | null): void {
    if (!state) return;
    const { equipmentLists, tagName, selectedListItemFullNames: fullNames, editing } = state;
    // Comes first: while there are changes, what the server knows doesn't replace them.
    if (editing) this.editing(true);
    else this.dropChanges();
    if (!this.equipmentLists.peek().length && Array.isArray(equipmentLists)) this.offerLists(equipmentLists);
    if (!tagName) this.selectedList(null);
    else if (!this._selectValueInEquipmentList(tagName)) {
      this._selectedList(null);
      this.savedStateSelectedTagName = tagName;
    }
    // The tree ticks these names, and then tells the tag names; without a name it would tell nothing.
    if (!Array.isArray(fullNames)) return;
    if (fullNames.length > 0) this.selectedListItemFullNames(fullNames);
    else this.untick();
  }

  readonly getItemText = (row: MenuRow): string => {
    const text = ConvUtil.toString(row.source?.value1);
    const isChanged = this.editing() && text === this._selectedList()?.source?.value1;
    return isChanged ? `*${text}` : text;
  };

  getOptionsItemValue({ command }: MenuRow): string | undefined {
    return command?.context?.point as string | undefined;
  }

  getItemPoint({ source }: MenuRow): string | undefined {
    return ko.unwrap(source?.point);
  }

  newListMode(): void {
    this.showButtons(Constants.NEW_MODE);
  }

  editListMode(): void {
    this.showButtons(Constants.EDIT_MODE);
  }

  /** For a click in the station's list tree. */
  select(_data?: unknown, _event?: Event): void {
    this.allowPublishEvent = true;
  }

  /** For the station's list tree: what is ticked in it now. */
  updateSelectedListItems(tagNames: string[]): void {
    this.hasListTree = true;
    this.takeItems(tagNames);
    if (!this.allowPublishEvent) return;
    this.editAtTopLevel({ tagNames });
    bus.publish(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, tagNames);
  }

  clearSearch(): void {
    this.searchValue('');
  }

  returnHome(): void {
    this._navigateHome({ clearPinPane: 'true' });
  }

  private _navigateHome(context: InputContext | null = null): void {
    const command = new CommandConfig();
    command.action = Constants.TOPIC_COMMAND_NAVIGATEINTERNAL;
    command.context = context;
    publishCommand({ command });
  }

  private _saveState(): PinPaneState {
    const selected = this._selectedList.peek();
    const editing = this.editing.peek();
    return {
      visible: this.visible.peek(),
      mode: this.mode,
      equipmentLists: this.equipmentLists.peek().map(toPlainRow),
      editing,
      ...(selected && { tagName: this.getItemPoint(selected) }),
      // The server knows what a list without changes holds.
      ...((editing || !selected) && {
        selectedListItemFullNames: [...this.selectedListItemFullNames.peek()],
      }),
    };
  }

  /** Chooses a list without leading to its display. */
  private _selectValueInEquipmentList(tagName: string | undefined): boolean {
    if (!tagName) return false;
    const row = this.equipmentLists.peek().find((list) => this.getItemPoint(list) === tagName);
    if (row) this._selectedList(row);
    return row !== undefined;
  }

  private _togglePinTree(): void {
    // Closes the drop-down that may hold the button.
    bus.publish(Constants.EVENT_SELECTION_CHANGED, { caller: this } satisfies SelectionChangedMessage);
    this.visible(!this.visible.peek());
  }

  private _changeSelectedList(row: MenuRow | null): void {
    const text = row && `${this.getItemText(row)} (${this.getItemPoint(row)})`;
    log.info`PinPaneViewModel::_changeSelectedList | Change to list ${text}`;
    if (row?.command) publishCommand({ command: row.command });
  }

  private _waitForList({ list, message }: WaitForListMessage): void {
    if (!list) return;
    const tagName = tagNameOf(this._selectedList.peek());
    this.isReplacingDisplay = tagName !== list && tagName === currentPoint();
    // The awaited list was made of what is ticked.
    if (this.isContentKnown.peek()) this.ownerOfItems(list);
    this.disabled(true);
    this.editing(false);
    this.savedStateSelectedTagName = list;
    this.savedMessage = message;
    // The server may have offered it before it replied.
    this.chooseSavedList();
  }

  private _saveList(): void {
    const selected = this._selectedList.peek();
    const tagName = selected && this.getItemPoint(selected);
    if (!tagName) return;
    if (!this.allowSave) {
      log.error`PinPaneViewModel::_saveList | Unable to save list, still attempting to save`;
      return;
    }
    if (!this.isContentKnown.peek()) return;
    this.allowSave = false;
    const endBusy = showBusy();
    const description = ConvUtil.toString(selected.source?.value1);
    const items = this.selectedListItems.peek();
    tell(translateString('savingList') + description);
    EquipmentListProvider.updateList(tagName, items, (savedTagName) => {
      this.allowSave = true;
      endBusy();
      if (!savedTagName) {
        log.error`PinPaneViewModel::_saveList | The server refused ${tagName}`;
        tell(description + translateString('notSavedList'));
        return;
      }
      // The operator may have changed it again.
      if (this.selectedListItems.peek() === items) this.editing(false);
      tell(description + translateString('savedList'));
    });
  }

  private _deleteList(): void {
    const selected = this._selectedList.peek();
    const tagName = selected && this.getItemPoint(selected);
    if (!tagName) return;
    const description = this.getItemText(selected);
    bus.publish(Constants.TOPIC_COMMAND_GET_DELETE_CONFIRMATION, {
      message: translateString('confirmDeleteList') + description,
      timeout: 0,
      type: Constants.CALLOUT_TYPE_PROMPT_YESNO,
      cb: (answer) => {
        if (answer === Constants.CALLOUT_CONFIRMATION_YES) this.deleteConfirmed(tagName, description);
      },
    } satisfies CalloutRequestMessage);
  }

  /** Unticks everything. The list itself stays chosen, and can be saved empty. */
  private _clearList(): void {
    this.editAtTopLevel();
    this.untick();
    bus.publish(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, []);
  }

  private _chooseList(row: MenuRow | null): void {
    if (row) {
      this.savedState = this._saveState();
      this.dropChanges();
    }
    this._selectedList(row);
    this.allowPublishEvent = false;
    bus.publish(Constants.EVENT_SELECTED_LIST_CHANGED, row);
  }

  /** The tree shows a list anew only when it is chosen anew. */
  private dropChanges(): void {
    if (this.editing.peek()) this._selectedList(null);
    this.editing(false);
  }

  private offerLists(rows: MenuRow[]): void {
    this.equipmentLists(rows.filter((row) => row?.source));
    this.chooseSavedList();
  }

  private chooseSavedList(): void {
    if (!this._selectValueInEquipmentList(this.savedStateSelectedTagName) || !this.disabled.peek()) return;
    this.disabled(false);
    // The tree now shows the list, which is no change of the operator's.
    this.allowPublishEvent = false;
    tell(this.savedMessage ?? null);
    this.savedMessage = undefined;
    // What is on display may no longer exist.
    if (this.isReplacingDisplay) this._changeSelectedList(this._selectedList.peek());
  }

  private deleteConfirmed(tagName: string, description: string): void {
    tell(translateString('deletingList') + description);
    const endBusy = showBusy();
    EquipmentListProvider.deleteList(tagName, (isDeleted) => {
      endBusy();
      const list = `Description: ${description}, PointName: ${tagName}`;
      if (!isDeleted) {
        log.error`PinPaneViewModel::_deleteList | Failed to Delete list, ${list}`;
        tell(description + translateString('notDeletedList'));
        return;
      }
      log.info`PinPaneViewModel::_deleteList | List Deleted, ${list}`;
      tell(description + translateString('deletedList'));
      this.returnHome();
    });
  }

  /** Marks the equipment as changed, at the top level, where all equipment can be seen. */
  private editAtTopLevel(context: InputContext = {}): void {
    if (currentPoint() === Constants.POINT_TOPLEVEL_ASSET) {
      this.editing(true);
      return;
    }
    log.info`selected list items changed. Navigate to top level`;
    this._navigateHome({ ...context, isEditingList: 'true' });
  }

  private takeItems(tagNames: string[]): void {
    this.selectedListItems(tagNames);
    this.ownerOfItems(tagNameOf(this._selectedList.peek()));
  }

  private untick(): void {
    this.takeItems([]);
    this.selectedListItemFullNames([]);
  }

  /** Without a list tree, the asset model tells what a list holds. A tree tells only what it has to tick anew. */
  private takeServersItems(): void {
    const tagName = tagNameOf(this._selectedList.peek());
    const lists = bus.last(Constants.EVENT_ASSETMODEL_CHANGED)?.lists;
    if (!tagName || !lists || this.editing.peek()) return;
    const items = findAsset(lists, tagName)?.children.map(({ name }) => name);
    if (
      items &&
      (!this.hasListTree || isDeepEqual(items.sort(), [...this.selectedListItems.peek()].sort()))
    ) {
      this.takeItems(items);
    }
  }

  private showButtons(mode: number): void {
    this.mode = mode;
    const isEditing = mode === Constants.EDIT_MODE;
    this.newList.visible(!isEditing);
    for (const item of [this.saveList, this.editList, this.copyList, this.deleteList]) {
      item.visible(isEditing);
    }
  }
}

function tell(message: string | null): void {
  StationAutomation.showTemporaryMessageZoneText(message);
}

/** The list's tag name; empty without a list. */
function tagNameOf(row: MenuRow | null): string {
  return ko.unwrap(row?.source?.point) ?? '';
}

function currentPoint(): string | null | undefined {
  return bus.last(Constants.TOPIC_ONNAVIGATE)?.viewContext.pointName;
}

function findAsset(asset: Asset, name: string): Asset | undefined {
  if (asset.name === name) return asset;
  for (const child of asset.children) {
    const found = findAsset(child, name);
    if (found) return found;
  }
  return undefined;
}

function toPlainRow({ command, source }: MenuRow): MenuRow {
  const { enabled = true, action = null, context = null } = command ?? {};
  return {
    command: { enabled, action, context },
    ...(source && { source: { ...source, point: ko.unwrap(source.point) } }),
  };
}
