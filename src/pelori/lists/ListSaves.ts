import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { ListNotification } from '#pelori/notices/NotificationViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { showBusy } from '#pelori/page/showBusy.ts';
import { tellOperator } from '#pelori/page/tellOperator.ts';
import type { InputContext } from '#pelori/page/ViewContext.ts';
import { isSame } from './TickedEquipment.ts';

export interface ListSave {
  /** Tag name of the list. */
  list: string;
  description: string;
  items: readonly string[];
  /** What the list held when the operator began to change it, if that is known. */
  before: readonly string[] | undefined;
  /** What was on display then. */
  display: InputContext | undefined;
}

const { translateString } = StringTable;

/**
 * Saves what lists hold, one thing at a time for each list:
 *
 *     save ──▶ changed by somebody else? ──no──▶ send ──▶ saved again meanwhile? ──no──▶ done
 *                   └─yes─▶ the operator hears of it,          └─yes─▶ from the beginning
 *                           and may save again
 */
export class ListSaves {
  /** The lists that the server has still to answer for, each with what is to be saved after that. */
  private readonly unanswered = new Map<string, ListSave | null>();

  /** @param onHeard hears what the list holds on the server */
  constructor(private readonly onHeard: (save: ListSave, items: readonly string[]) => void) {}

  save(save: ListSave): void {
    const { list, description, items } = save;
    if (this.unanswered.has(list)) {
      this.unanswered.set(list, save);
      return;
    }
    this.unanswered.set(list, null);
    const endBusy = showBusy();
    tellOperator(translateString('savingList') + description);
    bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, ListNotification.sourceIdOf(list));
    findForeignChange(save, (theirs) => {
      if (theirs) {
        endBusy();
        this.refuse(save, theirs);
        return;
      }
      EquipmentListProvider.updateList(list, [...items], (savedList) => {
        endBusy();
        if (!savedList) log.error`PinPaneViewModel::_saveList | The server refused ${list}`;
        tellOperator(description + translateString(savedList ? 'savedList' : 'notSavedList'));
        if (savedList) this.onHeard(save, items);
        const next = this.unanswered.get(list);
        this.unanswered.delete(list);
        if (next && !isSame(next.items, items)) this.save(savedList ? { ...next, before: items } : next);
      });
    });
  }

  /** Whoever has pressed twice hasn't read this yet, so the second press doesn't count. */
  private refuse(save: ListSave, theirs: readonly string[]): void {
    const { list, description } = save;
    this.unanswered.delete(list);
    this.onHeard(save, theirs);
    const title = description + translateString('notSavedList');
    tellOperator(title);
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, new ListNotification(list, title, 'changedListHelp'));
  }
}

/** Gives what somebody else has made of the list, if saving would undo it. */
function findForeignChange(
  { list, items, before }: ListSave,
  onFound: (theirs: readonly string[] | undefined) => void,
): void {
  if (!bus.last(Constants.EVENT_ASSETMODEL_CHANGED)) {
    onFound(undefined);
    return;
  }
  EquipmentListProvider.getAssetModel((isAnswered) => {
    const held = isAnswered ? EquipmentListProvider.contentOf(list) : undefined;
    onFound(held && !isSame(held, before) && !isSame(held, items) ? held : undefined);
  });
}
