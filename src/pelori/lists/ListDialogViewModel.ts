import ko from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { ListNotification } from '#pelori/notices/NotificationViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { tellOperator } from '#pelori/page/tellOperator.ts';
import type { InputContext } from '#pelori/page/ViewContext.ts';
import { latestDisplay, type WaitForListMessage } from './PinPaneViewModel.ts';

type ListDialogType = 'new' | 'edit' | 'copy';

const { translateString } = StringTable;

const TYPES = {
  new: { title: 'newList', progress: 'creatingList', done: 'createdList', complete: 'listCreated' },
  edit: { title: 'editList', progress: 'savingList', done: 'savedList', complete: 'listEdited' },
  copy: { title: 'copyList', progress: 'cloningList', done: 'clonedList', complete: 'listCopied' },
} as const;

interface ListRequest {
  type: ListDialogType;
  title: string;
  /** Tag name of the list that was chosen then; empty without one. */
  replaces: string;
  /** Absent when nobody has told what the list holds. */
  items: string[] | undefined;
  /** What was on display then. */
  display: InputContext | undefined;
}

/** Asks for the name of a new, changed or copied equipment list, which gets the equipment picked in the pinned pane. */
export class ListDialogViewModel {
  static readonly LIST_DIALOG_NEW = 'new';
  static readonly LIST_DIALOG_EDIT = 'edit';
  static readonly LIST_DIALOG_COPY = 'copy';

  readonly visible = ko.observable(false);
  readonly listTitleValue = ko.observable('');
  /** The asset that holds the list. */
  readonly assetNameValue = ko.observable('');
  readonly title = ko.observable('');
  type: ListDialogType | '' = '';
  /** Tag name of the list that the dialog was opened for; empty without one. A late display may turn the pane to another. */
  private list = '';
  /** What is ticked for it; absent when nobody has told what the list holds. */
  private items: string[] | undefined;
  /** Tells the operator what has become of the request. */
  readonly progress = ko.observable('');
  /** What the server has been asked for and the dialog waits for; a second request would make a second list. */
  private readonly request = ko.observable<ListRequest | null>(null);
  readonly isWaiting = ko.pureComputed(() => this.request() !== null);
  readonly enableSubmit = ko.pureComputed(() => this.validInputs() && !this.isWaiting());
  readonly listTitlePlaceholderText = translateString('listnameplaceholder');
  readonly assetNamePlaceholderText = translateString('assetnameplaceholder');
  readonly submitButtonText = translateString('submitbutton');
  readonly cancelButtonText = translateString('cancelbutton');

  constructor() {
    const { LIST_DIALOG_NEW, LIST_DIALOG_EDIT, LIST_DIALOG_COPY } = ListDialogViewModel;
    for (const [topic, type] of [
      [Constants.TOPIC_COMMAND_NEWLIST, LIST_DIALOG_NEW],
      [Constants.TOPIC_COMMAND_EDITLIST, LIST_DIALOG_EDIT],
      [Constants.TOPIC_COMMAND_COPYLIST, LIST_DIALOG_COPY],
    ] as const) {
      bus.subscribe(topic, () => this.launchDialog({ type }));
    }
    bus.subscribe(Constants.PINPANE_SELECTED_LIST_ITEMS, (items) => {
      const { point = '' } = this.getSelectedList();
      if (point !== this.list && point !== EquipmentListProvider.successorOf(this.list)) return;
      this.list = point;
      this.items = items;
    });
  }

  launchDialog({ type }: { type: ListDialogType }): void {
    this.endRequest();
    this.type = type;
    this.title(translateString(TYPES[type].title));
    this.list = this.getSelectedList().point ?? '';
    this.items = bus.last(Constants.PINPANE_SELECTED_LIST_ITEMS);
    if (type !== ListDialogViewModel.LIST_DIALOG_NEW) {
      // The new list is made of what is ticked, and somebody else may have changed that.
      EquipmentListProvider.getAssetModel();
      const { title, asset } = this.getSelectedList();
      if (title) this.listTitleValue(title);
      if (asset) this.assetNameValue(asset);
    }
    this.show();
  }

  getSelectedList(): { title?: string; asset?: string; point?: string } {
    const { value1, value2, point } = bus.last(Constants.PINPANE_SELECTED_LIST)?.source ?? {};
    if (value1 == null || value2 == null || point == null) return {};
    const text = (value: unknown) => ConvUtil.toString(ko.unwrap(value));
    return { title: text(value1), asset: text(value2), point: text(point) };
  }

  show(): void {
    this.visible(true);
  }

  hide(): void {
    this.reset();
    this.visible(false);
  }

  reset(): void {
    this.endRequest();
    this.listTitleValue('');
    this.assetNameValue('');
  }

  /** The station answers with "onUserObjectNotify". */
  showAssetDialog(): void {
    askStation('LocationDialog', (station) =>
      station.showLocationDialog(Constants.LOCATION_DIALOG_SHOW_ONLY_ASSETS),
    );
  }

  validInputs(): boolean {
    return Boolean(this.listTitleValue());
  }

  submit(): void {
    const { type, list: replaces, items } = this;
    if (!this.enableSubmit.peek() || !type) return;
    const title = this.listTitleValue.peek();
    const asset = this.assetNameValue.peek();
    const request: ListRequest = { type, title, replaces, items, display: latestDisplay() };
    const progress = translateString(TYPES[type].progress) + title;
    this.request(request);
    this.progress(progress);
    tellOperator(progress);

    const complete = (listName: string) => {
      // The operator has closed the dialog, and may have opened it for another list.
      if (this.request.peek() !== request) announce(listName, request);
      else if (listName) this[TYPES[type].complete](listName);
      else {
        this.request(null);
        this.progress(unconfirmed(title));
      }
    };
    if (type !== ListDialogViewModel.LIST_DIALOG_EDIT || !replaces) {
      EquipmentListProvider.createList(title, asset, items ?? [], complete);
    } else if (items) EquipmentListProvider.editList(replaces, title, asset, items, complete);
    // Nobody has told what the list holds: it must not be replaced by an empty one.
    else EquipmentListProvider.renameList(replaces, title, complete);
  }

  listCreated(listName: string): void {
    this.complete(listName);
  }

  listEdited(listName: string): void {
    this.complete(listName);
  }

  listCopied(listName: string): void {
    this.complete(listName);
  }

  /** For the station's "onUserObjectNotify": it also tells the asset that was chosen in its location dialog. */
  onUserObjectNotify({ detail }: CustomEvent<string | null>): void {
    if (!this.visible.peek() || !detail) return;
    try {
      const { id, parameter } = (JSON.parse(detail) ?? {}) as { id?: unknown; parameter?: string };
      const isAsset = Number.parseInt(String(id), 10) === Constants.USER_OBJECT_NOTIFY_ID_ASSET_NAME;
      if (isAsset && parameter) this.assetNameValue(parameter);
    } catch (error) {
      PeloriFunctionalLogger.exception(error, 'ListDialogViewModel::onUserObjectNotify');
    }
  }

  private complete(listName: string): void {
    const request = this.request.peek();
    if (request) announce(listName, request);
    this.hide();
  }

  private endRequest(): void {
    this.request(null);
    this.progress('');
  }
}

const unconfirmed = (title: string) =>
  `${title} was not confirmed. Check the name and the lists before you try again.`;

/** @param list tag name; empty when the server refused it, or its answer was lost */
function announce(list: string, { type, title, replaces, items, display }: ListRequest): void {
  if (!list) {
    tellOperator(unconfirmed(title));
    return;
  }
  // Whatever others have made of the list under its old name no longer matters.
  if (type === ListDialogViewModel.LIST_DIALOG_EDIT) {
    bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, ListNotification.sourceIdOf(replaces));
  }
  bus.publish(Constants.TOPIC_COMMAND_WAIT_FOR_LIST, {
    list,
    message: title + translateString(TYPES[type].done),
    replaces,
    items,
    display,
  } satisfies WaitForListMessage);
}
