/*
 * Counts the notifications behind each filter tab by giving every tab a subscription of its own,
 * held as a `TabCount`. Starting ends the previous set, joins the list's base filter with each
 * tab's filter and subscribes the new set. Later changes of equipment or assets are passed on to
 * the running counts, whereas another base filter takes a new start.
 */
import type { FilterTabDefinition } from '#notifications/interfaces/definitions.ts';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { type NotifFilter, NotifSubscribeType } from '#services/wire/generated/Notification.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { DataModels } from './DataModels/DataModels.ts';
import { joinFilters } from './DataModels/joinFilters.ts';
import { NotificationUtils } from './NotificationUtils.ts';
import { TabCount } from './TabCount.ts';

/** The counts on the filter tabs. */
export class CountsDataAccessor {
  private notificationType: NotifSubscribeType = NotifSubscribeType.NOTIFSUBSCRIBETYPE_UNKNOWN;
  private counts: TabCount[] = [];

  constructor(
    private readonly dataModels: DataModels,
    private readonly notificationService: NotificationOperations,
    private readonly eventManagerService: NotificationOperations,
    private readonly filters: FilterTabDefinition[],
  ) {}

  /**
   * Read anew at each start, so `notificationType` has to be set before it is asked for.
   */
  get service(): NotificationOperations {
    return NotificationUtils.isEventNotificationType(this.notificationType)
      ? this.eventManagerService
      : this.notificationService;
  }

  /** Counts for a list that is asked for anew; what was counted for the one before ends. */
  startFilterCountSubscriptions(
    notificationFilter: Fields<NotifFilter>,
    fields: string[],
    notificationType: NotifSubscribeType,
  ): void {
    // Must come before `counts` is replaced, or the earlier counts could no longer be reached to
    // close them.
    this.deleteCountsSubscriptions();
    this.notificationType = notificationType;
    const { baseFilter } = this.dataModels.notificationsDataModelCollection;
    this.counts = this.filters.map((tab) => {
      // With the base filter `x` and a tab filter `y` the server is asked for `x and y`. A tab
      // without a filter counts all that the base filter lets through.
      const filter = {
        ...placesOf(notificationFilter),
        baseFilter: { filter: joinFilters(baseFilter, tab.filterDef) },
      };
      return new TabCount(this.dataModels, this.service, tab, fields, notificationType, filter);
    });
    // Subscribing waits until `counts` holds the whole set, so that closing reaches every one of
    // them from the first request on.
    for (const count of this.counts) count.subscribe();
  }

  /** Counts in other equipment or assets. */
  updateFilterCountsSubscription(filter: Fields<NotifFilter>): void {
    for (const count of this.counts) count.changePlaces(placesOf(filter));
  }

  deleteCountsSubscriptions(): void {
    // `splice(0)` empties the array while handing out what it held, so a second call finds nothing
    // to close.
    for (const count of this.counts.splice(0)) count.close();
  }
}

/**
 * Leaves out the list's own `baseFilter`, which can include the filter of the chosen tab and would
 * be wrong for the others.
 */
function placesOf({ equipmentFilters, entityFilters }: Fields<NotifFilter>): Fields<NotifFilter> {
  return { equipmentFilters, entityFilters };
}
