import ko, { type MaybeObservable } from 'knockout';
import type { CommandConfig } from '#pelori/commands/CommandConfig.ts';
import {
  type FilterConfigEntry,
  MainContentViewModelBase,
} from '#pelori/content/MainContentViewModelBase.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import type { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import type { RowViewModel } from '#pelori/tables/RowViewModel.ts';
import { TabularViewModel } from '#pelori/tables/TabularViewModel.ts';

/** An entry of a menu; empty when its row has no point. */
export interface MenuRow {
  command?: Pick<CommandConfig, 'action' | 'enabled' | 'context'> & Partial<CommandConfig>;
  source?: {
    /** Tag name */
    point: MaybeObservable<string>;
    value1: unknown;
    value2: unknown;
  };
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [rows: `${typeof Constants.TOPIC_PREFIX_MENU}${string}`]: MenuRow[];
  }
}

/** The page's menus: tables that nothing draws, kept for as long as the page lives. Others get their rows on the bus. */
export class TabularMenuViewModels extends MainContentViewModelBase {
  override readonly pagePartFilter = [Constants.VISUALIZATION_MENU];
  override readonly persistentMainContent = true;
  readonly menuViewModels: TabularViewModel[] = [];
  readonly menuPublishers: ko.Computed<MenuRow[]>[] = [];

  protected override _mainContentAdded(viewModel: ContentViewModelBase): void {
    if (viewModel instanceof TabularViewModel) this.addMenu(viewModel);
  }

  /** None: the filter pane offers only the filters of what is on display. */
  protected override _getFilters(): FilterConfigEntry[] {
    return [];
  }

  addMenu(menu: TabularViewModel): void {
    this.menuViewModels.push(menu);
    const type = menu.context?.type;
    if (!type) return;
    const topic = `${Constants.TOPIC_PREFIX_MENU}${type}` as const;
    const rows = ko
      .computed(() => menu.rowViewModels().map(toMenuRow))
      .extend({ rateLimit: { timeout: 1, method: 'notifyWhenChangesStop' } });
    rows.subscribe((menuRows) => bus.publish(topic, menuRows));
    this.menuPublishers.push(rows);
    log.info`TabularMenuViewModels::addMenu | Publish on ${topic} | ${this.menuPublishers.length} total publishers`;
  }
}

/** Copies a row's values: when an entry above comes or goes, the same cells belong to another one. */
function toMenuRow({ cellViewModels }: RowViewModel): MenuRow {
  const [, entry, detail] = cellViewModels();
  if (!(entry instanceof PointParamViewModel && detail instanceof PointParamViewModel)) return {};
  const { dataRefPoint, value } = entry.source;
  return {
    command: { ...entry.command, securityLevel: ko.unwrap(entry.command.securityLevel) },
    source: { point: dataRefPoint(), value1: value(), value2: detail.source.value() },
  };
}
