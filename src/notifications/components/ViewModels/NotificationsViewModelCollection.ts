import ko, { type Observable } from 'knockout';
import type { DataModels, NotificationListUpdate } from '#notifications/components/DataModels/DataModels.ts';
import type { NotificationDataModel } from '#notifications/components/DataModels/NotificationDataModel.ts';
import { FieldName, ListItemTemplateType } from '#notifications/interfaces/IConstants.ts';
import { PageState } from '#notifications/interfaces/PageState.ts';
import { readListTemplate } from '#notifications/templates/templates.ts';
import { AppAlarmEventViewModel } from './AppAlarmEventViewModel.ts';
import { AppAlarmViewModel } from './AppAlarmViewModel.ts';
import type { CardViewModel } from './CardViewModel.ts';
import { filterColorRules } from './filterColorRules.ts';
import { RecommendationViewModel } from './RecommendationViewModel.ts';
import { ShownCards } from './ShownCards.ts';
import { SystemAlarmViewModel } from './SystemAlarmViewModel.ts';

/** The host binds the element and all that is in it, so the cards come later. */
const BINDING_DELAY_MS = 1000;

const KINDS_OF_CARD: readonly string[] = Object.values(ListItemTemplateType);

/** Properties of the elements in the templates. */
const BOUND_PROPERTIES = ['alarmState', 'type', 'filterDisplayNames', 'filterValues', 'filterCounts'];

/** The filter tabs and the cards under them. */
export class NotificationsViewModelCollection {
  readonly numNotifications = ko.observable(0);
  readonly notificationViewModels = ko.observableArray<CardViewModel>();
  /** The kind of the cards, one of `ListItemTemplateType`. */
  readonly listItemTemplate: Observable<string>;

  readonly filterNames = ko.observableArray<string>();
  readonly filterVals = ko.observableArray<string>();
  /** The chosen tab. */
  readonly defaultFilter = ko.observable<string>();
  /** Null for a tab that isn't counted yet. */
  readonly filterTotals = ko.observableArray<number | null>();

  private readonly pageState = ko.observable<PageState>(PageState.Asked);
  /** What shows is old: the server is silent, or another page is on its way. */
  readonly isOutdated = ko.pureComputed(() => this.pageState() !== PageState.Live);
  readonly isLost = ko.pureComputed(() => this.pageState() === PageState.Lost);
  /** Stands in for cards. */
  readonly emptyText = ko.pureComputed(() => {
    if (!KINDS_OF_CARD.includes(this.listItemTemplate())) return "This display can't show its notifications";
    if (this.numNotifications() || this.isLost()) return '';
    return this.isOutdated() ? 'Asking the server…' : 'No notifications';
  });
  /** The latest alarms, for who can't see them come. */
  readonly news = ko.observable('');
  private newestTime = Number.NEGATIVE_INFINITY;

  private bindingTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly listElement = document.createElement('div');
  private readonly shownCards = new ShownCards(this.listElement);
  private readonly filterColors = document.createElement('style');

  constructor(
    private readonly dataModels: DataModels,
    listItemTemplate: string,
  ) {
    // A display may write it in any letter case.
    this.listItemTemplate = ko.observable(listItemTemplate.toLowerCase());
    this.takeFilters();
    this.takeCounts();
    for (const name of BOUND_PROPERTIES) {
      ko.bindingHandlers[name] = {
        update: (element, valueAccessor) => {
          element[name] = ko.unwrap(valueAccessor());
        },
      };
    }
  }

  initialise(parent: HTMLElement): void {
    this.bindingTimer = setTimeout(() => this.bind(parent), BINDING_DELAY_MS);
    const { dataModels } = this;
    dataModels.updateSubscriber.add((update) => this.processUpdate(update));
    dataModels.updatePointDataSubscriber.add((notification) =>
      this.getNotificationByCookie(notification.cookie)?.update(notification),
    );
    dataModels.updateFilterSubscriber.add(() => {
      this.updateFilterColorClasses();
      this.takeFilters();
      this.collection.currentFilterVal = this.collection.defaultFilterVal;
    });
    dataModels.updateCountsSubscriber.add(() => this.takeCounts());
    dataModels.stateSubscriber.add((state) => this.pageState(state));
  }

  filterChanged(_data: unknown, { target }: Event): void {
    this.collection.currentFilterVal = (target as HTMLInputElement).value;
  }

  reload(): void {
    this.dataModels.dataAccessor?.reload();
  }

  updateFilterColorClasses(): void {
    this.filterColors.textContent = filterColorRules(this.collection.getFilterColors());
    document.head.append(this.filterColors);
  }

  /** A card stays as long as its notification does, so that no button goes from under the operator's finger. */
  processUpdate({ notifications }: NotificationListUpdate): void {
    const shown = this.notificationViewModels.peek();
    const restoreFocus = this.shownCards.rememberFocus();
    const cards = notifications.toReversed().flatMap((notification) => {
      const card = this.getNotificationByCookie(notification.cookie);
      card?.update(notification);
      return card ?? this.createNotificationViewModel(notification) ?? [];
    });
    if (cards.length !== shown.length || cards.some((card, place) => card !== shown[place])) {
      this.notificationViewModels(cards);
    }
    this.numNotifications(cards.length);
    this.shownCards.guardButtons(cards);
    this.announce(notifications);
    restoreFocus();
  }

  /** None for an unknown kind of card. */
  createNotificationViewModel(notification: NotificationDataModel): CardViewModel | undefined {
    const { actionNotifications, signalEvent } = this.collection;
    switch (this.listItemTemplate.peek()) {
      case ListItemTemplateType.Recommendation:
        return new RecommendationViewModel(actionNotifications, signalEvent, notification);
      case ListItemTemplateType.SystemAlarm:
        return new SystemAlarmViewModel(actionNotifications, notification);
      case ListItemTemplateType.AppAlarm:
        return new AppAlarmViewModel(signalEvent, notification);
      case ListItemTemplateType.AppAlarmEvent:
        return new AppAlarmEventViewModel(signalEvent, notification);
    }
  }

  getNotificationByCookie(cookie: string): CardViewModel | undefined {
    return this.notificationViewModels.peek().find((card) => card.cookie === cookie);
  }

  dispose(): void {
    clearTimeout(this.bindingTimer);
    ko.removeNode(this.listElement);
    this.filterColors.remove();
  }

  private get collection() {
    return this.dataModels.notificationsDataModelCollection;
  }

  private takeFilters(): void {
    this.filterNames(this.collection.getFilterDisplayNames());
    this.filterVals(this.collection.getFilterVals());
    this.defaultFilter(this.collection.defaultFilterVal);
  }

  private takeCounts(): void {
    this.filterTotals(this.collection.getFilterCounts());
  }

  /** Says what has come since the last page, unless the operator has asked for another one. */
  private announce(notifications: NotificationDataModel[]): void {
    const latest = notifications.filter((notification) => timeOf(notification) > this.newestTime);
    this.newestTime = Math.max(this.newestTime, ...latest.map(timeOf));
    // An event repeats what the list of its alarm has said.
    const areEvents = this.listItemTemplate.peek() === ListItemTemplateType.AppAlarmEvent;
    if (!latest.length || areEvents || this.pageState.peek() === PageState.Asked) return;
    const cards = latest.map(({ cookie }) => this.getNotificationByCookie(cookie));
    this.news(cards.map((card) => `${card?.description()}, ${card?.hostTime()}`).join('; '));
  }

  private bind(parent: HTMLElement): void {
    this.listElement.className = 'notificationlist-notifications-collection';
    this.listElement.append(...ko.utils.parseHtmlFragment(readListTemplate()));
    parent.append(this.listElement);
    ko.applyBindings(this, this.listElement);
    // The first page mostly comes before.
    this.shownCards.guardButtons(this.notificationViewModels.peek());
  }
}

function timeOf(notification: NotificationDataModel): number {
  return Number(notification.getFieldValue(FieldName.Time));
}
