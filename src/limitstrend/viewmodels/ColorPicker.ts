import { injectTemplateToHtmlBody } from '#core/bindings/injectTemplateToHtmlBody.ts';
import { ColorUtils } from '#core/utils/ColorUtils.ts';
import template from '#limitstrend/templates/colorpicker.html?raw';
import { ColorPickerViewModel } from './ColorPickerViewModel.ts';

export type ColorChangedCallback = (color: string) => void;

/** A popup in which the operator picks a colour. */
export class ColorPicker {
  private colorChanged: ColorChangedCallback | null = null;
  private readonly viewModel = new ColorPickerViewModel(this, document.body);

  constructor() {
    injectTemplateToHtmlBody('colorpicker', template);
  }

  /** Left and top are of the page; where there is no room below, the popup opens above the caller. */
  show(
    color: string,
    left: number,
    top: number,
    callerHeight: number,
    colorChanged: ColorChangedCallback,
  ): void {
    this.colorChanged = colorChanged;
    this.viewModel.show(color, left, top, callerHeight);
  }

  hide(): void {
    this.colorChanged = null;
    this.viewModel.hide();
  }

  destroy(): void {
    this.hide();
    this.viewModel.destroy();
  }

  applyColor(color: string): void {
    this.colorChanged?.(this.stringToRgbString(color));
    this.hide();
  }

  /** What the trend's models take. */
  stringToRgbString(color: string): string {
    const { r, g, b } = ColorUtils.stringToRgb(color);
    return `rgb(${r}, ${g}, ${b})`;
  }
}
