import ko from 'knockout';
import { parseColor } from '#chart/parseColor.ts';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { applyTheme } from '#limitstrend/element/applyTheme.ts';
import type { ColorPicker } from './ColorPicker.ts';
import { CLASSIC_PALETTE, getThemePalette, ThemeEnum } from './colorPalettes.ts';

type Tab = 'classic' | 'theme' | 'custom';

/** The popup of a colour picker; it is made when it is first shown. */
export class ColorPickerViewModel {
  readonly tabs: readonly { name: Tab; label: string }[] = [
    { name: 'classic', label: 'Classic' },
    { name: 'theme', label: 'Theme' },
    { name: 'custom', label: 'Custom' },
  ];
  readonly tab = ko.observable<Tab>('classic');
  /** As #rrggbb, which the browser's own colour field asks for. */
  readonly color = ko.observable('#000000');
  readonly palette = ko.pureComputed(() =>
    this.tab() === 'theme' ? getThemePalette(this.systemTheme) : CLASSIC_PALETTE,
  );
  private readonly systemTheme = readTheme();
  private popup: HTMLElement | null = null;

  constructor(
    private readonly colorPicker: ColorPicker,
    private readonly parentElement: HTMLElement,
  ) {}

  show(color: string, x: number, y: number, callerHeight = 0): void {
    const { r, g, b } = parseColor(color) ?? { r: 0, g: 0, b: 0 };
    this.color(`#${[r, g, b].map((part) => part.toString(16).padStart(2, '0')).join('')}`);
    this.tab(this.systemTheme === ThemeEnum.Classic ? 'classic' : 'theme');
    this.popup ??= this.createColorPicker();
    if (!this.popup.matches(':popover-open')) this.popup.showPopover();
    place(this.popup, x, y, callerHeight);
  }

  hide(): void {
    if (this.popup?.matches(':popover-open')) this.popup.hidePopover();
  }

  destroy(): void {
    if (this.popup) ko.removeNode(this.popup);
    this.popup = null;
  }

  /** For a page's own template, whose tabs have radio buttons. */
  themeSelected(_viewModel: unknown, { target }: Event): void {
    const button = (target as Element).querySelector<HTMLInputElement>('input[type="radio"]');
    if (button) this.tab(button.value as Tab);
  }

  isCurrent(color: string): boolean {
    return color.toLowerCase() === this.color();
  }

  applyColor(color: string): void {
    this.colorPicker.applyColor(color);
  }

  applyCustomColorClicked(): void {
    this.applyColor(this.color());
  }

  closeClicked(): void {
    this.colorPicker.hide();
  }

  private createColorPicker(): HTMLElement {
    const popup = document.createElement('div');
    popup.className = 'color-picker-conteiner';
    popup.popover = 'auto';
    applyTheme(popup);
    // Escape and a press elsewhere close it too.
    popup.addEventListener('toggle', ({ newState }) => {
      if (newState === 'closed') this.colorPicker.hide();
    });
    this.parentElement.append(popup);
    ko.applyBindingsToNode(popup, { template: { name: 'colorpicker' } }, this);
    return popup;
  }
}

function readTheme(): number {
  try {
    return SorvikUtils.colorTheme() || ThemeEnum.Classic;
  } catch {
    return ThemeEnum.Classic;
  }
}

/** Below and to the right of a point of the page, or on the other side if only that has room. */
function place(popup: HTMLElement, x: number, y: number, callerHeight: number): void {
  const { offsetWidth: width, offsetHeight: height } = popup;
  const { scrollX, scrollY, innerWidth, innerHeight } = globalThis;
  const left = x + width > scrollX + innerWidth ? x - width : x;
  const top = y + height > scrollY + innerHeight ? y - height - callerHeight : y;
  popup.style.left = `${Math.max(left, scrollX)}px`;
  popup.style.top = `${Math.max(top, scrollY)}px`;
}
