import type {
  ColumnDefinition,
  FilterTabDefinition,
  PointDataItem,
} from '#notifications/interfaces/definitions.ts';
import { Attribute } from '#notifications/interfaces/IConstants.ts';
import type { NotificationListEvent } from '#notifications/interfaces/NotificationListEvent.ts';
import type { NotificationOperations, PointValueOperations } from '#notifications/interfaces/services.ts';
import { DataModels } from './DataModels/DataModels.ts';
import { NotificationsDataAccessor } from './NotificationsDataAccessor.ts';
import { ViewModels } from './ViewModels/ViewModels.ts';

/**
 * A live page of notifications. Its host talks to it through attributes and hears from it by events:
 *
 *     attributes ──▶ `NotificationsDataAccessor` ──▶ server ──▶ `DataModels` ──▶ `ViewModels`, the cards
 *                                                                    └─────────▶ events
 */
export class Notifications extends HTMLElement {
  static readonly observedAttributes = Object.values(Attribute);

  private static _notificationService: NotificationOperations;
  private static _eventManagerService: NotificationOperations;
  private static _pointDataService: PointValueOperations;
  private static _registered = false;

  private _dataModels: DataModels | undefined;
  private _dataAccessor: NotificationsDataAccessor | undefined;
  private _viewModels: ViewModels | undefined;

  /** The services of the first call serve every list of the page. */
  static register(
    notificationService: NotificationOperations,
    eventManagerService: NotificationOperations,
    pointDataService: PointValueOperations,
  ): void {
    if (Notifications._registered) return;
    Notifications._notificationService = notificationService;
    Notifications._eventManagerService = eventManagerService;
    Notifications._pointDataService = pointDataService;
    window.customElements?.define('zk-notifications', Notifications);
    Notifications._registered = true;
  }

  connectedCallback(): void {
    this._dataModels = new DataModels(Notifications._pointDataService);
    this._dataAccessor = new NotificationsDataAccessor(
      this._dataModels,
      Notifications._notificationService,
      Notifications._eventManagerService,
    );
    this._dataModels.initialise(this._dataAccessor);
    this._dataModels.eventSubscriber.add((event) => this.dispatchNotificationEvent(event));
    window.addEventListener('pagehide', this.release);
    // A list that was moved, or made before its page, has its attributes already.
    for (const name of Notifications.observedAttributes) {
      if (this.hasAttribute(name)) this.applyAttribute(name, this.getAttribute(name));
    }
  }

  disconnectedCallback(): void {
    this.release();
  }

  attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null): void {
    // The host sets them all again when one changes. That is no request for what is shown already, but the list may
    // have left its page, and it is the moment to start over when the server has ended the subscription.
    if (newValue !== oldValue || name === Attribute.Itemoffset) this.applyAttribute(name, newValue);
    if (newValue === oldValue) this._dataAccessor?.startSubscribeIfReady();
  }

  dispatchNotificationEvent({ name, details, bubbles = false }: NotificationListEvent): void {
    const event = new CustomEvent(name, { detail: details, bubbles });
    // The page asks it what was pressed, and how.
    this.dispatchEvent(Object.assign(event, { press: window.event }));
  }

  /** Cancels at the server what the list has subscribed. */
  disconnect(): void {
    this._dataAccessor?.disconnect();
    this._dataModels?.disconnect();
  }

  dispose(): void {
    window.removeEventListener('pagehide', this.release);
    this._dataAccessor?.dispose();
    this._dataAccessor = undefined;
    this._viewModels?.dispose();
    this._viewModels = undefined;
    this._dataModels?.dispose();
    this._dataModels = undefined;
  }

  createViewModels(listItemTemplate: string): void {
    if (!this._dataModels) return;
    this._viewModels = new ViewModels(this._dataModels, listItemTemplate);
    this._viewModels.initialise(this);
  }

  private readonly release = (): void => {
    this.disconnect();
    this.dispose();
  };

  private applyAttribute(name: string, value: string | null): void {
    const accessor = this._dataAccessor;
    const collection = this._dataModels?.notificationsDataModelCollection;
    if (!accessor || !collection) return;
    const text = value ?? '';
    switch (name) {
      case Attribute.Itemoffset: {
        const position = Number.parseInt(text, 10);
        if (position >= 0) collection.changePage(position);
        break;
      }
      case Attribute.NotificationType:
        accessor.notificationType = text;
        break;
      case Attribute.BaseFilter:
        collection.baseFilter = text;
        break;
      case Attribute.ListItemTemplate:
        if (!text || this._viewModels) break;
        this.createViewModels(text);
        accessor.listItemTemplate = text;
        break;
      case Attribute.ViewSize:
        collection.viewSize = Number.parseInt(text, 10);
        break;
      case Attribute.Sort:
        accessor.sort = text;
        break;
      case Attribute.SortDirection:
        accessor.sortDirection = text;
        break;
      case Attribute.Columns:
        takeList(text, isNamed<ColumnDefinition>, (list) => {
          accessor.columns = list;
        });
        break;
      case Attribute.PointData:
        takeList(text || '[]', isNamed<PointDataItem>, (list) => {
          collection.pointData = list;
        });
        break;
      case Attribute.Filters:
        takeList(text || '[]', isNamed<FilterTabDefinition>, (list) => {
          collection.filters = list;
        });
        break;
      case Attribute.EquipmentFilters:
        takeList(text || '[]', isText, (list) => {
          accessor.equipmentFilters = list;
        });
        break;
      case Attribute.EntityFilters:
        takeList(text || '[]', isText, (list) => {
          accessor.entityFilters = list;
        });
        break;
      case Attribute.FilterScope:
        accessor.filterScope = text;
    }
  }
}

/** Any other text than that of a JSON list changes nothing. Items that nobody can read are left out. */
function takeList<Item>(
  text: string,
  isReadable: (item: unknown) => item is Item,
  take: (list: Item[]) => void,
): void {
  let list: unknown;
  try {
    list = JSON.parse(text);
  } catch {
    return;
  }
  if (Array.isArray(list)) take(list.filter(isReadable));
}

function isNamed<Item extends { name: string }>(item: unknown): item is Item {
  return isText((item as Item | null)?.name);
}

function isText(value: unknown): value is string {
  return typeof value === 'string';
}
