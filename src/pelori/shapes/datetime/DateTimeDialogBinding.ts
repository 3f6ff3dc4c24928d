import ko, { type Observable } from 'knockout';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { dialogAround } from '#pelori/page/dialogAround.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import type { DateTimeViewModel } from './DateTimeViewModel.ts';
import { placeBeside } from './placeBeside.ts';

/** Opens the dialog of a date and time beside its field, above everything else on the page. */
export class DateTimeDialogBinding {
  static init(
    element: HTMLElement,
    _valueAccessor: unknown,
    _allBindings: unknown,
    { editing, hideDialog }: Partial<Pick<DateTimeViewModel, 'editing' | 'hideDialog'>>,
  ): void {
    const findOpen = () => element.querySelector<HTMLDialogElement>('dialog[open]');
    listenWhileBound(element, 'cancel', () => hideDialog?.(), true);
    // Comes before the dialog is removed, so that the focus goes back to the field. A site's own may stay in the page.
    const closing = editing?.subscribe((isEditing) => {
      if (!isEditing) findOpen()?.close();
    });
    const subscription = bus.subscribe(Constants.EVENT_CONTENT_AREA_RESIZED, () => {
      if (findOpen()) DateTimeDialogBinding.position(element);
    });
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => {
      subscription.dispose();
      closing?.dispose();
    });
  }

  static update(element: Element, valueAccessor: () => Observable<boolean>): void {
    const positioningRequested = valueAccessor();
    if (!positioningRequested()) return;
    DateTimeDialogBinding.position(element);
    positioningRequested(false);
  }

  static position(element: Element): void {
    const field = element.querySelector('.dateTime');
    const content = element.querySelector<HTMLElement>('.dateTimeModal');
    const dialog = content?.querySelector<HTMLElement>('.dialog');
    if (!field || !content || !dialog) return;
    const modal = dialogAround(content);
    const isOpening = !modal.open;
    if (isOpening) modal.showModal();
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
