/** Each size of the screen: from which width on, in pixels, and how many of the layout columns then fit beside each other. */
const SIZES = [
  { size: 'xs', from: 0, room: 0.2 },
  { size: 'sm', from: 768, room: 0.4 },
  { size: 'md', from: 992, room: 0.6 },
  { size: 'lg', from: 1200, room: 1 },
];
const MAX_COLUMNS = 12;
/** Between two blocks of a row. */
const GAP = 'var(--column-gap, 0px)';

let sheet: CSSStyleSheet | undefined;

/** Gives the page the classes "col-xs-1_1" to "col-lg-12_12": for each size a block's share of a row of layout columns. */
export function provideGridClasses(): void {
  if (sheet) return;
  sheet = new CSSStyleSheet();
  sheet.replaceSync(
    SIZES.map(({ from, ...size }) => `@media (min-width: ${from}px) {${rulesOf(size)}}`).join(''),
  );
  document.adoptedStyleSheets.push(sheet);
}

/** Names the classes that give a block so many of the layout columns. */
export function gridClassesOf(span: number, columns: number): string[] {
  return SIZES.map(({ size }) => `col-${size}-${span}_${columns}`);
}

function rulesOf({ size, room }: { size: string; room: number }): string {
  const numbers = Array.from({ length: MAX_COLUMNS }, (_, index) => index + 1);
  return numbers
    .flatMap((columns) =>
      numbers.map((span) => {
        const share = Math.min(span / Math.max(Math.round(columns * room), 1), 1);
        // Rounded down: the last block must not fall into the next row.
        const width = `(100% + ${GAP}) * ${Math.floor(share * 10_000) / 10_000} - ${GAP}`;
        return `.col-${size}-${span}_${columns} { flex: none; width: calc(${width}); }`;
      }),
    )
    .join('');
}
