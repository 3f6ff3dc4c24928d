import ko, { type AllBindings } from 'knockout';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import type { PaginationViewModel } from './PaginationViewModel.ts';

/** Brings the start of a paged list to the top when the operator turns a page, where the host wants that. */
export class PaginationScrollBinding {
  static init(
    element: HTMLElement,
    _valueAccessor: () => unknown,
    _allBindings: AllBindings,
    viewModel: { paginationControl?: PaginationViewModel },
  ): void {
    if (!EquipmentAppOptions.resetScrollingEnable) return;
    const subscription = viewModel.paginationControl?.subscribe(() => scrollToTop(element));
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => subscription?.dispose());
  }
}

function scrollToTop(element: Element): void {
  const scrollArea = document.querySelector('.scrollArea');
  if (!scrollArea) return;
  scrollArea.scrollTop += element.getBoundingClientRect().top - scrollArea.getBoundingClientRect().top;
}
