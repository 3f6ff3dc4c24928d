/**
 * Lets the mouse press an area, and the keyboard its control, where no button can stand; either makes a click. What isn't
 * a button, as a link, tells its role in the template.
 * @param control what takes the focus; the area itself unless another is given
 */
export function makePressable(area: HTMLElement, press: () => void, control = area): void {
  area.addEventListener('click', press);
  control.tabIndex = 0;
  control.role ??= 'button';
  control.addEventListener('keydown', (event) => {
    if (event.target !== control || event.repeat || (event.key !== 'Enter' && event.key !== ' ')) return;
    // A space would scroll the page.
    event.preventDefault();
    control.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  });
}
