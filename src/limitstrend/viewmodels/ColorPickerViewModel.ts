import ko from 'knockout';
import { parseColor } from '#chart/parseColor.ts';
import { askStation } from '#core/interop/askStation.ts';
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

  /** For a page's own template, whose tabs are radio buttons in their labels. */
  themeSelected(_viewModel: unknown, { target }: Event): boolean {
    const label = (target as Element).closest('label');
    const button = label?.querySelector<HTMLInputElement>('input[type="radio"]');
    if (button) this.tab(button.value as Tab);
    // The browser checks the button.
    return true;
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
    this.fillPanes(popup);
    return popup;
  }

  /** The page's template, which may be one of its own, has a pane for each tab and leaves the colours to the picker. */
  private fillPanes(popup: HTMLElement): void {
    const contents: Record<Tab, [pane: string, content: Node[]]> = {
      classic: ['.classic-palette-color-picker', this.createTiles(CLASSIC_PALETTE)],
      theme: ['.theme-palette-color-picker', this.createTiles(getThemePalette(this.systemTheme))],
      custom: ['.custom-color-picker', [this.createColorField()]],
    };
    for (const { name } of this.tabs) {
      const isChosen = ko.pureComputed(() => this.tab() === name);
      const [selector, content] = contents[name];
      const pane = popup.querySelector(selector);
      pane?.prepend(...content);
      if (pane) ko.applyBindingsToNode(pane, { visible: isChosen }, this);
      const tab = popup.querySelector(`.${name}`);
      if (tab) ko.applyBindingsToNode(tab, { css: { active: isChosen } }, this);
    }
  }

  private createTiles(palette: readonly string[]): Node[] {
    return palette.map((color) => {
      const tile = document.createElement('button');
      tile.type = 'button';
      tile.title = color;
      tile.style.backgroundColor = color;
      tile.addEventListener('click', () => this.applyColor(color));
      const isCurrent = () => String(color.toLowerCase() === this.color());
      ko.applyBindingsToNode(tile, { attr: { 'aria-pressed': ko.pureComputed(isCurrent) } }, this);
      return tile;
    });
  }

  private createColorField(): Node {
    const field = document.createElement('input');
    field.type = 'color';
    field.ariaLabel = 'Colour';
    ko.applyBindingsToNode(field, { textInput: this.color }, this);
    return field;
  }
}

function readTheme(): number {
  return askStation('ColorTheme', SorvikUtils.colorTheme) || ThemeEnum.Classic;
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
