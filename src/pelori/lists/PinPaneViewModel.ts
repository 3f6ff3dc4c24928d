import ko from 'knockout';
import { CoreStateManager } from '#core/interop/StateManager.ts';
import { CommandConfig } from '#pelori/commands/CommandConfig.ts';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { ClosePinPaneViewModel, ListEditItemViewModel } from '#pelori/header/HeaderLinkViewModels.ts';
import { ListNotification } from '#pelori/notices/NotificationViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { log } from '#pelori/page/log.ts';
import { passFocus } from '#pelori/page/passFocus.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { showBusy } from '#pelori/page/showBusy.ts';
import { tellOperator } from '#pelori/page/tellOperator.ts';
import type { InputContext, ViewContext } from '#pelori/page/ViewContext.ts';
import type { SelectionChangedMessage } from '#pelori/tables/PaginationViewModel.ts';
import type { CalloutRequestMessage } from './CalloutBinding.ts';
import { ListSaves } from './ListSaves.ts';
import type { MenuRow } from './TabularMenuViewModels.ts';
import { isSame, TickedEquipment } from './TickedEquipment.ts';

/** What is saved of the pane with its display. */
export interface PinPaneState {
  visible: boolean;
  mode: number;
  equipmentLists: MenuRow[];
  editing: boolean;
  /** The chosen list. */
  tagName?: string;
  /** Tag names */
  selectedListItems?: string[];
  selectedListItemFullNames?: string[];
}

/** Tells the pane of a list that the server is about to offer. */
export interface WaitForListMessage {
  /** Tag name */
  list?: string;
  /** For the operator, once the list is there. */
  message?: string;
  /** Tag name of the list that was chosen when this one was asked for, and whose place it takes; empty without one. */
  replaces?: string;
  /** Tag names of the equipment that the list was made of, unless it kept its own. */
  items?: string[];
  /** What was on display when the list was asked for. */
  display?: InputContext;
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

/** A list that the server is about to offer. */
interface AwaitedList extends WaitForListMessage {
  list: string;
  /**
   * What follows:
   * - wait: the pane can't be used until the list is there, and is chosen
   * - choose: the list is chosen once it is there
   * - tell: the operator, who has chosen something else since, only hears of it
   */
  sequel: 'wait' | 'choose' | 'tell';
}

/**
 * The side pane with the operators' equipment lists. It edits the chosen list, or the equipment for a new one.
 *
 * - It names the list on display, or none. Only what is ticked and not saved stays beside every display.
 * - The operator chooses a list, which also leads to the list's display. `savedState` keeps the pane as it was, for
 *   the way back to the display that is left, and in case the other one doesn't come.
 * - The server offers the lists. A new or changed one is `awaited` until it is offered, too.
 * - `ticks` knows what is ticked and whether that is saved; `saves` brings it to the server.
 */
export class PinPaneViewModel {
  readonly visible = ko.observable(
    ConvUtil.toBool<boolean>(CoreStateManager.getInstance().getState(Constants.PINPANE_DICTIONARY_VISIBLE)),
  );
  readonly wasOpened = ko.observable(false);
  readonly closeButton = new ClosePinPaneViewModel();
  readonly searchValue = ko
    .observable<string>()
    .extend({ rateLimit: { timeout: 250, method: 'notifyWhenChangesStop' } });
  readonly searchText = translateString('search');
  readonly clearSearchText = translateString('clearSearch');
  readonly leaveListText = translateString('leaveList');
  readonly clearSearchVisible = ko.pureComputed(() => Boolean(this.searchValue()));
  mode: number = Constants.NEW_MODE;
  /** The pane as it was before the choice that leads to another display. */
  savedState: PinPaneState | null = null;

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
  readonly clearSelectedListVisible = ko.pureComputed(() => this._selectedList() !== null);

  /** Tag name of the list or asset that is on display, or was before the details of an equipment. */
  private shownPoint: string | null | undefined;
  /** What the list on display held when its display came, if that was known: its rows don't follow changes. */
  private shownItems: readonly string[] | undefined;
  private readonly awaited = ko.observable<AwaitedList | null>(null);
  /** Tag names of the lists that the server has still to delete. */
  private readonly leaving = ko.observableArray<string>();
  /** The pane waits for the server to offer a list, or to delete one. */
  readonly disabled = ko.pureComputed(() => this.awaited()?.sequel === 'wait' || this.leaving().length > 0);

  private readonly ticks = new TickedEquipment();
  /** Tag names of the equipment that is saved with the list. */
  readonly selectedListItems = this.ticks.tagNames;
  readonly selectedListItemFullNames = this.ticks.fullNames;
  /** The equipment isn't saved yet. */
  readonly editing = this.ticks.isChanged;
  private readonly saves = new ListSaves(({ list, before, display }, items) => {
    if (list !== this.chosenTagName()) return;
    this.ticks.confirm(items);
    // Saved without a change, it is on display already, unless what was ticked still leads away from it.
    const isShown = list === this.shownPoint && isSame(this.shownItems, items) && isSame(before, items);
    if (!isShown || latestDisplay()?.isEditingList) this.endEdit(display);
  });

  readonly controlVisibility = ko.computed(() => {
    if (this._selectedList()) this.editListMode();
    else this.newListMode();
    const isContentKnown = this.ticks.isKnown();
    this.saveList.enabled(isContentKnown);
    this.copyList.enabled(isContentKnown);
    // A list of unknown content can at least be renamed, unless a tree is about to tell what it holds.
    this.editList.enabled(isContentKnown || !this.ticks.hasTree);
  });

  constructor() {
    Object.assign(globalThis, { pinPaneViewModel: this });
    ko.when(this.visible, () => this.wasOpened(true));
    this.closeButton.setTooltip(translateString('close'));
    this._selectedList.subscribe((row) => bus.publish(Constants.PINPANE_SELECTED_LIST, row));
    ko.computed(() => {
      const items = this.selectedListItems();
      bus.publish(Constants.PINPANE_SELECTED_LIST_ITEMS, this.ticks.isKnown() ? items : undefined);
    });
    bus.subscribe(Constants.TOPIC_COMMAND_PINTREE, () => this._togglePinTree());
    bus.subscribe(Constants.TOPIC_COMMAND_SAVELIST, () => this._saveList());
    bus.subscribe(Constants.TOPIC_COMMAND_DELETELIST, () => this._deleteList());
    bus.subscribe(Constants.TOPIC_COMMAND_CLEARLIST, () => this._clearList());
    bus.subscribe(Constants.EVENT_SELECTED_LIST_CHANGED, (row) => this._changeSelectedList(row));
    bus.subscribe(Constants.TOPIC_MENU_LISTS, (rows) => this.offerLists(rows));
    bus.subscribe(Constants.TOPIC_COMMAND_WAIT_FOR_LIST, (message) => this._waitForList(message));
    bus.subscribe(Constants.TOPIC_NAVIGATING, (next) => {
      if (!next) this.takeChoiceBack();
    });
    bus.subscribe(Constants.EVENT_ASSETMODEL_CHANGED, () => {
      const selected = this._selectedList.peek();
      if (selected && this.ticks.learn(EquipmentListProvider.contentOf(tagNameOf(selected)))) {
        this.showAnew(selected);
      }
    });
  }

  /** Called for each display before anything else of it. */
  initialise({ inputContext, pointName }: ViewContext): void {
    this.savedState = null;
    this.shownItems = EquipmentListProvider.contentOf(pointName ?? '');
    this.ticks.isClicked = false;
    // A list that the server never offers must not block the pane for good.
    if (this.awaited.peek()?.sequel === 'wait') this.decide('choose');
    if (ConvUtil.toBool(inputContext?.clearPinPane)) this.clearView();
  }

  /** Called for each display that has a pane. */
  followDisplay(pointName: string | null | undefined): void {
    this.shownPoint = pointName;
    const row = this.findList(pointName);
    if (!this.editing.peek() && tagNameOf(row) !== this.chosenTagName()) this.turnTo(row);
  }

  clearView(): void {
    this.savedState = null;
    this.decide('tell');
    this.turnTo(null);
    bus.publish(Constants.EVENT_SELECTED_LIST_CHANGED, null);
  }

  getState(): PinPaneState {
    return this.savedState ?? this._saveState();
  }

  restoreState(state: PinPaneState | null): void {
    if (!state) return;
    const { equipmentLists, selectedListItems, selectedListItemFullNames: fullNames } = state;
    // The server may have none left.
    const isOffered = bus.last(Constants.TOPIC_MENU_LISTS) !== undefined;
    if (!isOffered && Array.isArray(equipmentLists)) this.offerLists(equipmentLists);
    const tagName = this.presentNameOf(state.tagName ?? '');
    const row = this.findList(tagName);
    if (tagName && !row) this.awaited({ list: tagName, sequel: 'choose' });
    else this.decide('tell');
    const tagNames = Array.isArray(selectedListItems) ? selectedListItems : undefined;
    const saved = EquipmentListProvider.contentOf(tagNameOf(row));
    const isSaved = !state.editing || (saved !== undefined && isSame(saved, tagNames));
    if (!isSaved && Array.isArray(fullNames)) {
      this._selectedList(row);
      this.ticks.tick(tagNames, fullNames, true, saved);
    } else this.returnToDisplay(tagName);
  }

  /** An edited list has another tag name, which the server may give to a new list once the old one is gone. */
  presentNameOf(tagName: string): string {
    return this.findList(tagName) ? tagName : (EquipmentListProvider.successorOf(tagName) ?? tagName);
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
    this.ticks.isClicked = true;
  }

  /** For the station's list tree: what is ticked in it now. False while it is still to show something else. */
  updateSelectedListItems(tagNames: string[]): boolean {
    const news = this.ticks.report(tagNames);
    if (news === 'change') {
      this.showTopLevel({ tagNames });
      bus.publish(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, tagNames);
    }
    return news !== 'late';
  }

  clearSearch(): void {
    this.searchValue('');
    passFocus('#pinPane input');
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
    const successor = this.successor();
    const tagName = successor?.list ?? this.chosenTagName();
    const editing = this.isUnsavedIn(successor);
    return {
      visible: this.visible.peek(),
      mode: this.mode,
      equipmentLists: this.equipmentLists.peek().map(toPlainRow),
      editing,
      ...(tagName && { tagName }),
      // The server knows what a list without changes holds.
      ...((editing || !tagName) && {
        selectedListItems: [...this.selectedListItems.peek()],
        selectedListItemFullNames: [...this.selectedListItemFullNames.peek()],
      }),
    };
  }

  private _togglePinTree(): void {
    // Closes the drop-down that may hold the button.
    bus.publish(Constants.EVENT_SELECTION_CHANGED, { caller: this } satisfies SelectionChangedMessage);
    this.visible(!this.visible.peek());
    passFocus(this.visible.peek() ? '#pinPane select' : '#header .headerTitleBlockEnabled');
  }

  private _chooseList(row: MenuRow | null): void {
    // The chooser goes back to its caption by itself when the chosen list is no longer offered.
    if (!row && !this.findList(this.chosenTagName())) return;
    this.savedState ??= this._saveState();
    this.decide('tell');
    this.turnTo(row);
    bus.publish(Constants.EVENT_SELECTED_LIST_CHANGED, row);
    // The display still shows only the list's equipment.
    if (!row) this.returnHome();
  }

  /** The display of the chosen list hasn't come. */
  private takeChoiceBack(): void {
    const { savedState } = this;
    this.savedState = null;
    // What was ticked since without a click has led to no other display.
    if (!this.editing.peek()) this.restoreState(savedState);
  }

  private _changeSelectedList(row: MenuRow | null): void {
    const text = row && `${this.getItemText(row)} (${this.getItemPoint(row)})`;
    log.info`PinPaneViewModel::_changeSelectedList | Change to list ${text}`;
    if (row?.command) publishCommand({ command: row.command });
  }

  /** Chooses a list as the server knows it, or none, without leading to its display. */
  private turnTo(row: MenuRow | null, content?: readonly string[]): void {
    const tagName = tagNameOf(row);
    const isOther = tagName !== this.chosenTagName();
    const isChanged = this.editing.peek();
    if (isChanged && !isOther) this.showAnew(row);
    else this._selectedList(row);
    if (!row) this.ticks.tick([], [], false);
    else if (isOther) {
      this.ticks.follow(content ?? EquipmentListProvider.contentOf(tagName));
      // Somebody else may have changed it; the tree's first ticks would pass for theirs.
      if (this.ticks.hasTree) EquipmentListProvider.getAssetModel();
    } else if (isChanged) this.ticks.follow(this.ticks.saved);
  }

  /** The tree shows a list anew only when it is chosen anew. */
  private showAnew(row: MenuRow | null): void {
    this._selectedList(null);
    this._selectedList(row);
  }

  private findList(tagName: string | null | undefined): MenuRow | null {
    return (tagName && this.equipmentLists.peek().find((row) => tagNameOf(row) === tagName)) || null;
  }

  private chosenTagName(): string {
    return tagNameOf(this._selectedList.peek());
  }

  private offerLists(rows: MenuRow[]): void {
    const wasOffered = this.findList(this.shownPoint);
    this.equipmentLists(rows.filter((row) => row?.source));
    this.followEdit();
    this.takeAwaited();
    // The display of a list can come before the list is offered.
    if (!wasOffered && this.findList(this.shownPoint)) this.followDisplay(this.shownPoint);
    const selected = this._selectedList.peek();
    if (!selected) return;
    const row = this.findList(tagNameOf(selected));
    if (row) this._selectedList(row);
    else this.loseList(selected);
  }

  /** Whoever has gone back to a list before its edit was through sees the edited one. */
  private followEdit(): void {
    const replaces = this.chosenTagName();
    const list = this.presentNameOf(replaces);
    if (list === replaces || list === this.successor()?.list) return;
    this.awaited({ list, replaces, sequel: 'choose' });
  }

  private _waitForList({ list, replaces = '', ...message }: WaitForListMessage): void {
    if (!list) return;
    const chosen = this.chosenTagName();
    // Somebody else may have deleted the chosen list meanwhile, and left what is ticked.
    const isMadeOfTicks = this.editing.peek() && isSame(message.items, this.selectedListItems.peek());
    const sequel = replaces === chosen || (!chosen && isMadeOfTicks) ? 'wait' : 'tell';
    this.awaited({ ...message, list, replaces, sequel });
    // The server may have offered it before it replied.
    this.takeAwaited();
  }

  /** Changes what follows once the awaited list is there. */
  private decide(sequel: AwaitedList['sequel']): void {
    const awaited = this.awaited.peek();
    if (awaited) this.awaited({ ...awaited, sequel });
  }

  /** The awaited list, if it is to be chosen. */
  private successor(): AwaitedList | null {
    const awaited = this.awaited.peek();
    return awaited?.sequel === 'tell' ? null : awaited;
  }

  /** Whether the operator has ticked something else than what a new list was made of. */
  private isUnsavedIn(list: AwaitedList | null): boolean {
    return this.editing.peek() && !isSame(list?.items, this.selectedListItems.peek());
  }

  /** Chooses the awaited list, if it is there. */
  private takeAwaited(): void {
    const awaited = this.awaited.peek();
    const row = this.findList(awaited?.list);
    if (!awaited || !row) return;
    const successor = this.successor();
    this.awaited(null);
    if (awaited.message) tellOperator(awaited.message);
    if (!successor) return;
    const { list, replaces, items, display } = successor;
    if (this.isUnsavedIn(successor)) this.keepTicksFor(row, items);
    else this.turnTo(row, items);
    // What is on display may no longer exist.
    if (replaces && replaces !== list && replaces === pointOnDisplay()) this.goToList();
    else this.endEdit(display);
  }

  /**
   * What is ticked may be saved now. Then the list's own display takes the place of that of all equipment, and of itself:
   * its rows are still the ones before.
   * @param display where the operator was when they saved it; an answer doesn't lead them away from another
   */
  private endEdit(display: InputContext | undefined): void {
    if (this.editing.peek()) return;
    const point = pointOnDisplay();
    const isThere = point === Constants.POINT_TOPLEVEL_ASSET || point === this.chosenTagName();
    if (isThere && latestDisplay() === display) this.goToList();
    else this.returnToDisplay();
  }

  private goToList(): void {
    this.savedState ??= this._saveState();
    this._changeSelectedList(this._selectedList.peek());
  }

  /** Forgets what was ticked for a list; the display no longer shows only that. */
  private returnToDisplay(list = this.chosenTagName()): void {
    this.turnTo(this.findList(this.shownPoint));
    if (list && list !== this.shownPoint) bus.publish(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, []);
  }

  /** The chosen list is gone; what isn't saved yet stays. */
  private loseList(list: MenuRow): void {
    const tagName = tagNameOf(list);
    const isReplaced = this.successor()?.replaces === tagName;
    const isDeleted = this.leaving.peek().includes(tagName);
    if (isReplaced || (this.editing.peek() && !isDeleted)) this.keepTicksFor(null);
    else this.turnTo(null);
    if (isReplaced || isDeleted) return;
    const description = ConvUtil.toString(list.source?.value1);
    const notice = new ListNotification(tagName, description + translateString('lostList'), 'lostListHelp');
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, notice);
    // Nothing names the list's display any more, and it would pass for that of all equipment.
    if (!this.editing.peek() && tagName === pointOnDisplay()) this._navigateHome();
  }

  /** Chooses another list, or none, and leaves ticked what is. */
  private keepTicksFor(row: MenuRow | null, content = EquipmentListProvider.contentOf(tagNameOf(row))): void {
    this._selectedList(row);
    const { tagNames, fullNames } = this.ticks;
    this.ticks.tick([...tagNames.peek()], [...fullNames.peek()], this.editing.peek(), content);
  }

  private _saveList(): void {
    const selected = this._selectedList.peek();
    if (!selected || !this.ticks.isKnown.peek()) return;
    this.ticks.confirmGuess();
    this.saves.save({
      list: tagNameOf(selected),
      description: ConvUtil.toString(selected.source?.value1),
      items: this.selectedListItems.peek(),
      before: this.ticks.saved,
      display: latestDisplay(),
    });
  }

  private _deleteList(): void {
    const selected = this._selectedList.peek();
    if (!selected) return;
    const description = this.getItemText(selected);
    bus.publish(Constants.TOPIC_COMMAND_GET_DELETE_CONFIRMATION, {
      message: translateString('confirmDeleteList') + description,
      timeout: 0,
      type: Constants.CALLOUT_TYPE_PROMPT_YESNO,
      cb: (answer) => {
        if (answer !== Constants.CALLOUT_CONFIRMATION_YES) return;
        this.deleteConfirmed(tagNameOf(selected), description);
      },
    } satisfies CalloutRequestMessage);
  }

  private deleteConfirmed(tagName: string, description: string): void {
    tellOperator(translateString('deletingList') + description);
    const endBusy = showBusy();
    const display = latestDisplay();
    this.leaving.push(tagName);
    EquipmentListProvider.deleteList(tagName, (isDeleted) => {
      endBusy();
      this.leaving.remove(tagName);
      const list = `Description: ${description}, PointName: ${tagName}`;
      if (!isDeleted) {
        log.error`PinPaneViewModel::_deleteList | Failed to Delete list, ${list}`;
        tellOperator(description + translateString('notDeletedList'));
        return;
      }
      log.info`PinPaneViewModel::_deleteList | List Deleted, ${list}`;
      tellOperator(description + translateString('deletedList'));
      // Nothing is to be saved again.
      bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, ListNotification.sourceIdOf(tagName));
      if (this.chosenTagName() === tagName) this.turnTo(null);
      // The way back to an earlier display doesn't choose it again.
      this.equipmentLists.remove((row) => tagNameOf(row) === tagName);
      const isElsewhere = latestDisplay() !== display && pointOnDisplay() !== tagName;
      if (!isElsewhere && !this.chosenTagName() && !this.editing.peek()) this._navigateHome();
    });
  }

  /** Unticks everything. The list itself stays chosen, and can be saved empty. */
  private _clearList(): void {
    this.ticks.tick([], [], true, this.ticks.saved);
    this.showTopLevel();
    bus.publish(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, []);
  }

  /** Goes where all equipment can be seen. */
  private showTopLevel(context: InputContext = {}): void {
    // The way back leads to what is ticked now, not to what was before the choice.
    this.savedState = null;
    const isThere =
      !bus.last(Constants.TOPIC_NAVIGATING) && pointOnDisplay() === Constants.POINT_TOPLEVEL_ASSET;
    if (isThere) return;
    log.info`selected list items changed. Navigate to top level`;
    this._navigateHome({ ...context, isEditingList: 'true' });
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

/** The list's tag name; empty without a list. */
function tagNameOf(row: MenuRow | null): string {
  return ko.unwrap(row?.source?.point) ?? '';
}

/** What the page shows or, if the server owes it a display, what it is about to show. Each navigation has a record. */
export function latestDisplay(): InputContext | undefined {
  return bus.last(Constants.TOPIC_NAVIGATING) ?? bus.last(Constants.TOPIC_ONNAVIGATE)?.context;
}

function pointOnDisplay(): string | null | undefined {
  const { point } = bus.last(Constants.TOPIC_NAVIGATING) ?? {};
  return point ?? bus.last(Constants.TOPIC_ONNAVIGATE)?.viewContext.pointName;
}

function toPlainRow({ command, source }: MenuRow): MenuRow {
  const { enabled = true, action = null, context = null } = command ?? {};
  return {
    command: { enabled, action, context },
    ...(source && { source: { ...source, point: ko.unwrap(source.point) } }),
  };
}
