import ko, { type AllBindings, type BindingContext } from 'knockout';

/** Templates of banners name it; it has nothing to do. */
export class BannerBinding {
  static init(): void {}
}

/** Tells a function the element's place in its list. */
export class BannerDividerBinding {
  static init(
    _element: Element,
    valueAccessor: () => unknown,
    _allBindings: AllBindings,
    _viewModel: unknown,
    { $index }: BindingContext,
  ): void {
    const setIndex = valueAccessor();
    if (typeof setIndex === 'function') setIndex(ko.unwrap($index));
  }
}
