import ko, { type AllBindings, type MaybeObservable } from 'knockout';
import { PLOT_DATA_FIELDS, TREND_DATA_FIELDS } from '#limitstrend/bridge/dataRecords.ts';
import type {
  PlotDataArguments,
  TrendDataArguments,
  TrendDataBinding,
  TrendDataObject,
  TrendDataReceiver,
} from '#limitstrend/bridge/TrendDataObject.ts';
import type { InitialConfig, LimitTrendViewModel } from './LimitTrendViewModel.ts';

type LimitsTrendElement = HTMLElement &
  TrendDataBinding &
  TrendDataReceiver & { isInitialized?: boolean; initialize(): void; dispose?(): void };

/** Makes the view model the trend data object of a limits trend, and hands its settings over. */
export class LimitTrendConfigBinding {
  static init(
    element: LimitsTrendElement,
    _valueAccessor: () => unknown,
    _allBindings: AllBindings,
    viewModel: TrendDataObject & Pick<LimitTrendViewModel, 'ResolveDelayedBinding'>,
  ): void {
    element.Binding = { DataObjects: { Item: () => viewModel } };
    element.ResolveDelayedBinding = viewModel.ResolveDelayedBinding;
    if (element.isInitialized === false) element.initialize();
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => element.dispose?.());
  }

  static update(
    element: LimitsTrendElement,
    valueAccessor: () => MaybeObservable<InitialConfig | null>,
  ): void {
    const { trendConfig, plotConfig } = ko.unwrap(valueAccessor()) ?? {};
    if (trendConfig)
      element.setTrendData(...(listFields(trendConfig, TREND_DATA_FIELDS) as TrendDataArguments));
    for (const plot of plotConfig ?? []) {
      element.setPlotData(...(listFields(plot, PLOT_DATA_FIELDS) as PlotDataArguments));
    }
  }
}

/** What the view model doesn't fill is absent. */
function listFields(record: object, names: readonly string[]): unknown[] {
  return names.map((name) => (record as Record<string, unknown>)[name]);
}
