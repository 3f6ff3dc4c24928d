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

type Block = readonly [span: number, columns: number];

/** The blocks beyond those of `provideGridClasses` that have their rules. */
const provided = new Set<string>();

/**
 * Gives the page the classes "col-xs-1_1" to "col-lg-12_12", which templates may name: for each size of the screen, a
 * block's share of a row of layout columns.
 */
export function provideGridClasses(): void {
  const counts = Array.from({ length: MAX_COLUMNS }, (_, index) => index + 1);
  addRules(counts.flatMap((columns) => counts.map((span) => [span, columns] as const)));
}

/** Names the classes that give a block so many of the layout columns. */
export function gridClassesOf(span: number, columns: number): string[] {
  const block = `${span}_${columns}`;
  if (Math.max(span, columns) > MAX_COLUMNS && !provided.has(block)) {
    provided.add(block);
    addRules([[span, columns]]);
  }
  return SIZES.map(({ size }) => `col-${size}-${block}`);
}

function addRules(blocks: readonly Block[]): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(
    SIZES.map(
      ({ size, from, room }) => `@media (min-width: ${from}px) {${rulesOf(blocks, size, room)}}`,
    ).join(''),
  );
  document.adoptedStyleSheets.push(sheet);
}

/** One for all blocks of a width: a page that starts has no time to read one for each of 576 classes. */
function rulesOf(blocks: readonly Block[], size: string, room: number): string {
  const classes: Record<string, string[]> = {};
  for (const [span, columns] of blocks) {
    const columnsInRow = Math.max(Math.round(columns * room), 1);
    // Rounded down: the last block must not fall into the next row.
    const share = Math.floor(Math.min(span / columnsInRow, 1) * 10_000) / 10_000;
    classes[share] ??= [];
    classes[share].push(`.col-${size}-${span}_${columns}`);
  }
  return Object.entries(classes)
    .map(([share, names]) => `${names} { flex: none; width: calc((100% + ${GAP}) * ${share} - ${GAP}); }`)
    .join('');
}
