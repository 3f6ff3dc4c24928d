import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { CssUtils } from '#pelori/page/CssUtils.ts';
import { gridClassesOf } from './gridClasses.ts';

interface Section {
  /** How many layout columns it spans. */
  columnSpan?: MaybeObservable<number>;
  height?: MaybeObservable<string>;
  /** The page part as the server sent it. */
  tableDefinition?: { columnDefinition?: readonly { width?: unknown }[] | null } | null;
}

interface Block {
  /** Number of layout columns on a wide screen. */
  columns?: MaybeObservable<number | null>;
  /** The sections in the block. */
  items?: MaybeObservable<readonly Section[]>;
}

/** Gives a block its share of a row of layout columns; the style sheet picks the one for the screen's width. */
export class ResponsiveContentBinding {
  /** Finds the sections in their places. */
  static readonly after = ['foreach'];

  static update(element: HTMLElement, valueAccessor: () => MaybeObservable<Block | null>): void {
    const block = ko.unwrap(valueAccessor());
    const columns = ko.unwrap(block?.columns);
    if (columns == null) return;
    const sections = ko.unwrap(block?.items);
    const items: readonly Section[] = sections ?? [];
    const span = Math.max(1, ...items.map(({ columnSpan }) => ko.unwrap(columnSpan) ?? 0));

    const { classList, style } = element;
    classList.remove(...[...classList].filter((name) => /^col-(lg|md|sm|xs)/.test(name)));
    classList.add(...gridClassesOf(span, columns));
    style.minWidth = items.length > 0 ? minimumWidth(items) : '';
    if (!sections) return;
    for (const [index, child] of [...element.children].entries()) {
      const height = ko.unwrap(items[index]?.height);
      if (height) child.setAttribute('Height', height);
      else child.removeAttribute('Height');
    }
  }
}

/** Values have half the width of a parameter list, so a block with one is at least twice as wide as its widest value. */
function minimumWidth(items: readonly Section[]): string {
  const widths = items.flatMap(({ tableDefinition }) =>
    (tableDefinition?.columnDefinition ?? []).map(({ width }) => ConvUtil.toNumber(width)),
  );
  return `min(100%, ${2 * CssUtils.numberOfCharsToSansSerifRemUnits(Math.max(0, ...widths))}rem)`;
}
