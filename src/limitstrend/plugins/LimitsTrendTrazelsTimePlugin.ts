import ko from 'knockout';
import type { Area } from '#chart/ChartOptions.ts';
import type { ChartEventHandlers, DrawEvent, LayoutEvent } from '#chart/ChartPlugin.ts';
import type { LimitsTrendTimeViewModel } from '#limitstrend/viewmodels/LimitsTrendTimeViewModel.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { positionedDiv } from '#trend/plugins/positionedDiv.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';
import { placeAt } from './placeAt.ts';

/** The strip below the chart with the time slider and the pause button. */
export class LimitsTrendTrazelsTimePlugin implements TrendPlugin {
  private container: HTMLElement | null = null;
  private strip: Area | null = null;

  constructor(
    protected readonly _viewModel: LimitsTrendTimeViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Time Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return { layout: this.layout, preRender: this.preRender };
  }

  destroy(): void {
    if (this.container) ko.removeNode(this.container);
    this.container = null;
  }

  layout(event: LayoutEvent<TrazelExtended>): void {
    const { bottomToolBarHeight: height } = this._viewModel;
    this.strip = height > 0 ? event.reserveSpaceBottom(height) : null;
  }

  /** As wide as the plot, whose place is known by now. */
  preRender({ trazel }: DrawEvent<TrazelExtended>): void {
    if (!this.strip) return;
    const { x, w } = trazel.plotArea;
    const { y, h } = this.strip;
    this.container ??= this.createView(trazel.element);
    placeAt(this.container, { x, y, w, h });
  }

  private createView(parent: HTMLElement): HTMLElement {
    const container = positionedDiv('trazels-time-container');
    const view = document.createElement('div');
    view.className = 'timeconfig';
    view.dataset.bind = "template: 'timeconfig'";
    view.addEventListener('contextmenu', (event) => event.preventDefault());
    container.append(view);
    parent.append(container);
    ko.applyBindings(this._viewModel, view);
    const place = view.querySelector('.timesliderContainer');
    if (place && this._viewModel.showTimeSlider) {
      this._viewModel.createTimeSlider(place.appendChild(document.createElement('div')));
    }
    return container;
  }
}
