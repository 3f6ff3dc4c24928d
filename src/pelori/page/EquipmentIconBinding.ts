import ko, { type AllBindings, type BindingContext, type MaybeObservable } from 'knockout';
import { resolveThemePicture } from './ImageBinding.ts';

/** Shows the icon of an equipment, or the default one where there is none of that name. */
export class EquipmentIconBinding {
  readonly EQUIPMENT_ICON_PATH = 'equipment-icons/';
  readonly DEFAULT_ICON = 'default.png';
  /** Stands for no icon at all. */
  readonly HIDDEN_ICON = '$hidden';

  /** The icon that each element was last given, also when the default one shows in its place. */
  private readonly icons = new WeakMap<HTMLImageElement, string>();

  readonly update = (
    element: HTMLImageElement,
    valueAccessor: () => MaybeObservable<string | null | undefined>,
    ...context: [AllBindings, unknown, BindingContext]
  ): void => {
    const icon = ko.unwrap(valueAccessor()) ?? '';
    const isHidden = icon === this.HIDDEN_ICON;
    element.classList.toggle('icon_hidden', isHidden);
    if (isHidden || this.icons.get(element) === icon) return;
    this.icons.set(element, icon);
    element.onerror = () => {
      element.onerror = null;
      element.src = resolveThemePicture(this.getPathForEquipmentIcon(this.DEFAULT_ICON));
    };
    const path = this.getPathForEquipmentIcon(icon || this.DEFAULT_ICON);
    ko.bindingHandlers.kyvImage?.update?.(element, () => path, ...context);
  };

  getPathForEquipmentIcon(icon: string): string {
    return this.EQUIPMENT_ICON_PATH + icon;
  }
}
