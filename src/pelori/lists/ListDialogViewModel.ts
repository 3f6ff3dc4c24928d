import ko from 'knockout';
import { StationAutomation } from '#core/interop/StationAutomation.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { WaitForListMessage } from './PinPaneViewModel.ts';

type ListDialogType = 'new' | 'edit' | 'copy';

const { translateString } = StringTable;

const TYPES = {
  new: { title: 'newList', progress: 'creatingList', done: 'createdList', complete: 'listCreated' },
  edit: { title: 'editList', progress: 'savingList', done: 'savedList', complete: 'listEdited' },
  copy: { title: 'copyList', progress: 'cloningList', done: 'clonedList', complete: 'listCopied' },
} as const;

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
  /** Tells the operator what has become of the request. */
  readonly progress = ko.observable('');
  /** A request is under way; a second one would make a second list. */
  readonly isWaiting = ko.observable(false);
  readonly enableSubmit = ko.pureComputed(() => this.validInputs() && !this.isWaiting());
  readonly listTitlePlaceholderText = translateString('listnameplaceholder');
  readonly assetNamePlaceholderText = translateString('assetnameplaceholder');
  readonly submitButtonText = translateString('submitbutton');
  readonly cancelButtonText = translateString('cancelbutton');
  /** Stands for the request under way: a reply to an earlier one comes too late for what the dialog shows now. */
  private request: object | null = null;

  constructor() {
    const { LIST_DIALOG_NEW, LIST_DIALOG_EDIT, LIST_DIALOG_COPY } = ListDialogViewModel;
    for (const [topic, type] of [
      [Constants.TOPIC_COMMAND_NEWLIST, LIST_DIALOG_NEW],
      [Constants.TOPIC_COMMAND_EDITLIST, LIST_DIALOG_EDIT],
      [Constants.TOPIC_COMMAND_COPYLIST, LIST_DIALOG_COPY],
    ] as const) {
      bus.subscribe(topic, () => this.launchDialog({ type }));
    }
  }

  launchDialog({ type }: { type: ListDialogType }): void {
    this.endRequest();
    this.type = type;
    this.title(translateString(TYPES[type].title));
    if (type !== ListDialogViewModel.LIST_DIALOG_NEW) {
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
    StationAutomation.showLocationDialog(Constants.LOCATION_DIALOG_SHOW_ONLY_ASSETS);
  }

  validInputs(): boolean {
    return Boolean(this.listTitleValue());
  }

  submit(): void {
    if (!this.enableSubmit.peek() || !this.type) return;
    const title = this.listTitleValue.peek();
    const asset = this.assetNameValue.peek();
    const items = bus.last(Constants.PINPANE_SELECTED_LIST_ITEMS);
    const { point } = this.getSelectedList();
    const { type } = this;
    const progress = translateString(TYPES[type].progress) + title;
    const request = {};
    this.request = request;
    this.isWaiting(true);
    this.progress(progress);
    StationAutomation.showTemporaryMessageZoneText(progress);

    const complete = (listName: string) => {
      if (this.request !== request) {
        announce(listName, title, type);
      } else if (listName) this[TYPES[type].complete](listName);
      else {
        this.isWaiting(false);
        this.progress(`${title} was not accepted. Check the name before you try again.`);
      }
    };
    if (type !== ListDialogViewModel.LIST_DIALOG_EDIT || !point) {
      EquipmentListProvider.createList(title, asset, items ?? [], complete);
    } else if (items) EquipmentListProvider.editList(point, title, asset, items, complete);
    // Nobody has told what the list holds: it must not be replaced by an empty one.
    else EquipmentListProvider.renameList(point, title, complete);
  }

  listCreated(listName: string): void {
    this.complete(listName, 'new');
  }

  listEdited(listName: string): void {
    this.complete(listName, 'edit');
  }

  listCopied(listName: string): void {
    this.complete(listName, 'copy');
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

  private complete(listName: string, type: ListDialogType): void {
    announce(listName, this.listTitleValue.peek(), type);
    this.hide();
  }

  private endRequest(): void {
    this.request = null;
    this.isWaiting(false);
    this.progress('');
  }
}

/** @param list tag name */
function announce(list: string, title: string, type: ListDialogType): void {
  bus.publish(Constants.TOPIC_COMMAND_WAIT_FOR_LIST, {
    list,
    message: title + translateString(TYPES[type].done),
  } satisfies WaitForListMessage);
}
