import type { DataModel } from '#trend/models/DataModel.ts';

/** Gives the chart its place in the element and keeps it as large as that place. */
export class WorkspaceViewModel {
  protected _hostElement: HTMLElement | null = null;
  private readonly _trazelDiv = document.createElement('div');
  /** Follows the size of the chart's place, also when a pane opens beside it. */
  private readonly resizes = new ResizeObserver(() => this.setTraceCanvasSize(false));

  constructor(protected readonly _dataModel: DataModel) {}

  initialize(hostElement: HTMLElement): void {
    this._hostElement = hostElement;
    this.initializeTrazelsDiv(hostElement);
    this.setTraceCanvasSize(false);
    this.resizes.observe(this.container);
  }

  /** A chart out of the page is no longer measured. */
  dispose(): void {
    this.resizes.disconnect();
  }

  get hostElement(): HTMLElement | null {
    return this._hostElement;
  }

  /** The chart is built in it before it is in the page. */
  get trazelsDiv(): HTMLElement {
    return this._trazelDiv;
  }

  initializeTrazelsDiv(parent: HTMLElement): void {
    const container = document.createElement('div');
    container.className = 'trazelsContainer';
    parent.append(container);
    this._trazelDiv.className = 'trazelsContent';
    container.append(this._trazelDiv);
  }

  setTraceCanvasSize(force: boolean): void {
    const { clientWidth, clientHeight } = this.container;
    this._dataModel.traceCanvas.setSize(clientWidth, clientHeight, force);
  }

  private get container(): HTMLElement {
    return this._trazelDiv.parentElement as HTMLElement;
  }
}
