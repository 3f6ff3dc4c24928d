import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { TabularViewModel } from './TabularViewModel.ts';

/** A menu's table. Nobody draws it: it goes on from every view to the next, and what the operator filters is the display. */
export class MenuViewModel extends TabularViewModel {
  override initFilters(): void {}

  override canUpdateDefinition(newPart: PagePart): boolean {
    return this.isSameKind(newPart);
  }

  protected override tagNamesOf(): string[] {
    return [];
  }
}
