import { followDrags } from '#core/utils/followDrags.ts';

const RESIZER_WIDTH = 6;
const KEY_STEP = 16;

export interface SidePaneState {
  isClosed: boolean;
  /** In pixels. */
  size: number;
}

/** A pane beside the page's centre, with a bar that drags it wider and opens or closes it when pressed. */
export class SidePane {
  private readonly bar = document.createElement('div');

  constructor(
    private readonly page: HTMLElement,
    private readonly side: 'east' | 'west',
    private readonly state: SidePaneState,
  ) {
    const { bar } = this;
    bar.className = `ui-layout-resizer ui-layout-resizer-${side}`;
    bar.style.width = `${RESIZER_WIDTH}px`;
    bar.tabIndex = 0;
    bar.setAttribute('role', 'separator');
    bar.setAttribute('aria-orientation', 'vertical');
    let pressedSize = 0;
    followDrags(bar, {
      accepts: () => !state.isClosed,
      onDragStart: () => {
        pressedSize = state.size;
      },
      onDrag: ({ deltaX }) => this.resize(pressedSize - this.outward(deltaX)),
    });
    bar.addEventListener('click', () => this.toggle());
    bar.addEventListener('keydown', (event) => this.onKey(event));
    page.append(bar);
    this.show();
  }

  getState(): SidePaneState {
    return { ...this.state };
  }

  private onKey(event: KeyboardEvent): void {
    const steps = { ArrowLeft: KEY_STEP, ArrowRight: -KEY_STEP }[event.key];
    if (steps && !this.state.isClosed) this.resize(this.state.size + this.outward(steps));
    else if (event.key === 'Enter' || event.key === ' ') this.toggle();
    else return;
    event.preventDefault();
  }

  /** To the left makes the east pane wider and the west pane narrower. */
  private outward(distance: number): number {
    return this.side === 'east' ? distance : -distance;
  }

  private toggle(): void {
    this.state.isClosed = !this.state.isClosed;
    this.show();
  }

  private resize(size: number): void {
    this.state.size = Math.round(Math.min(Math.max(size, 0), this.page.clientWidth - 2 * RESIZER_WIDTH));
    this.show();
  }

  private show(): void {
    const { isClosed, size } = this.state;
    const pane = this.page.querySelector<HTMLElement>(`:scope > .ui-layout-${this.side}`);
    if (pane) {
      pane.hidden = isClosed;
      pane.style.width = `${size}px`;
    }
    this.bar.setAttribute('aria-valuenow', String(isClosed ? 0 : size));
  }
}
