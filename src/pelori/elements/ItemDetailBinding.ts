import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import type { CellViewModel } from './CellViewModel.ts';
import type { PointParamViewModel } from './PointParamViewModel.ts';

type Item = Partial<Pick<CellViewModel, 'primaryParameter'>> | null | undefined;
export type ItemData = MaybeObservable<Item>;

/** Marks an element whose value has more to show than to edit: a click or Enter opens that. */
export class ItemDetailBinding {
  static readonly MoreDetailClassName = 'parameterView';

  static update(element: HTMLElement, valueAccessor: () => { data: ItemData }): void {
    const item = parameterOf(ko.unwrap(valueAccessor().data));
    const hasDetail = item != null && !IpsQualityUtils.isEditable(item.source.quality()) && opensDetail(item);
    if (element.classList.contains(ItemDetailBinding.MoreDetailClassName) === hasDetail) return;
    element.classList.toggle(ItemDetailBinding.MoreDetailClassName, hasDetail);
    if (hasDetail) element.tabIndex = 0;
    else element.removeAttribute('tabindex');
  }
}

/** The parameter that stands for what an element shows; absent or null when there is none. */
export function parameterOf(item: Item): PointParamViewModel | null | undefined {
  return item?.primaryParameter?.();
}

function opensDetail({ behavior }: PointParamViewModel): boolean {
  return behavior.enablePopup() || behavior.enableFaceplate() || behavior.enableParameterView();
}
