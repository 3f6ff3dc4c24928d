import { log } from '#pelori/page/log.ts';
import { ServerDataProvider } from './ServerDataProvider.ts';
import type { Completion, NavigationListData } from './ServerDataProxy.ts';

interface ListWindow {
  /** Index of the first entry. */
  offset: number;
  windowSize: number;
}

export interface NavigationListCreation extends ListWindow {
  tableCursorId: string;
  /** The update of the table from whose rows the list is made. */
  updateId: number;
  onCompleteCb?: Completion<[listId: string, data: NavigationListData | null]>;
}

export interface NavigationListRequest extends ListWindow {
  listId: string;
  onCompleteCb?: Completion<[data: NavigationListData | null]>;
}

/** Lists of the displays behind a table's rows, through which the operator steps. */
export class NavigationListProvider {
  static createNavigationList({
    tableCursorId,
    updateId,
    offset,
    windowSize,
    onCompleteCb,
  }: NavigationListCreation): void {
    log.loop`NavigationListProvider::createNavigationList | tableCursorId: ${tableCursorId}, updateId: ${updateId}, offset: ${offset}, windowSize: ${windowSize}`;
    ServerDataProvider.proxy().createNavigationList(
      tableCursorId,
      updateId,
      offset,
      windowSize,
      onCompleteCb,
    );
  }

  static getNavigationListData({ listId, offset, windowSize, onCompleteCb }: NavigationListRequest): void {
    log.loop`NavigationListProvider::getNavigationListData | listId: ${listId}, offset: ${offset}, windowSize: ${windowSize}`;
    ServerDataProvider.proxy().getNavigationListData(listId, offset, windowSize, onCompleteCb);
  }
}
