/** A site's own dialog may be any element: the browser's dialog around it keeps the focus and hears the Escape key. */
export function dialogAround(element: HTMLElement): HTMLDialogElement {
  if (element instanceof HTMLDialogElement) return element;
  const { parentElement } = element;
  if (parentElement?.matches('dialog.dialogAround')) return parentElement as HTMLDialogElement;
  const dialog = document.createElement('dialog');
  dialog.className = 'dialogAround';
  element.replaceWith(dialog);
  dialog.append(element);
  return dialog;
}
