import { Constants } from '#pelori/page/Constants.ts';
import { CommandBase, type CommandTopic } from './CommandBase.ts';

/** Applies a filter of a table, or takes it off, and sorts the table as the filter wants it. */
export class FilterShortcutCommand extends CommandBase {
  override action: CommandTopic | null = Constants.TOPIC_FILTER_SHORTCUT;
  /** The filter, or the table that is to be shown alone; none for everything. */
  name: string | null | undefined;
  isReset = false;
  sort: string | null | undefined;
  direction: string | null | undefined;
  /** The table that the filter belongs to. */
  ownerName: string | null | undefined;

  initialise(
    filter: { name?: string | null },
    isReset?: boolean,
    sort?: string | null,
    direction?: string | null,
    ownerName?: string | null,
  ): void {
    this.name = filter.name;
    this.isReset = isReset ?? false;
    this.sort = sort;
    this.direction = direction;
    this.ownerName = ownerName;
  }
}
