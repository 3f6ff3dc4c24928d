import ko, { type Computed, type MaybeSubscribable } from 'knockout';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { StringTable } from '#pelori/page/StringTable.ts';

/** Payload of "sortchanged", "directionchanged" and "sortanddirectionchanged"; what it lacks stays as it is. */
export interface SortChangedMessage {
  caller: unknown;
  /** Name of a column. */
  newSortName?: string;
  newDirectionName?: string;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.EVENT_SORT_CHANGED]: SortChangedMessage;
    [Constants.EVENT_DIRECTION_CHANGED]: SortChangedMessage;
    [Constants.EVENT_SORT_AND_DIRECTION_CHANGED]: SortChangedMessage;
  }
}

const SORT_TOPICS = [
  Constants.EVENT_SORT_CHANGED,
  Constants.EVENT_DIRECTION_CHANGED,
  Constants.EVENT_SORT_AND_DIRECTION_CHANGED,
] as const;

/** The owner's sort; its members may be observables of their own. */
export type CurrentSort = MaybeSubscribable<
  { name: MaybeSubscribable<string>; direction: MaybeSubscribable<string> } | null | undefined
>;

interface SortableColumn {
  name: string;
  label: MaybeSubscribable<string>;
  sortable?: boolean;
  elementType?: string;
}

/** A column or a direction to choose. */
export class SortItemViewModel {
  readonly label: ko.Observable<string>;
  readonly active = ko.observable(false);

  constructor(
    readonly name: string,
    label: string,
    readonly isAlarm = false,
  ) {
    this.label = ko.observable(label);
  }
}

/** Offers the sortable columns of a list. It asks its owner for another sort and shows the one that the owner keeps. */
export class SortControlViewModel {
  readonly sortItems = ko.observableArray<SortItemViewModel>();
  /** Ascending, then descending. */
  readonly directionItems = ko.observableArray<SortItemViewModel>();
  readonly currentSort = ko.observable<SortItemViewModel>();
  readonly currentDirection = ko.observable<SortItemViewModel>();
  currentSortUpdater?: Computed<void>;

  initialise(definition: readonly SortableColumn[] | null | undefined, currentSort: CurrentSort): void {
    if (definition?.length) {
      this.sortItems(
        definition
          .filter(({ sortable }) => sortable)
          .map(
            ({ name, label, elementType }) =>
              new SortItemViewModel(name, ko.unwrap(label), elementType === 'alarmicon'),
          ),
      );
    }
    this.directionItems([
      new SortItemViewModel(Constants.TABLE_SORT_ASCENDING, StringTable.translateString('ascending')),
      new SortItemViewModel(Constants.TABLE_SORT_DESCENDING, StringTable.translateString('descending')),
    ]);
    this.currentSortUpdater = ko.computed(() => this.updateCurrentSort(currentSort));
  }

  updateCurrentSort(currentSort: CurrentSort): void {
    const sort = ko.unwrap(currentSort);
    const name = sort && ko.unwrap(sort.name);
    const direction = sort && ko.unwrap(sort.direction);
    const [sortItems, directionItems] = [this.sortItems.peek(), this.directionItems.peek()];
    let column: SortItemViewModel | undefined;
    let way: SortItemViewModel | undefined;
    if (name && direction) {
      column = sortItems.find((item) => item.name === name);
      way = directionItems[direction.toLowerCase() === Constants.TABLE_SORT_ASCENDING ? 0 : 1];
    }
    for (const item of [...sortItems, ...directionItems]) item.active(item === column || item === way);
    // A sort that isn't on offer leaves what was current.
    if (column) this.currentSort(column);
    if (way) this.currentDirection(way);
  }

  /** The listener gets the column, the direction or both that the operator asks for. */
  subscribe(listener: (choice: SortChangedMessage) => void): BusSubscription[] {
    return SORT_TOPICS.map((topic) =>
      bus.subscribe(topic, (choice) => {
        if (choice.caller === this) listener(choice);
      }),
    );
  }

  setSort(item: SortItemViewModel): void {
    this.request(Constants.EVENT_SORT_CHANGED, { newSortName: item.name });
  }

  setDirection(item: SortItemViewModel): void {
    this.request(Constants.EVENT_DIRECTION_CHANGED, { newDirectionName: item.name });
  }

  /** Turns the order of the current column round, or sorts by another one. */
  toggleSort(columnName: string): void {
    const sort = this.currentSort()?.name;
    const direction = this.currentDirection()?.name;
    if (!sort || !direction) return;
    if (columnName !== sort) {
      // Whoever sorts by alarm wants to see the alarms.
      const isAlarm = this.sortItems.peek().some((item) => item.isAlarm && item.name === columnName);
      this.request(Constants.EVENT_SORT_AND_DIRECTION_CHANGED, {
        newSortName: columnName,
        newDirectionName: isAlarm ? Constants.TABLE_SORT_DESCENDING : Constants.TABLE_SORT_ASCENDING,
      });
      return;
    }
    const isAscending = direction === Constants.TABLE_SORT_ASCENDING;
    this.request(Constants.EVENT_DIRECTION_CHANGED, {
      newDirectionName: isAscending ? Constants.TABLE_SORT_DESCENDING : Constants.TABLE_SORT_ASCENDING,
    });
  }

  private request(topic: (typeof SORT_TOPICS)[number], choice: Omit<SortChangedMessage, 'caller'>): void {
    bus.publish(topic, { caller: this, ...choice });
  }
}
