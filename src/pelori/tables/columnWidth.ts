import type { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { CssUtils } from '#pelori/page/CssUtils.ts';

/** Elements that are nothing but text. Pictures and fields don't become smaller with the page's font. */
const TEXTS = ['alphanumeric', 'link'];
/** A value with a lamp or an alarm beside it. */
const WITH_LAMP = ['alarmdescription', 'alarmdualdescription', 'alphaled', 'alphalegend', 'alphastateicon'];
/** In rem, with the gap before it. */
const LAMP_WIDTH = 2;
/** The server's default is less than most numbers take. */
const LEAST_CHARACTERS = 6;

/** How wide the server wants a column, in rem, with the page's own font. */
export function columnWidth({ width, elementType }: Pick<ColumnDefinition, 'width' | 'elementType'>): number {
  const ownSize = fontSizeOf(document.body) / fontSizeOf(document.documentElement);
  const text = CssUtils.numberOfCharsToSansSerifRemUnits(
    Math.max((width * ownSize) / Constants.DEFAULT_FONT_SIZE_REM, Math.min(width, LEAST_CHARACTERS)),
  );
  if (TEXTS.includes(elementType)) return text;
  const whole = CssUtils.numberOfCharsToSansSerifRemUnits(width);
  return WITH_LAMP.includes(elementType) ? Math.max(whole, text + LAMP_WIDTH) : whole;
}

/** In pixels. */
export function fontSizeOf(element: Element): number {
  return Number.parseFloat(getComputedStyle(element).fontSize);
}
