import { Constants } from './Constants.ts';
import { log } from './log.ts';

export class CssUtils {
  static numberOfCharsToSansSerifRemUnits(numOfChars: number): number {
    const width = numOfChars * Constants.DEFAULT_FONT_SIZE_REM * Constants.SANS_SERIF_FONT_SIZE_FACTOR;
    return Number(width.toPrecision(5));
  }

  /** Links a style sheet unless the page has it; only a sheet linked by this call reports that it has loaded. */
  static addStyleSheet(styleSheetPath: string | null | undefined, onStyleSheetLoaded?: () => void): void {
    if (!styleSheetPath) return;
    const path = styleSheetPath.replaceAll('\\', '/');
    if (document.querySelector(`[href="${CSS.escape(path)}"]`)) {
      log.warn`CssUtils::addStyleSheet | ${path} already added to page`;
      return;
    }
    const link = document.createElement('link');
    link.href = path;
    link.type = 'text/css';
    link.rel = 'stylesheet';
    if (onStyleSheetLoaded) link.addEventListener('load', () => onStyleSheetLoaded());
    document.head.append(link);
    log.debug`CssUtils::addStyleSheet | Added stylesheet: ${path}`;
  }

  /** An element's place, in pixels, in its nearest positioned ancestor or the body. */
  static getOffsetPosition(elem: HTMLElement): { top: number; left: number } {
    let { offsetTop: top, offsetLeft: left } = elem;
    // A table or a cell is an offset parent even where it isn't positioned.
    for (
      let parent = elem.offsetParent;
      parent instanceof HTMLElement && parent !== document.body && CssUtils.isStatic(parent);
      parent = parent.offsetParent
    ) {
      top += parent.offsetTop;
      left += parent.offsetLeft;
    }
    return { top, left };
  }

  /** Whether an element is not positioned; one outside the page has no computed position. */
  static isStatic(elem: Element): boolean {
    return ['static', ''].includes(getComputedStyle(elem).position);
  }
}
