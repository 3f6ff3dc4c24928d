import ko from 'knockout';
import type { ViewContext } from '#pelori/StateManager.ts';

/** What the pane finds again with its display. */
export interface PinPaneState {
  tagName?: string;
}

/** The side pane with the operator's equipment lists. */
export class PinPaneViewModel {
  readonly visible = ko.observable(false);

  initialise(_viewContext: ViewContext): void {}

  clearView(): void {}

  getState(): PinPaneState {
    return {};
  }

  restoreState(_state: PinPaneState | null): void {}
}
