import ko, { type BindingHandler } from 'knockout';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { ItemDetailBinding, itemOf } from './ItemDetailBinding.ts';
import { readMember } from './shownParameter.ts';

/** Answers false when it has opened something for the element. */
type DetailHandler = BindingHandler & { onClick?(element: Element): boolean };

/** Opens the details of whatever marked element inside is clicked. */
export class ItemDetailParentBinding {
  /** What the latest click has opened the details of; its display may have gone since. */
  private static opened: WeakRef<Element> | undefined;

  static init(element: Element): void {
    // Before the clicked element and the row or card around it hear of the click.
    listenWhileBound(element, 'click', ItemDetailParentBinding.onClickHandler, true);
    listenWhileBound<KeyboardEvent>(element, 'keydown', (event) => {
      const target = event.target as HTMLElement;
      if (!target.classList.contains(ItemDetailBinding.MoreDetailClassName)) return;
      if (event.repeat || (event.key !== 'Enter' && event.key !== ' ')) return;
      // A space would scroll the page.
      event.preventDefault();
      target.click();
    });
  }

  static onClickHandler(event: UIEvent): void {
    ItemDetailParentBinding.tryInvokeDetail(event);
  }

  static getMoreDetailElement(element: Element): Element | null {
    return element.closest(`.${ItemDetailBinding.MoreDetailClassName}`);
  }

  static tryInvokeDetail(event: UIEvent): void {
    const element = event.target && ItemDetailParentBinding.getMoreDetailElement(event.target as Element);
    const item = element && itemOf(element);
    if (!item) return;
    const { behavior, command } = item;
    const opens = (isEnabled: boolean, name: string) =>
      isEnabled && (ko.bindingHandlers[name] as DetailHandler | undefined)?.onClick?.(element) === false;
    const isSecondHalf = event.detail > 1 && element === ItemDetailParentBinding.opened?.deref();
    const isHandled =
      isSecondHalf ||
      opens(readMember(behavior, 'enablePopup'), 'kyvPopup') ||
      opens(readMember(behavior, 'enableFaceplate'), 'kyvFaceplate') ||
      // An item with a command of its own acts on the click by itself.
      (!command.action && opens(readMember(behavior, 'enableParameterView'), 'kyvParameterView'));
    ItemDetailParentBinding.opened = isHandled ? new WeakRef(element) : undefined;
    if (!isHandled) return;
    event.stopPropagation();
    event.preventDefault();
  }
}
