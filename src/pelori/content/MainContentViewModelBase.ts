import ko from 'knockout';
import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import { type FilterDefinition, type PagePart, Utils } from '#pelori/data/ViewDefinition.ts';
import { TemplateViewModelBase } from '#pelori/elements/TemplateViewModelBase.ts';
import { UnsupportedViewNotification } from '#pelori/notices/NotificationViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { log } from '#pelori/page/log.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import { CollapsibleViewModelBase } from '#pelori/sections/CollapsibleViewModelBase.ts';
import type { ContentViewModelBase, StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { ComposerViewModelSelector } from './ComposerViewModelSelector.ts';
import { createSection, hiddenState, matchSections, updateSection } from './pageParts.ts';

/** A section that the operator can filter, as the filter pane offers it. */
export interface FilterConfigEntry {
  /** Names the server's table. */
  id: string | null;
  title: string;
  context: object | null;
  filters: FilterDefinition[];
  /** The operator has chosen this section, or one of its filters. */
  isChosen?: true;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.TOPIC_FILTER_CONFIG]: FilterConfigEntry[];
  }
}

/** Turns the parts of each view into sections, and keeps those that can go on from one view to the next. */
export class MainContentViewModelBase extends TemplateViewModelBase {
  readonly bannerViewModels = ko.observableArray<ContentViewModelBase>();
  /** All sections but the banners, as they follow each other in the view. */
  readonly mainContentViewModels = ko.observableArray<ContentViewModelBase>();
  /** The types of parts that are shown here, in lower case; all unless it is a list. */
  readonly pagePartFilter: string | readonly string[] = Constants.PAGE_PART_FILTER_ALL;
  /** Sections stay when a view has nothing for them. */
  readonly persistentMainContent: boolean = false;
  /** Stands while nothing but the menus of a view can be shown. */
  unsupportedViewNotification: UnsupportedViewNotification | null = null;
  /** Told to the filter pane once a view is complete. */
  readonly mainContentFilters = ko
    .pureComputed(() => this._getFilters())
    .extend({ rateLimit: { timeout: 1, method: 'notifyWhenChangesStop' } });

  constructor() {
    super();
    // A content that never had filters must not take away those of the content on show.
    this.mainContentFilters.equalityComparer = (previous, next) =>
      previous?.length === 0 && next?.length === 0;
    this.mainContentFilters.subscribe((filters) => bus.publish(Constants.TOPIC_FILTER_CONFIG, filters));
    bus.publish(Constants.TOPIC_FILTER_CONFIG, this.mainContentFilters.peek());
  }

  clearView(): void {
    log.debug`MainContentViewModelBase::clearView`;
    this.clearMainContent();
  }

  clearMainContent(): void {
    if (this.persistentMainContent) return;
    for (const section of this.mainContentViewModels.removeAll()) section.destroy();
    this.clearBanners();
    // The next view's tables start unfiltered.
    bus.clear(Constants.TOPIC_FILTER_SHORTCUT);
  }

  clearBanners(): void {
    for (const banner of this.bannerViewModels.removeAll()) banner.destroy();
  }

  removeMainContentViewModel(viewModel: ContentViewModelBase): void {
    this.mainContentViewModels.remove(viewModel);
    viewModel.destroy();
  }

  /** @param previousState the sections' saved states, for a view that is built anew */
  processViewDefinition(
    viewDefinition: ViewDefinitionRecord | null,
    previousState?: StateMap | null,
    viewContext?: ViewContext | null,
  ): void {
    this._preProcessViewDefinition(viewDefinition);
    this.clearBanners();
    const parts = (viewDefinition?.pageParts ?? []).filter(({ type }) => this._filterPagePart(type));
    if (!this.persistentMainContent) reportUnknownParts(viewDefinition);
    const previous = [...this.mainContentViewModels.peek()];
    const matches = matchSections(previous, parts);
    const kept = new Set(matches.values());
    // What the operator has chosen holds while its table is kept. A saved state tells by itself what is hidden.
    const chosen = previousState ? null : this.chosenSection();
    const isLimited = chosen !== null && kept.has(chosen);
    // A table has one cursor on the server: what ends lets go before others ask for it.
    if (!this.persistentMainContent) {
      for (const section of previous) {
        if (kept.has(section)) continue;
        log.debug`MainContentViewModelBase::processViewDefinition | removing part ${section.getContext()}`;
        this.removeMainContentViewModel(section);
      }
      // The choice reaches new sections by their state.
      bus.clear(Constants.TOPIC_FILTER_SHORTCUT);
    }

    const sections = this.mainContentViewModels.peek().filter((section) => !kept.has(section));
    const added: ContentViewModelBase[] = [];
    for (const part of parts) {
      const keptSection = matches.get(part);
      if (keptSection) updateSection(keptSection, part, previousState, viewContext);
      const state = isLimited ? hiddenState(part) : previousState;
      const section = keptSection ?? createSection(part, state, viewContext);
      if (!section) continue;
      if (!keptSection) added.push(section);
      if (part.type === Constants.VISUALIZATION_BANNER) this.bannerViewModels.push(section);
      else sections.push(section);
    }
    this.mainContentViewModels(sections);
    for (const section of added) this._mainContentAdded(section);
  }

  /**
   * Changes the definition itself. What the server wants as cards or a menu becomes a part of that type. A trend takes the
   * place of the frames beside it, and a view of frames alone keeps only its menus while frames are hidden.
   */
  private _preProcessViewDefinition(viewDefinition: ViewDefinitionRecord | null): void {
    const parts = viewDefinition?.pageParts ?? [];
    for (const part of parts) {
      const visualization = ConvUtil.toString(part.visualization);
      if (!RETYPED.includes(visualization.toLowerCase())) continue;
      log.loop`MainContentViewModelBase::_preProcessViewDefinition | changing visualization for ${part.name} from ${part.type} to ${visualization}`;
      part.type = visualization;
    }
    const hasFrames = parts.some(isOfType(Constants.VISUALIZATION_FRAME));
    const hasTrend = parts.some(isOfType(Constants.VISUALIZATION_TREND));
    const isUnsupported = hasFrames && !hasTrend && EquipmentAppOptions.hideFrameViews;
    if (hasTrend) {
      log.info`MainContentViewModelBase::_preProcessViewDefinition | trend part type found | removing frame parts`;
    }
    if (hasFrames) log.info`MainContentViewModelBase::_preProcessViewDefinition | frame part type found`;
    if (viewDefinition && hasFrames && hasTrend) {
      viewDefinition.pageParts = parts.filter((part) => !isOfType(Constants.VISUALIZATION_FRAME)(part));
    } else if (viewDefinition && isUnsupported) {
      log.info`MainContentViewModelBase::_preProcessViewDefinition | Not a supported view | Hide all parts pages except menus`;
      viewDefinition.pageParts = parts.filter(isOfType(Constants.VISUALIZATION_MENU));
    }

    if (this.unsupportedViewNotification) {
      bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, this.unsupportedViewNotification);
      this.unsupportedViewNotification = null;
    }
    if (!isUnsupported) return;
    const label = ConvUtil.toString(viewDefinition?.viewContext?.viewLabel).trim();
    this.unsupportedViewNotification = new UnsupportedViewNotification(label);
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, this.unsupportedViewNotification);
  }

  /** Called for each new section once it has its place. */
  protected _mainContentAdded(_viewModel: ContentViewModelBase): void {}

  getState(): StateMap {
    const state: StateMap = {};
    for (const section of this.mainContentViewModels.peek()) section.saveState(state);
    return state;
  }

  findContent(context: object | null | undefined): ContentViewModelBase | null {
    const sections = this.mainContentViewModels.peek();
    return sections.find((section) => Utils.isContextEqual(section.getContext(), context)) ?? null;
  }

  protected _getFilters(): FilterConfigEntry[] {
    const chosen = this.chosenSection();
    return this.mainContentViewModels().flatMap((section) => {
      const filters = section.getFilters();
      if (!filters) return [];
      return [
        {
          id: section.getName(),
          title: section instanceof CollapsibleViewModelBase ? section.title() : '',
          context: section.getContext(),
          filters,
          ...(section === chosen && { isChosen: true }),
        },
      ];
    });
  }

  /** The section to which the operator has limited the display: it is filtered, or the others are hidden. */
  private chosenSection(): ContentViewModelBase | null {
    const sections = this.mainContentViewModels.peek();
    const shown = sections.filter(
      (section) => !(section instanceof CollapsibleViewModelBase) || section.sectionVisible.peek(),
    );
    const offered = shown.filter((section) => section.getFilters());
    const filtered = offered.find((section) => section.getFilters()?.some(({ state }) => state));
    // A choice also hides tables that the pane doesn’t offer.
    return filtered ?? (shown.length < sections.length ? (offered[0] ?? null) : null);
  }

  private _filterPagePart(type: unknown): boolean {
    return (
      typeof this.pagePartFilter === 'string' || this.pagePartFilter.includes(String(type).toLowerCase())
    );
  }
}

function reportUnknownParts(viewDefinition: ViewDefinitionRecord | null): void {
  for (const { type } of viewDefinition?.pageParts ?? []) {
    if (ComposerViewModelSelector.configOf(String(type))) continue;
    log.error`MainContentViewModelBase::processViewDefinition | Invalid page part: ${type}`;
  }
}

const RETYPED: readonly string[] = [Constants.VISUALIZATION_CARD, Constants.VISUALIZATION_MENU];

export function isOfType(type: string): (part: PagePart) => boolean {
  return (part) => String(part.type).toLowerCase() === type;
}
