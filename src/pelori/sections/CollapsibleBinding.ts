import type { AllBindings, BindingContext, Observable } from 'knockout';
import { makePressable } from '#pelori/page/makePressable.ts';

interface CollapsibleSection {
  readonly isExpandable: Observable<boolean>;
  toggleVisible(): void;
  setVisible(value: boolean): void;
}

/** Turns a block with a "header" and a "content" into a section that its header opens and closes. */
export class CollapsibleBinding {
  /** Comes before the descendants are bound, so that they take the declarations set here. */
  static init(
    element: HTMLElement,
    valueAccessor: () => CollapsibleSection,
    _allBindings: AllBindings,
    _viewModel: unknown,
    { $data }: BindingContext<CollapsibleSection>,
  ): void {
    element.classList.add('collapsibleSection');
    const header = element.querySelector<HTMLElement>('.header');
    if (header) {
      header.classList.add('sectionHeader');
      header.dataset.bind = "css: { 'expanded': isVisible }";
      if ($data.isExpandable()) {
        header.classList.add('expandable');
        header.dataset.bind += ", attr: { 'aria-expanded': String(isVisible()) }";
        makePressable(header, () => valueAccessor().toggleVisible());
      }
    } else {
      // Without a header, nobody could open the section.
      $data.isExpandable(false);
      $data.setVisible(true);
    }
    const content = element.querySelector<HTMLElement>('.content');
    if (content) content.dataset.bind = 'kyvSlideVisible: isVisible';
  }
}
