import type { FilterDefinition, PagePart } from '#pelori/data/ViewDefinition.ts';
import { TemplateViewModelBase } from '#pelori/elements/TemplateViewModelBase.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [ContentViewModelBase.EVENT_DESTROY]: { caller: unknown };
  }
}

/** The saved states of a view's sections, each under the section's own key. */
export type StateMap = Record<string, unknown>;

/** A section of a view. It is initialised, may be kept for the parts of later views, and is destroyed once. */
export class ContentViewModelBase extends TemplateViewModelBase {
  static readonly EVENT_DESTROY = 'onDestroy';

  /** Puts the section's state under its key. */
  saveState(_stateMap: StateMap): void {}

  override initialise(
    _definition: PagePart,
    _stateMap?: StateMap | null,
    _viewContext?: ViewContext | null,
  ): void {}

  /** Ends what the section holds on the server. */
  destroy(): void {}

  /** Takes over a part for which `canUpdateDefinition` was true. */
  updateDefinition(
    _definition: PagePart,
    _stateMap?: StateMap | null,
    _viewContext?: ViewContext | null,
  ): void {}

  /** Tells the section from others, also in later views. */
  getContext(): object | null {
    return null;
  }

  /** Whether the section can show this part of a new view; otherwise it is replaced. */
  canUpdateDefinition(_newDefinition: PagePart): boolean {
    return false;
  }

  getName(): string | null {
    return null;
  }

  /** Null for a section that can't be filtered. */
  getFilters(): FilterDefinition[] | null {
    return null;
  }
}
