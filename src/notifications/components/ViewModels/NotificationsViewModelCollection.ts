import ko, { type Observable } from 'knockout';
import { PressGuard } from '#core/utils/PressGuard.ts';
import type { DataModels, NotificationListUpdate } from '#notifications/components/DataModels/DataModels.ts';
import type { NotificationDataModel } from '#notifications/components/DataModels/NotificationDataModel.ts';
import {
  FieldName,
  ListItemTemplateType,
  RecommendationState,
} from '#notifications/interfaces/IConstants.ts';
import { PageState } from '#notifications/interfaces/PageState.ts';
import { readListTemplate } from '#notifications/templates/templates.ts';
import { ActionCardViewModel } from './ActionCardViewModel.ts';
import { AppAlarmEventViewModel } from './AppAlarmEventViewModel.ts';
import { AppAlarmViewModel } from './AppAlarmViewModel.ts';
import type { CardViewModel } from './CardViewModel.ts';
import { RecommendationViewModel } from './RecommendationViewModel.ts';
import { SystemAlarmViewModel } from './SystemAlarmViewModel.ts';

/** The host binds the element and all that is in it, so the cards come later. */
const BINDING_DELAY_MS = 1000;

const KINDS_OF_CARD: readonly string[] = Object.values(ListItemTemplateType);

/** By its class, since a page's own template may use any element. */
const CARD = '.notificationlist-notification-item-card';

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
  private listElement: HTMLElement | undefined;
  /** What each button did last, by its place in the list: cards come, go and move under the pointer. */
  private readonly deeds = new Map<string, string>();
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

  /** Names and colours come from the display's configuration: neither may bring a rule of its own. */
  updateFilterColorClasses(): void {
    const rules = this.collection.getFilterColors().map(({ name, color }) => {
      if (!CSS.supports('color', color)) return '';
      const state = name.toLowerCase();
      const hasButton = state === RecommendationState.Shelved || state === RecommendationState.Progress;
      const tab = CSS.escape(name);
      return (
        (hasButton ? `:root { --recommendation_${state}: ${color} !important; }` : '') +
        `div.${tab}-separator { background: ${color} !important; }` +
        `button.${tab}-selected { border-bottom: solid ${color} !important; }`
      );
    });
    this.filterColors.textContent = rules.join('');
    document.head.append(this.filterColors);
  }

  /** A card stays as long as its notification does, so that no button goes from under the operator's finger. */
  processUpdate({ notifications }: NotificationListUpdate): void {
    const shown = this.notificationViewModels.peek();
    const restoreFocus = rememberFocus(this.listElement);
    const cards = notifications.toReversed().flatMap((notification) => {
      const card = this.getNotificationByCookie(notification.cookie);
      card?.update(notification);
      return card ?? this.createNotificationViewModel(notification) ?? [];
    });
    if (cards.length !== shown.length || cards.some((card, place) => card !== shown[place])) {
      this.notificationViewModels(cards);
    }
    this.numNotifications(cards.length);
    this.guardButtons(cards);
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
    if (this.listElement) ko.removeNode(this.listElement);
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

  private guardButtons(cards: readonly CardViewModel[]): void {
    const elements = this.listElement?.querySelectorAll(CARD);
    const isAskedFor = this.pageState.peek() === PageState.Asked;
    cards.forEach((card, place) => {
      if (!(card instanceof ActionCardViewModel)) return;
      for (const [button, deed] of Object.entries(card.deeds)) {
        const spot = `${place} ${button}`;
        const element = elements?.[place]?.querySelector(button);
        const hasChanged = !isAskedFor && (this.deeds.get(spot) ?? deed) !== deed;
        if (element) PressGuard.guard(element);
        if (element && hasChanged) PressGuard.noteChange(element);
        this.deeds.set(spot, deed);
      }
    });
  }

  private bind(parent: HTMLElement): void {
    this.listElement = document.createElement('div');
    this.listElement.className = 'notificationlist-notifications-collection';
    this.listElement.append(...ko.utils.parseHtmlFragment(readListTemplate()));
    PressGuard.watch(CARD);
    parent.append(this.listElement);
    ko.applyBindings(this, this.listElement);
  }
}

function timeOf(notification: NotificationDataModel): number {
  return Number(notification.getFieldValue(FieldName.Time));
}

/**
 * Gives the focus back after cards have changed: a moved card has lost it, the next card takes it from one that is gone.
 * From a button that has done its work it goes to the card, not to the next button: the operator may press again.
 */
function rememberFocus(list: HTMLElement | undefined): () => void {
  const focused = document.activeElement;
  const card = focused?.closest<HTMLElement>(CARD);
  if (!(focused instanceof HTMLElement) || !card || !list?.contains(card)) return () => {};
  const place = [...list.querySelectorAll<HTMLElement>(CARD)].indexOf(card);
  return () => {
    const cards = list.querySelectorAll<HTMLElement>(CARD);
    const next = cards[Math.min(place, cards.length - 1)];
    const target = !card.isConnected ? next : focused.matches(':disabled') ? card : focused;
    if (target !== document.activeElement) target?.focus({ preventScroll: true });
  };
}
