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
    bar.addEventListener('pointerdown', (event) => this.drag(event));
    bar.addEventListener('keydown', (event) => this.onKey(event));
    page.append(bar);
    this.show();
  }

  getState(): SidePaneState {
    return { ...this.state };
  }

  private drag(start: PointerEvent): void {
    const { bar, state } = this;
    const { size, isClosed } = state;
    let hasMoved = false;
    const move = ({ clientX }: PointerEvent) => {
      hasMoved ||= clientX !== start.clientX;
      if (hasMoved && !isClosed) this.resize(size + this.outward(start.clientX - clientX));
    };
    const end = () => {
      bar.removeEventListener('pointermove', move);
      if (!hasMoved) this.toggle();
    };
    start.preventDefault();
    bar.focus();
    bar.setPointerCapture(start.pointerId);
    bar.addEventListener('pointermove', move);
    // However the press ends, a cancelled one included.
    bar.addEventListener('lostpointercapture', end, { once: true });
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
