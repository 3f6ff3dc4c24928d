import ko, { type Observable } from 'knockout';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { placeBeside } from './placeBeside.ts';

/** Opens the dialog of a date and time beside its field, above everything else on the page. */
export class DateTimeDialogBinding {
  static init(element: Element): void {
    const subscription = bus.subscribe(Constants.EVENT_CONTENT_AREA_RESIZED, () =>
      DateTimeDialogBinding.position(element),
    );
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => subscription.dispose());
  }

  static update(element: Element, valueAccessor: () => Observable<boolean>): void {
    const positioningRequested = valueAccessor();
    if (!positioningRequested()) return;
    DateTimeDialogBinding.position(element);
    positioningRequested(false);
  }

  static position(element: Element): void {
    const field = element.querySelector('.dateTime');
    const modal = element.querySelector<HTMLDialogElement>('.dateTimeModal');
    const dialog = modal?.querySelector<HTMLElement>('.dialog');
    if (!field || !modal || !dialog) return;
    const isOpening = !modal.open;
    if (isOpening) {
      modal.showModal();
      // A dialog that is closed before it is removed gives the focus back to the field.
      ko.utils.domNodeDisposal.addDisposeCallback(modal, () => modal.close());
    }
    const { clientWidth: width, clientHeight: height } = document.documentElement;
    const viewport = { left: 0, top: 0, width, height };
    const { left, top } = placeBeside(
      field.getBoundingClientRect(),
      dialog.getBoundingClientRect(),
      viewport,
    );
    dialog.style.left = `${left}px`;
    dialog.style.top = `${top}px`;
    dialog.style.visibility = 'visible';
    if (isOpening) dialog.querySelector<HTMLElement>(':checked, [role="listbox"]')?.focus();
  }
}
