import { type PagePart, Utils } from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { ContentViewModelBase, StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import type { SectionState } from '#pelori/tables/FilteredTableViewModel.ts';
import { TabularViewModel } from '#pelori/tables/TabularViewModel.ts';
import { ComposerViewModelSelector } from './ComposerViewModelSelector.ts';

/**
 * A section for a part of a view, with its footer; null for an unknown type. One that fails is logged and left out: the
 * others must show.
 */
export function createSection(
  part: PagePart,
  stateMap?: StateMap | null,
  viewContext?: ViewContext | null,
): ContentViewModelBase | null {
  const section = ComposerViewModelSelector.createViewModel(String(part.type));
  if (!section) return null;
  try {
    section.initialise(part, stateMap, viewContext);
    showFooter(section, part, viewContext);
    return section;
  } catch (error) {
    PeloriFunctionalLogger.exception(error, `createSection | ${part.type} ${part.name}`);
    section.destroy();
    return null;
  }
}

/** Lets a section go on with the part of a new view. */
export function updateSection(
  section: ContentViewModelBase,
  part: PagePart,
  stateMap?: StateMap | null,
  viewContext?: ViewContext | null,
): void {
  section.updateDefinition(part, stateMap, viewContext);
  showFooter(section, part, viewContext);
}

/** Totals belong to one part: the next one has its own. Those of all rows don't stand under some of them. */
function showFooter(
  section: ContentViewModelBase,
  { footer }: PagePart,
  viewContext?: ViewContext | null,
): void {
  if (!(section instanceof TabularViewModel)) return;
  section.footerViewModel.peek()?.destroy();
  const state = footer && section.activeFilters.peek().length > 0 ? hiddenState(footer) : null;
  section.footerViewModel(footer ? createSection(footer, state, viewContext) : null);
}

/** What a part finds saved that the operator's choice hides. Banners, and what can't be filtered, stay. */
export function hiddenState({ type, filterable, context }: PagePart): StateMap | null {
  if (type === Constants.VISUALIZATION_BANNER || !ConvUtil.toBool(filterable, true)) return null;
  return { [Utils.getTableKey(context)]: { sectionVisible: false } satisfies SectionState };
}

/**
 * Finds the sections that go on with the parts of a new view, each with one part: of its own name, or of another if no part
 * has its own. A table has one cursor on the server, which two sections must not share for a moment.
 */
export function matchSections(
  sections: readonly ContentViewModelBase[],
  parts: readonly PagePart[],
): Map<PagePart, ContentViewModelBase> {
  const matches = new Map<PagePart, ContentViewModelBase>();
  const free = new Set(sections);
  const names = new Set<unknown>(parts.map(({ name }) => name));
  for (const isNameNeeded of [true, false]) {
    for (const part of parts) {
      if (matches.has(part)) continue;
      for (const section of free) {
        const name = section.getName();
        const canTakeName = isNameNeeded ? name === part.name : !names.has(name);
        if (!canTakeName || !canShow(section, part)) continue;
        matches.set(part, section);
        free.delete(section);
        break;
      }
    }
  }
  return matches;
}

/** Whether a section can go on with a part: it is of the same type, and takes the definition. */
function canShow(section: ContentViewModelBase, part: PagePart): boolean {
  return (
    ComposerViewModelSelector.configOf(String(part.type)) === section.config &&
    section.canUpdateDefinition(part)
  );
}
