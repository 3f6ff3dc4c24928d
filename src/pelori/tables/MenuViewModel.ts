import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { TabularViewModel } from './TabularViewModel.ts';

/** A menu's table. Nobody draws it: it goes on from every view to the next, and what the operator filters is the display. */
export class MenuViewModel extends TabularViewModel {
  override initFilters(): void {}

  override canUpdateDefinition(newPart: PagePart): boolean {
    return this.isSameKind(newPart);
  }

  override updateDefinition(
    newPart: PagePart,
    stateMap?: StateMap | null,
    viewContext?: ViewContext | null,
  ): void {
    // The server may have given the menu up since the last view.
    if (!this.tableCursorProvider.isCurrent.peek()) this.destroyCursor();
    super.updateDefinition(newPart, stateMap, viewContext);
  }

  /** The entries serve until others come. */
  protected override hideRows(): void {}
}
