type Place = Record<string, unknown>;

/** What a record holds where a server goes wrong or means harm. The scripts among them would call `harm`. */
const WRONG_VALUES: readonly unknown[] = [
  ...[null, true, 0, -1, 0.1, 65_536, 4_294_967_295, 2 ** 53, -1e300],
  ...['', ' ', '0', 'NaN', 'true', 'constructor', '__proto__', '../../../../../auth/logout'],
  ...['<img src="x" onerror="harm()">', '"\'><script>harm()</script>', 'javascript:harm()', '%s{0}$&'],
  ...[
    'W'.repeat(10_000),
    [],
    [null],
    {},
    { constructor: { name: 1 } },
    JSON.parse('{ "__proto__": { "x": 1 } }'),
  ],
];

/** Numbers from 0 to below 1, always the same for a seed. */
export function createRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Spoils one place of a record, however deep, and tells which and how. */
export function distort(record: object, random: () => number): string {
  const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item;
  // Most of a record lies deep inside it.
  const choose = (place: Place): string => {
    const names = Array.from({ length: 3 }, () => oneOf(Object.keys(place)));
    return names.find((name) => hasMembers(place[name])) ?? (names[0] as string);
  };
  if (!hasMembers(record)) return 'nothing is left';
  let place = record;
  let name = choose(place);
  const path = [name];
  for (let content = place[name]; hasMembers(content) && random() > 0.1; content = place[name]) {
    place = content;
    name = choose(place);
    path.push(name);
  }
  // Nobody can tell a change that is called a complete row from a row in which all else is empty.
  if (name === 'completeData' && place[name] === false) return `${path.join('.')} stays`;
  const way = random();
  if (way < 0.15) {
    if (Array.isArray(place)) place.splice(Number(name), 1);
    else delete place[name];
    return `${path.join('.')} is missing`;
  }
  if (way < 0.25 && Array.isArray(place)) {
    place.splice(Number(name), 0, structuredClone(place[Number(name)]));
    return `${path.join('.')} is there twice`;
  }
  const value = oneOf(WRONG_VALUES);
  place[name] = structuredClone(value);
  return `${path.join('.')} = ${JSON.stringify(value).slice(0, 60)}`;
}

function hasMembers(content: unknown): content is Place {
  return typeof content === 'object' && content !== null && Object.keys(content).length > 0;
}
