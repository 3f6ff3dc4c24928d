import ko, { type AllBindings, type BindingContext } from 'knockout';
import { DropDown, type DropDownConfiguration } from '#pelori/page/DropDown.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';

interface PopupConfiguration extends DropDownConfiguration {
  /** Draws the popup with the data. */
  templateName: string;
  data: unknown;
}

const CHOICE_EVENT = 'choice';
/** A site's own entry may be any element that has a click. */
const CHOICES = 'a, button, [tabindex], [role^="menuitem"], [onclick], [data-bind*="click:"]';
/** Fields, and what opens something in the popup. */
const NO_CHOICES = 'input, select, textarea, [aria-expanded]';

/** Makes a button open a popup of its own, which any choice in it closes. */
export class HeaderDropDownButton {
  static readonly ACTIVE_STYLE_CLASS = 'headerDropDownButtonActive';

  static init(
    button: HTMLElement,
    valueAccessor: () => PopupConfiguration,
    _allBindings: AllBindings,
    _viewModel: unknown,
    context: BindingContext,
  ): void {
    if (EquipmentAppOptions.hideHeaderDropdownsPlugin) return;
    const popup = document.createElement('div');
    popup.className = 'popup';
    const content = document.createElement('div');
    content.className = 'popupContent';
    popup.append(content);
    // A button can't hold other buttons.
    button.after(popup);
    ko.utils.domNodeDisposal.addDisposeCallback(button, () => ko.removeNode(popup));
    // Most popups are never opened, so each is drawn at the first click. This listener comes before the drop-down's,
    // which then finds the content.
    const wasOpened = ko.observable(false);
    listenWhileBound(button, 'click', () => wasOpened(true));
    // A choice may keep its click from whatever is around it, or leave the page with it.
    const tellChoice = ({ target }: MouseEvent) => {
      const pressed = (target as Element).closest(`${CHOICES}, ${NO_CHOICES}`);
      if (popup.contains(pressed) && !pressed?.matches(NO_CHOICES))
        popup.dispatchEvent(new Event(CHOICE_EVENT));
    };
    listenWhileBound(popup, 'click', tellChoice, true);
    new DropDown(
      button,
      popup,
      () => ({ ...valueAccessor(), selectionEventName: CHOICE_EVENT, selectionEventSource: popup }),
      HeaderDropDownButton.ACTIVE_STYLE_CLASS,
    );
    const template = () => {
      const { templateName: name, data } = valueAccessor();
      return { name, data, if: wasOpened };
    };
    ko.applyBindingAccessorsToNode(content, { template }, context);
  }
}
