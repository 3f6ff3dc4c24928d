import { trackDrag } from '#core/utils/trackDrag.ts';

/** Keeps the title of the popup below in sight. */
const SHIFT_PX = 40;

/** A small window of the station over its displays, which the operator moves by its title and closes. */
export class Popup {
  readonly element = document.createElement('section');
  private readonly opener = document.activeElement as HTMLElement | null;

  constructor(
    title: string,
    content: Element,
    private readonly onClose: () => void = () => {},
  ) {
    const { element } = this;
    element.className = 'popup';
    element.role = 'dialog';
    element.tabIndex = -1;
    element.ariaLabel = title;
    const heading = Object.assign(document.createElement('h2'), { textContent: title });
    const close = Object.assign(document.createElement('button'), { textContent: '×', ariaLabel: 'Close' });
    close.addEventListener('click', () => this.close());
    const bar = document.createElement('header');
    bar.append(heading, close);
    element.append(bar, content);
    const others = document.getElementsByClassName('popup').length;
    document.body.append(element);
    element.focus();
    element.addEventListener('keydown', ({ key }) => key === 'Escape' && this.close());
    element.style.left = `${(innerWidth - element.offsetWidth) / 2 + others * SHIFT_PX}px`;
    element.style.top = `${(innerHeight - element.offsetHeight) / 3 + others * SHIFT_PX}px`;
    trackDrag(element, {
      handle: 'h2',
      bounds: () => ({ left: 0, top: 0, right: innerWidth - 100, bottom: innerHeight - 50 }),
      onDrag(_phase, { left, top }) {
        element.style.left = `${left}px`;
        element.style.top = `${top}px`;
      },
    });
  }

  close(): void {
    this.element.remove();
    this.opener?.focus();
    this.onClose();
  }
}
