import ko from 'knockout';
import { DomUtils } from '#core/utils/DomUtils.ts';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import type { ListDialogViewModel } from './ListDialogViewModel.ts';

/** Opens and closes the list dialog with its view model, which gets the operator's answer. It lasts as long as the page. */
export class ListDialogBinding {
  static init(
    container: HTMLDialogElement,
    _valueAccessor: unknown,
    _allBindings: unknown,
    dialog: ListDialogViewModel,
  ): void {
    container.classList.remove('hideOnPageLoad');
    const hide = () => dialog.hide();
    const find = (name: string) => container.getElementsByClassName(name)[0];
    find('cancelButton')?.addEventListener('click', hide);
    find('submitButton')?.addEventListener('click', (event) => {
      event.preventDefault();
      dialog.submit();
    });
    // A click beside the dialog closes it. Text that is selected from inside to beside it makes a click there, too,
    // so the press and the release both count.
    const beside = { mousedown: false, mouseup: false };
    for (const event of ['mousedown', 'mouseup'] as const) {
      container.addEventListener(event, ({ target }) => {
        beside[event] = target === container;
      });
    }
    container.addEventListener('click', ({ target }) => {
      if (target === container && beside.mousedown && beside.mouseup) hide();
    });
    // The Escape key closes the dialog, too. The event comes late: the dialog may be open again.
    container.addEventListener('close', () => {
      if (!container.open) hide();
    });
    const page = SorvikUtils.getPage();
    if (page) {
      DomUtils.compatAddEventListener(page, 'onUserObjectNotify', (event) =>
        dialog.onUserObjectNotify(event as CustomEvent<string>),
      );
    }
    ko.computed(() => {
      if (!dialog.visible()) container.close();
      else if (!container.open) {
        container.showModal();
        container.querySelector('input')?.select();
      }
    });
  }
}
