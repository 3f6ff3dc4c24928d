import ko, { type Observable } from 'knockout';
import { CommandConfig } from '#pelori/commands/CommandConfig.ts';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import { ColumnDefinition, type PagePart } from '#pelori/data/ViewDefinition.ts';
import type { Notice } from '#pelori/notices/Notice.ts';
import {
  DisconnectedNotification,
  FailedToConnectToServerNotification,
} from '#pelori/notices/NotificationViewModels.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import {
  lastPageOffset,
  offerPageSizes,
  PAGE_SIZES,
  PaginationViewModel,
} from '#pelori/tables/PaginationViewModel.ts';
import { SortControlViewModel } from '#pelori/tables/SortControlViewModel.ts';

/** What the element tells: the page it shows, or how much all its tabs hold, an equipment to go to, or an error. */
type ListEvent = CustomEvent<{
  itemOffset?: number;
  pageSize?: number;
  totalItems?: number;
  point?: string;
  errorType?: string;
  /** ms since 1970 */
  lastAnswerTime?: number;
}>;

/** The card of a notification list: what its element takes as attributes, a sort control and a page bar. */
export class NotificationListViewModel extends ContentViewModelBase {
  readonly requestedItemOffset = ko.observable(0);
  readonly notificationType = ko.observable('');
  readonly baseFilter = ko.observable('');
  readonly listItemTemplate = ko.observable('');
  readonly scrollWindowSizeDesired = ko.observable(5);
  readonly requestedSort = ko.observable('');
  readonly requestedSortDirection = ko.observable('');
  readonly columns = ko.observable<string>();
  readonly pointData = ko.observable<string>();
  readonly filters = ko.observable<string>();
  readonly equipmentFilters = ko.observable('');
  readonly entityFilters = ko.observable('');
  readonly filterScope = ko.observable('');

  readonly paginationControl = new PaginationViewModel();
  readonly sortControl = new SortControlViewModel();
  /** What the sort control shows; it follows the two as they change. */
  readonly sort = { name: this.requestedSort, direction: this.requestedSortDirection };
  scrollWindowSizes: readonly number[] = PAGE_SIZES;
  readonly hideRowCountSelection = ko.observable(false);
  columnDefinition: ColumnDefinition[] = [];

  private readonly subscriptions: BusSubscription[] = [];
  /** The notices on the page that are about this list, at most one of each kind. */
  private readonly notices = new Map<string, Notice>();

  override initialise(cell: object): void {
    const { definition, viewContext } = cell as { definition: PagePart; viewContext?: ViewContext | null };
    this.listenToControls();
    const texts: [Observable<string>, unknown][] = [
      [this.notificationType, definition.notificationType],
      [this.baseFilter, definition.filterDef],
      [this.listItemTemplate, definition.listItemTemplate],
      [this.requestedSort, definition.defaultSortDisplayElementBinding],
      [this.requestedSortDirection, definition.defaultSortDirection],
      [this.filterScope, definition.filterScope],
    ];
    for (const [member, value] of texts) member(ConvUtil.toString(value));
    const lists: [Observable<string | undefined>, unknown][] = [
      [this.columns, definition.columnDefinition],
      [this.pointData, definition.pointDataDefinition],
      [this.filters, definition.configuredFilters],
    ];
    for (const [member, value] of lists) if (value != null) member(JSON.stringify(value));

    const pageSize = ConvUtil.toNumber(definition.initialPageSize);
    if (pageSize > 0) {
      this.scrollWindowSizeDesired(pageSize);
      this.scrollWindowSizes = offerPageSizes(pageSize);
    }
    this.hideRowCountSelection(ConvUtil.toBool(definition.hideRowCountSelection));
    if (viewContext?.pointName) {
      const points = JSON.stringify([viewContext.pointName]);
      this.equipmentFilters(points);
      this.entityFilters(points);
    }

    this.paginationControl.initialise(this.requestedItemOffset, this.scrollWindowSizeDesired, 0);
    this.columnDefinition = (definition.columnDefinition ?? [])
      .filter(({ name }) => name)
      .map((column) => new ColumnDefinition(column));
    this.sortControl.initialise(this.columnDefinition, this.sort);
  }

  override destroy(): void {
    for (const subscription of this.subscriptions.splice(0)) subscription.dispose();
    this.withdrawNotices();
  }

  /** Takes over the page that the server shows; one behind the end of the list is left for the last one. */
  updatePagination(_data: unknown, { detail: { itemOffset, pageSize, totalItems } }: ListEvent): void {
    if (itemOffset == null || pageSize == null || totalItems == null) return;
    this.withdrawNotices();
    this.paginationControl.update(itemOffset, pageSize, totalItems);
    this.requestedItemOffset(itemOffset < totalItems ? itemOffset : lastPageOffset(totalItems, pageSize));
    this.scrollWindowSizeDesired(pageSize);
  }

  /** Another tab or page size begins at the top. The page bar says so before the server does, since the operator may go on. */
  showFirstPage(): void {
    this.requestedItemOffset(0);
  }

  navigateToEquipment(_data: unknown, { detail: { point } }: ListEvent): void {
    if (!point) return;
    const command = new CommandConfig();
    command.onDataUpdate({ action: 'NavigateInternal', context: { point } });
    publishCommand({ command });
  }

  showError(_data: unknown, { detail: { errorType, lastAnswerTime } }: ListEvent): void {
    if (errorType === Constants.ERROR_TYPE_NOTIFLIST_FAILEDTOCONNECT) {
      this.showNotice(new FailedToConnectToServerNotification());
    } else if (errorType === Constants.ERROR_TYPE_NOTIFLIST_DISCONNECT) {
      this.showNotice(new DisconnectedNotification(lastAnswerTime));
    }
  }

  /** The controls only announce what the operator chooses. It is taken over here, and they show it then. */
  private listenToControls(): void {
    this.subscriptions.push(
      this.paginationControl.subscribe(this.requestedItemOffset),
      ...this.sortControl.subscribe(({ newSortName, newDirectionName }) => {
        if (newSortName != null) this.requestedSort(newSortName);
        if (newDirectionName != null) this.requestedSortDirection(newDirectionName);
      }),
    );
  }

  private showNotice(notice: Notice): void {
    this.notices.set(notice.sourceId, notice);
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, notice);
  }

  /** To be called when the server has answered the list again, or when the list goes. */
  private withdrawNotices(): void {
    for (const notice of this.notices.values()) bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, notice);
    this.notices.clear();
  }
}
