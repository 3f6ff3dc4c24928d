import { Constants } from '#pelori/page/Constants.ts';

/** Asks the operator in the page itself, where there is no station to do it. The Escape key answers no. */
export function askInPage(message: string, answer: (reply: string) => void): void {
  const dialog = document.createElement('dialog');
  dialog.className = 'callout';
  dialog.innerHTML = `<form method="dialog"><p></p><footer>
    <button value="${Constants.CALLOUT_CONFIRMATION_YES}">Yes</button>
    <button value="${Constants.CALLOUT_CONFIRMATION_NO}" autofocus>No</button></footer></form>`;
  (dialog.querySelector('p') as Element).textContent = message;
  dialog.addEventListener('close', () => {
    dialog.remove();
    answer(dialog.returnValue || Constants.CALLOUT_CONFIRMATION_NO);
  });
  document.body.append(dialog);
  dialog.showModal();
}
