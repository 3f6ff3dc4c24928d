/** Each size of the screen: from which width on, in pixels, and how many of the layout columns then fit beside each other. */
const SIZES = [
  { size: 'xs', from: 0, room: 0.2 },
  { size: 'sm', from: 768, room: 0.4 },
  { size: 'md', from: 992, room: 0.6 },
  { size: 'lg', from: 1200, room: 1 },
];
/** Between two blocks of a row. */
const GAP = 'var(--column-gap, 0px)';

const provided = new Set<string>();
let sheet: CSSStyleSheet | undefined;

/** The classes, one for each size, that give a block so many of the layout columns; the page gets their rules with them. */
export function gridClassesOf(span: number, columns: number): string[] {
  return SIZES.map(({ size, from, room }) => {
    const name = `col-${size}-${span}_${columns}`;
    if (provided.has(name)) return name;
    provided.add(name);
    const share = Math.min(span / Math.max(Math.round(columns * room), 1), 1);
    // Rounded down: the last block must not fall into the next row.
    const width = `(100% + ${GAP}) * ${Math.floor(share * 10_000) / 10_000} - ${GAP}`;
    addRule(`@media (min-width: ${from}px) { .${CSS.escape(name)} { flex: none; width: calc(${width}); } }`);
    return name;
  });
}

function addRule(rule: string): void {
  if (!sheet) {
    sheet = new CSSStyleSheet();
    document.adoptedStyleSheets.push(sheet);
  }
  sheet.insertRule(rule, sheet.cssRules.length);
}
