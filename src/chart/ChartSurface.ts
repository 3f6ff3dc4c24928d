/** The chart's elements and canvases, and the listeners that go when it goes. */
export abstract class ChartSurface {
  width: number;
  height: number;
  /** Screen pixels in a page pixel. */
  pixelRatio = 1;
  /** Holds the canvases, the layer that takes the pointer's input, and what plugins add. */
  graphElement!: HTMLElement;
  /** Shows the series and what plugins draw with them. */
  canvas!: HTMLCanvasElement;
  drawingContext!: CanvasRenderingContext2D;
  /** Lies above the other canvas and holds what follows the pointer. */
  interactiveCanvas!: HTMLCanvasElement;
  interactiveContext!: CanvasRenderingContext2D;
  mouseEventElement!: HTMLElement;
  /** A destroyed chart ignores what it is still told. */
  protected isDestroyed = false;
  private listeners: { target: EventTarget; type: string; listener: EventListener }[] = [];
  private endPixelRatioWatch = () => {};

  constructor(
    /** The element in which the chart is built. */
    readonly element: HTMLElement,
  ) {
    this.width = element.clientWidth;
    this.height = element.clientHeight;
  }

  abstract resize(width: number, height: number): void;

  destroy(): void {
    this.isDestroyed = true;
    this.endPixelRatioWatch();
    for (const { target, type, listener } of this.listeners) target.removeEventListener(type, listener);
    this.listeners = [];
    this.graphElement.remove();
  }

  /** Adds a listener that is removed with the chart. */
  addAndTrackEvent<E extends Event>(
    target: EventTarget,
    type: string,
    listener: (event: E) => void,
    options?: AddEventListenerOptions,
  ): void {
    target.addEventListener(type, listener as EventListener, options);
    this.listeners.push({ target, type, listener: listener as EventListener });
  }

  removeTrackedEvent<E extends Event>(target: EventTarget, type: string, listener: (event: E) => void): void {
    target.removeEventListener(type, listener as EventListener);
    this.listeners = this.listeners.filter(
      (entry) => entry.target !== target || entry.type !== type || entry.listener !== listener,
    );
  }

  clearInteractiveCanvas(): void {
    this.interactiveContext.clearRect(0, 0, this.width, this.height);
  }

  protected createInterface_(): void {
    this.graphElement = document.createElement('div');
    this.graphElement.style.position = 'relative';
    this.canvas = createCanvas();
    this.drawingContext = this.canvas.getContext('2d') as CanvasRenderingContext2D;
    this.interactiveCanvas = createCanvas();
    this.interactiveContext = this.interactiveCanvas.getContext('2d') as CanvasRenderingContext2D;
    this.mouseEventElement = this.createMouseEventElement_();
    this.graphElement.append(this.canvas, this.interactiveCanvas, this.mouseEventElement);
    this.element.append(this.graphElement);
    this.fitCanvases();
  }

  protected createMouseEventElement_(): HTMLElement {
    const element = document.createElement('div');
    element.style.cssText = 'position: absolute; inset: 0; touch-action: none';
    return element;
  }

  protected fitCanvases(): void {
    const { width, height } = this;
    this.graphElement.style.width = `${width}px`;
    this.graphElement.style.height = `${height}px`;
    this.watchPixelRatio();
    for (const context of [this.drawingContext, this.interactiveContext]) {
      const { canvas } = context;
      // In whole screen pixels; the browser would blur a canvas that covers part of one.
      canvas.width = Math.round(width * this.pixelRatio);
      canvas.height = Math.round(height * this.pixelRatio);
      canvas.style.width = `${canvas.width / this.pixelRatio}px`;
      canvas.style.height = `${canvas.height / this.pixelRatio}px`;
      context.scale(this.pixelRatio, this.pixelRatio);
      context.save();
    }
  }

  /** The ratio changes when the page is zoomed or its window goes to another screen. */
  private watchPixelRatio(): void {
    this.endPixelRatioWatch();
    this.pixelRatio = window.devicePixelRatio;
    const query = matchMedia(`(resolution: ${this.pixelRatio}dppx)`);
    const onChange = () => this.resize(this.width, this.height);
    query.addEventListener('change', onChange);
    this.endPixelRatioWatch = () => query.removeEventListener('change', onChange);
  }
}

function createCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position: absolute; left: 0; top: 0';
  return canvas;
}
