import ko from 'knockout';
import { DomUtils } from '#core/utils/DomUtils.ts';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { dialogAround } from '#pelori/page/dialogAround.ts';
import type { ListDialogViewModel } from './ListDialogViewModel.ts';

/** Opens and closes the list dialog with its view model, which gets the operator's answer. It lasts as long as the page. */
export class ListDialogBinding {
  static init(
    container: HTMLElement,
    _valueAccessor: unknown,
    _allBindings: unknown,
    dialog: ListDialogViewModel,
  ): void {
    container.classList.remove('hideOnPageLoad');
    const modal = dialogAround(container);
    const hide = () => dialog.hide();
    const find = (name: string) => container.getElementsByClassName(name)[0];
    find('cancelButton')?.addEventListener('click', hide);
    find('submitButton')?.addEventListener('click', (event) => {
      event.preventDefault();
      dialog.submit();
    });
    // A click beside the dialog closes it. Text that is selected from inside to beside it makes a click there, too,
    // so the press and the release both count.
    const isBeside = (target: EventTarget | null) => target === container || target === modal;
    const beside = { mousedown: false, mouseup: false };
    for (const event of ['mousedown', 'mouseup'] as const) {
      modal.addEventListener(event, ({ target }) => {
        beside[event] = isBeside(target);
      });
    }
    modal.addEventListener('click', ({ target }) => {
      if (isBeside(target) && beside.mousedown && beside.mouseup) hide();
    });
    // The Escape key closes the dialog, too. The event comes late: the dialog may be open again.
    modal.addEventListener('close', () => {
      if (!modal.open) hide();
    });
    const page = SorvikUtils.getPage();
    if (page) {
      DomUtils.compatAddEventListener(page, 'onUserObjectNotify', (event) =>
        dialog.onUserObjectNotify(event as CustomEvent<string>),
      );
    }
    ko.computed(() => {
      if (!dialog.visible()) modal.close();
      else if (!modal.open) {
        modal.showModal();
        // A site's own may have a `visible` binding, whose turn comes later.
        container.style.display = '';
        container.querySelector('input')?.select();
      }
    });
  }
}
