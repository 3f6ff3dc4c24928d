import type { Point } from '#core/geometry/Point.ts';
import { Rectangle } from '#core/geometry/Rectangle.ts';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { StationServices } from '#core/interop/StationServices.ts';
import { DomUtils } from './DomUtils.ts';
import { parseZoomLevel, ZoomState } from './ZoomState.ts';

/** The element that the station puts around a display. */
export interface StationPage extends HTMLElement {
  ZoomToFit?: boolean;
  getViewport(): Rectangle;
  UpdateSelectionContext(context: unknown): void;
  /** Some of the station's own events reach only listeners attached this way. */
  attachEvent?(event: string, listener: (event: Event) => void): void;
  detachEvent?(event: string, listener: (event: Event) => void): void;
}

/** What the station's display pages share: its page elements, their zoom and place, and the page's address. */
export class SorvikUtils {
  static readonly OTPMainDisplay = 'touchpanel';
  static readonly OTPNavPane = 'touchpanel-navigation';
  private static _onOTPCached: boolean | null = null;
  private static _onOTPNavPaneCached: boolean | null = null;

  static readonly sorvikEnvironmentExists = sorvikEnvironmentExists;

  static getPage(): StationPage | null {
    return document.getElementById('Page') as StationPage | null;
  }

  static getBackground(): HTMLElement | null {
    return document.getElementById('Background');
  }

  static getPopupFactory(): HTMLElement | null {
    return document.getElementById('NVQPopupBehavior');
  }

  static isShape(element: Element): boolean {
    return (element.getAttribute('class') ?? '').toLowerCase().includes('kyv.shape');
  }

  /** The page's file name as its address writes it, percent-encoded. */
  static getFileName(): string {
    const { pathname } = new URL(DomUtils.getUrl());
    return pathname.slice(pathname.lastIndexOf('/') + 1).toLowerCase();
  }

  static getFileNameWithoutExtension(): string {
    return withoutExtension(SorvikUtils.getFileName());
  }

  static getWindowMode(): unknown {
    return StationServices.getWindowMode();
  }

  static getFullPath(): string {
    const path = decodeURIComponent(new URL(DomUtils.getUrl()).pathname).toLowerCase();
    const hasDriveLetter = /\/[A-z]:\//.test(path);
    return hasDriveLetter ? path.slice(1) : path;
  }

  /** The folder of the display's companion files. */
  static getUnderscoreFilesPath(): string {
    return `${withoutExtension(SorvikUtils.getFullPath())}_files`;
  }

  /** Whether the page is shown on the operator touch panel. The first answer holds for the page's life. */
  static onOTP(): boolean {
    SorvikUtils._onOTPCached ??= isTouchPanel();
    return SorvikUtils._onOTPCached;
  }

  static onOTPNavPane(): boolean {
    SorvikUtils._onOTPNavPaneCached ??= readDestination() === SorvikUtils.OTPNavPane;
    return SorvikUtils._onOTPNavPaneCached;
  }

  static getZoomState(): ZoomState {
    const page = SorvikUtils.getPage();
    return new ZoomState(parseZoomLevel(page?.style.zoom), page?.ZoomToFit);
  }

  /** Sets the page's zoom; a page that zooms to fit keeps its own level. */
  static setZoomState({ zoomLevel, zoomToFit }: ZoomState): void {
    const page = SorvikUtils.getPage();
    if (!page) return;
    if (zoomToFit != null) page.ZoomToFit = zoomToFit;
    if (!page.ZoomToFit) page.style.zoom = String(zoomLevel);
  }

  static getViewport(): Rectangle {
    const { scrollLeft, scrollTop, offsetWidth, offsetHeight } = document.body;
    return new Rectangle(scrollLeft, scrollTop, offsetWidth, offsetHeight);
  }

  static getDisplayBounds(): Rectangle {
    const style = SorvikUtils.getPage()?.style;
    const pixels = (length = '') => Number.parseFloat(length) || 0;
    return new Rectangle(
      pixels(style?.left),
      pixels(style?.top),
      pixels(style?.width),
      pixels(style?.height),
    );
  }

  /** Whether any of the element lies in the viewport, its edge included; by default in the station's. */
  static isElementInView(element: HTMLElement, viewport?: Rectangle): boolean {
    const { zoomLevel } = SorvikUtils.getZoomState();
    const view = viewport ?? SorvikUtils.getPage()?.getViewport() ?? SorvikUtils.getViewport();
    const left = element.offsetLeft * zoomLevel;
    const top = element.offsetTop * zoomLevel;
    return (
      left + element.offsetWidth * zoomLevel >= view.x &&
      left <= view.x + view.width &&
      top + element.offsetHeight * zoomLevel >= view.y &&
      top <= view.y + view.height
    );
  }

  static isPointInRectangle(point: Point, { x, y, width, height }: Rectangle): boolean {
    return point.x >= x && point.x <= x + width && point.y >= y && point.y <= y + height;
  }

  /** Tells the station what the operator has selected. The selection is a convenience: a failure is ignored. */
  static selectionContextUpdate(context: unknown): void {
    if (!sorvikEnvironmentExists()) return;
    try {
      SorvikUtils.getPage()?.UpdateSelectionContext(context);
    } catch {}
  }

  /** The station's theme: 0 classic, 1 dark, 2 light. */
  static colorTheme(): number {
    return sorvikEnvironmentExists() ? StationServices.getApplication().ColorTheme : 0;
  }
}

function withoutExtension(path: string): string {
  return path.replace(/\.[^./]*$/, '');
}

/** The touch-panel screen that the page's address asks for: empty for none, null when it can't be read. */
function readDestination(): string | null {
  try {
    const [destination = '', ...others] = new URL(DomUtils.getUrl()).searchParams.getAll('dest');
    return others.length > 0 ? null : destination.toLowerCase();
  } catch {
    return null;
  }
}

function isTouchPanel(): boolean {
  const destination = readDestination();
  if (destination != null) {
    return destination === SorvikUtils.OTPMainDisplay || destination === SorvikUtils.OTPNavPane;
  }
  try {
    return StationServices.getApplication().IsOnTouchPanel === true;
  } catch {
    return false;
  }
}
