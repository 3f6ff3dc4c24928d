import ko, { type MaybeObservable } from 'knockout';
import type { RuntimeDataArray, TrendDataReceiver } from '#limitstrend/bridge/TrendDataObject.ts';

/** Hands each packet of samples to a limits trend. */
export class LimitTrendDataBinding {
  static update(
    element: HTMLElement & TrendDataReceiver,
    valueAccessor: () => MaybeObservable<RuntimeDataArray | null>,
  ): void {
    const packet = ko.unwrap(valueAccessor());
    if (packet != null) element.dataValue = packet;
  }
}
