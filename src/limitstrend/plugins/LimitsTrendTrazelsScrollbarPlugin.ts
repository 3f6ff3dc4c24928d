import type { Area } from '#chart/ChartOptions.ts';
import type { ChartEventHandlers, DrawEvent, LayoutEvent } from '#chart/ChartPlugin.ts';
import type { LimitsTrendScrollbarViewModel } from '#limitstrend/viewmodels/LimitsTrendScrollbarViewModel.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';
import { placeAt } from './placeAt.ts';
import { VerticalScrollbar } from './VerticalScrollbar.ts';

/** Shows beside the plot where a zoomed value range lies within the whole one. */
export class LimitsTrendTrazelsScrollbarPlugin implements TrendPlugin {
  private scrollbar: VerticalScrollbar | null = null;
  private strip: Area | null = null;

  constructor(
    protected readonly _viewModel: LimitsTrendScrollbarViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Scrollbar Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return { layout: this.layout, didDrawChart: this.didDrawChart };
  }

  destroy(): void {
    this.scrollbar?.element.remove();
    this.scrollbar = null;
  }

  layout(event: LayoutEvent<TrazelExtended>): void {
    const { verticalScrollbarWidth: width } = this._viewModel;
    this.strip = width > 0 ? event.reserveSpaceRight(width) : null;
  }

  /** Follows whatever changed the range: a zoom, a pan or the scale itself. */
  didDrawChart({ trazel }: DrawEvent<TrazelExtended>): void {
    if (!this.strip) return;
    this.scrollbar ??= this.createScrollbar(trazel.element);
    placeAt(this.scrollbar.element, this.strip);
    const { zoomedMinPerc = 0, zoomedMaxPerc = 100 } = this._viewModel.getRangeDetails() ?? {};
    this.scrollbar.show(100 - zoomedMaxPerc, zoomedMaxPerc - zoomedMinPerc);
  }

  private createScrollbar(parent: HTMLElement): VerticalScrollbar {
    const scrollbar = new VerticalScrollbar((top) => this._viewModel.setZoomedPan(top));
    parent.append(scrollbar.element);
    return scrollbar;
  }
}
