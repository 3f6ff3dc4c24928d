import { repeatWhileHeld } from '#core/utils/repeatWhileHeld.ts';
import { trackDrag } from '#core/utils/trackDrag.ts';
import { positionedDiv } from '#trend/plugins/positionedDiv.ts';

/** Steps in the part on view. */
const STEPS_IN_PAGE = 10;

/** Moves the part on view of something higher. Places and sizes are in percent of the whole. */
export class VerticalScrollbar {
  readonly element = positionedDiv('trazels-scrollbar-container');
  private readonly track = document.createElement('div');
  private readonly thumb = document.createElement('div');
  private top = 0;
  private size = 100;

  /** The owner hears where the operator wants the shown part to begin, and answers by calling `show`. */
  constructor(private readonly onScroll: (top: number) => void) {
    const { element, track, thumb } = this;
    track.className = 'scrollbar-track';
    thumb.className = 'scrollbar-thumb';
    thumb.role = 'scrollbar';
    thumb.ariaLabel = 'Value range';
    thumb.ariaOrientation = 'vertical';
    thumb.tabIndex = 0;
    track.append(thumb);
    element.append(this.createArrow('up', -1), track, this.createArrow('down', 1));
    trackDrag(thumb, {
      bounds: () => ({ left: 0, top: 0, right: 0, bottom: this.room }),
      onDrag: (phase, { top }) => {
        if (phase === 'move') this.scrollTo((top / this.room) * (100 - this.size));
      },
    });
    track.addEventListener('click', ({ target, offsetY }) => {
      if (target === track) this.scrollBy(offsetY < thumb.offsetTop ? -this.size : this.size);
    });
    thumb.addEventListener('keydown', (event) => {
      const pages = { ArrowUp: -1 / STEPS_IN_PAGE, ArrowDown: 1 / STEPS_IN_PAGE, PageUp: -1, PageDown: 1 }[
        event.key
      ];
      if (!pages) return;
      event.preventDefault();
      this.scrollBy(pages * this.size);
    });
  }

  /** Shows which part is on view; with the whole there is nothing to scroll. */
  show(top: number, size: number): void {
    if (top === this.top && size === this.size) return;
    this.top = top;
    this.size = size;
    this.element.classList.toggle('scrollable', size < 100);
    // The style sheet keeps it long enough to hold.
    this.thumb.style.setProperty('--size', `${size}%`);
    this.thumb.style.setProperty('--place', String(size < 100 ? top / (100 - size) : 0));
    this.thumb.ariaValueNow = String(Math.round(top));
    this.thumb.ariaValueMax = String(Math.round(100 - size));
  }

  /** How far the thumb can move, in pixels. */
  private get room(): number {
    return this.track.clientHeight - this.thumb.offsetHeight;
  }

  private scrollBy(distance: number): void {
    this.scrollTo(this.top + distance);
  }

  private scrollTo(top: number): void {
    this.onScroll(Math.max(0, Math.min(top, 100 - this.size)));
  }

  private createArrow(side: 'up' | 'down', direction: number): HTMLElement {
    const arrow = document.createElement('button');
    arrow.className = `scrollbar-arrow scrollbar-arrow-${side}`;
    arrow.type = 'button';
    arrow.tabIndex = -1;
    arrow.ariaLabel = side === 'up' ? 'Higher values' : 'Lower values';
    repeatWhileHeld(arrow, () => this.scrollBy((direction * this.size) / STEPS_IN_PAGE));
    return arrow;
  }
}
