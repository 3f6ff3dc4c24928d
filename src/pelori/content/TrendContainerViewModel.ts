import ko from 'knockout';
import { PointHistoryProvider } from '#pelori/data/PointHistoryProvider.ts';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { attempt } from '#pelori/page/logFault.ts';
import { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';

const SHAPE = 'limittrend';

/** The section around a limits trend. */
export class TrendContainerViewModel extends ContentViewModelBase {
  /** Null until the shape is there; a placeholder when it can't be. */
  readonly trendViewModel = ko.observable<(CellViewModel & { destroy?(): void }) | null>(null);
  readonly isAvailable = PointHistoryProvider.isAvailable;
  /** Number of layout columns that the section takes. */
  columnSpan: number | null = null;
  /** A hint for the layout. */
  height: string | null = null;

  override initialise(definition: PagePart): void {
    const trend = definition.trendDefinition;
    this.columnSpan = ConvUtil.toNumber(trend?.columnSpan);
    this.height = ConvUtil.toString(trend?.height);
    if (!this.isAvailable) return;
    ShapeRegistry.loadShape(SHAPE, () =>
      this.trendViewModel(CellViewModelSelector.createViewModel(SHAPE, definition)),
    );
  }

  override destroy(): void {
    attempt('TrendContainerViewModel::destroy', () => this.trendViewModel.peek()?.destroy?.());
  }
}
