import ko from 'knockout';
import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import { CollapsibleViewModelBase } from '#pelori/sections/CollapsibleViewModelBase.ts';
import type { ContentViewModelBase, StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { ContentSection, resize } from './ContentSection.ts';
import { isContentPart, planContent } from './contentPlan.ts';
import { isOfType, MainContentViewModelBase } from './MainContentViewModelBase.ts';
import { createSection, matchSections, updateSection } from './pageParts.ts';

/** Blocks of columns: the parameters of an equipment with what is related to them, or a dashboard. */
export class DetailSummaryViewModel extends MainContentViewModelBase {
  override VIEW_TEMPLATE_NAME = 'kyvDetailSummaryViewTemplate';
  readonly sectionViewModels = ko.observableArray<ContentSection>();
  /** The view's layout as the server names it, for the style sheet. */
  readonly layout = ko.observable<string | null>(null);

  override clearView(): void {
    log.loop`DetailSummaryViewModel::clearView`;
    for (const item of this.items()) item.destroy();
    this.sectionViewModels.removeAll();
    this.clearBanners();
  }

  override getState(): StateMap {
    const state: StateMap = {};
    for (const item of this.items()) item.saveState(state);
    log.debug`DetailSummaryViewModel::getState | ${state}`;
    return state;
  }

  override processViewDefinition(
    viewDefinition: ViewDefinitionRecord | null,
    previousState?: StateMap | null,
    viewContext?: ViewContext | null,
  ): void {
    log.loop`DetailSummaryViewModel::processViewDefinition | ${viewContext} | Previous state: ${previousState}`;
    const parts = viewDefinition?.pageParts ?? [];
    this.layout(viewContext?.layout ?? null);
    this.clearBanners();
    const plan = planContent(parts.filter(isContentPart), viewContext);
    const planned = plan.flatMap(({ columns }) => columns.flat());
    this.keepExpanded(planned);
    const items = this.items();
    const matches = matchSections(items, planned);
    const kept = new Set(matches.values());
    // A table has one cursor on the server: what ends lets go before others ask for it.
    for (const item of items) if (!kept.has(item)) item.destroy();

    for (const part of parts) {
      if (part.type === Constants.VISUALIZATION_BANNER) {
        const banner = createSection(part, previousState, viewContext);
        if (banner) this.bannerViewModels.push(banner);
      } else if (!isContentPart(part) && !isMenu(part)) {
        log.error`DetailSummaryViewModel::initialise | Invalid page part: ${part.type}`;
      }
    }
    const show = (part: PagePart): ContentViewModelBase[] => {
      const keptItem = matches.get(part);
      if (keptItem) updateSection(keptItem, part, previousState, viewContext);
      const item = keptItem ?? createSection(part, previousState, viewContext);
      return item ? [item] : [];
    };
    const columns = plan.map((section) => section.columns.map((column) => column.flatMap(show)));
    resize(this.sectionViewModels, parts.length && plan.length, () => new ContentSection());
    for (const [index, section] of this.sectionViewModels.peek().entries()) {
      section.updateColumns(columns[index] ?? [], plan[index]?.label, plan[index]?.numColumns);
    }
  }

  /** What the operator opened or closed stays so in the next view, also when its section is made anew. */
  private keepExpanded(parts: readonly PagePart[]): void {
    const expanded = new Map<unknown, boolean>();
    for (const item of this.items()) {
      const table = tableOf(item.getContext());
      if (table != null && item instanceof CollapsibleViewModelBase)
        expanded.set(table, item.isVisible.peek());
    }
    for (const part of parts) part.expanded = expanded.get(tableOf(part.context)) ?? part.expanded;
  }

  /** All sections, in the order in which they are read. */
  private items(): ContentViewModelBase[] {
    return this.sectionViewModels
      .peek()
      .flatMap(({ columns }) => columns.peek().flatMap(({ items }) => items.peek()));
  }
}

/** The page's menus have taken these parts, so they aren't unknown. */
const isMenu = isOfType(Constants.VISUALIZATION_MENU);

function tableOf(context: object | null | undefined): unknown {
  return context && 'table' in context ? context.table : undefined;
}
