import { IndicatorBarBinding } from '#pelori/elements/IndicatorBarBinding.ts';
import type { IndicatorParams } from '#pelori/elements/IndicatorBinding.ts';

/** One segment of a stacked bar, as wide as its value and in one of the style sheet's colours. */
export class StackedIndicatorBarBinding extends IndicatorBarBinding {
  protected override _setColour(fill: HTMLElement, { fillColor, index }: IndicatorParams): void {
    fill.setAttribute('colourIndex', String(fillColor ?? index ?? 1));
  }

  protected override _setManualBarValue(fill: HTMLElement, from: number, to: number): void {
    super._setManualBarValue(fill, from, to);
    if (fill.parentElement) fill.parentElement.style.width = '100%';
  }

  protected override _setProgressBarValue(element: HTMLElement, fill: HTMLElement, percent: number): void {
    element.style.width = `${percent}%`;
    // The row may have shown a point whose bar had an origin, from which place and width are left.
    fill.removeAttribute('style');
  }
}
