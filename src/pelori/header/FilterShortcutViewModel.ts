import ko from 'knockout';
import { FilterShortcutCommand } from '#pelori/commands/FilterShortcutCommand.ts';

/** An item that filters the whole display when it is clicked. */
export class FilterShortcutViewModel {
  command: FilterShortcutCommand | null = null;
  readonly label = ko.observable('');

  /** @param filter a table or one of its filters; without a name it stands for all equipment */
  initialise(
    filter: { name?: string | null; label: string },
    isReset?: boolean,
    sort?: string | null,
    direction?: string | null,
    ownerName?: string | null,
  ): void {
    this.command = new FilterShortcutCommand();
    this.command.initialise(filter, isReset, sort, direction, ownerName);
    this.label(filter.label);
  }
}
