import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import type { CellViewModel } from './CellViewModel.ts';
import type { PointParamViewModel } from './PointParamViewModel.ts';
import { readMember } from './shownParameter.ts';

type Item = Partial<Pick<CellViewModel, 'primaryParameter'>> | null | undefined;
export type ItemData = MaybeObservable<Item>;

/** What each element shows: one of several values, which has details of its own. */
const items = new WeakMap<Element, PointParamViewModel>();

/** Marks an element whose value has more to show than to edit: a click or Enter opens that. */
export class ItemDetailBinding {
  static readonly MoreDetailClassName = 'parameterView';

  static update(element: HTMLElement, valueAccessor: () => { data: ItemData }): void {
    const item = parameterOf(ko.unwrap(valueAccessor().data));
    if (item) items.set(element, item);
    else items.delete(element);
    const hasDetail =
      item != null && !IpsQualityUtils.isEditable(readMember(item.source, 'quality')) && opensDetail(item);
    if (element.classList.contains(ItemDetailBinding.MoreDetailClassName) === hasDetail) return;
    element.classList.toggle(ItemDetailBinding.MoreDetailClassName, hasDetail);
    // Such a button needs no name: a screen reader reads what it shows, such as a number with its units.
    writeAttribute(element, 'role', hasDetail ? 'button' : null);
    writeAttribute(element, 'tabindex', hasDetail ? '0' : null);
  }
}

/** The parameter whose details an element opens. */
export function itemOf(element: Element): PointParamViewModel | null | undefined {
  return items.get(element) ?? parameterOf(ko.dataFor(element));
}

/** The parameter that stands for what an element shows; absent or null when there is none. */
export function parameterOf(item: Item): PointParamViewModel | null | undefined {
  return item?.primaryParameter?.();
}

function opensDetail({ behavior }: PointParamViewModel): boolean {
  const ways = ['enablePopup', 'enableFaceplate', 'enableParameterView'] as const;
  return ways.some((way) => readMember(behavior, way));
}
