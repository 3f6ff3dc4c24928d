/*
 * Places a Knockout-bound toolbar over the chart, in the corner of its plot. The element is built
 * on the first draw, and later draws only move it as the plot area changes. Destroying the plugin
 * clears the reference, so a further draw would build a new toolbar.
 */
import ko from 'knockout';
import type { ChartEventHandlers, DrawEvent } from '#chart/ChartPlugin.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { CanvasFloatingToolbarViewModel } from '#trend/viewmodels/CanvasFloatingToolbarViewModel.ts';
import defaultView from './floatingToolbar.html?raw';
import type { TrendPlugin } from './TrendPlugin.ts';

/** The page's template for the toolbar. */
const TEMPLATE = 'floatingtoolbar';

/** Keeps the toolbar in the top right corner of the plot. */
export class TrazelsCanvasFloatingToolbarPlugin implements TrendPlugin {
  private _toolbarContainer: HTMLElement | null = null;

  constructor(
    protected readonly _viewModel: CanvasFloatingToolbarViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Canvas Floating Toolbar Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return { didDrawChart: this.didDrawChart };
  }

  didDrawChart({ trazel }: DrawEvent<TrazelExtended>): void {
    const { x, y, w } = trazel.plotArea;
    this._toolbarContainer ??= this.createView(trazel.element);
    // The CSS offset counts from the chart's right edge: a width of 800 with a plot at x 60 and
    // 700 wide gives 40px.
    this._toolbarContainer.style.right = `${trazel.width - x - w}px`;
    this._toolbarContainer.style.top = `${y}px`;
  }

  destroy(): void {
    // Knockout releases the bindings along with the element, which a plain DOM removal would not
    // do.
    if (this._toolbarContainer) ko.removeNode(this._toolbarContainer);
    this._toolbarContainer = null;
  }

  private createView(parent: HTMLElement): HTMLElement {
    const container = document.createElement('div');
    container.className = 'floating-toolbar-container';
    container.style.position = 'absolute';
    const toolbar = document.createElement('div');
    toolbar.className = 'floating-toolbar';
    toolbar.addEventListener('contextmenu', (event) => event.preventDefault());
    // Must be set before the bindings are applied below, since Knockout reads the attribute then.
    if (document.getElementById(TEMPLATE)) toolbar.dataset.bind = `template: '${TEMPLATE}'`;
    else toolbar.innerHTML = defaultView;
    container.append(toolbar);
    parent.append(container);
    ko.applyBindings(this._viewModel, toolbar);
    return container;
  }
}
