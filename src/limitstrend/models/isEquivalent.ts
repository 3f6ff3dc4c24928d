type Members = Readonly<Record<string, unknown>>;

/** Whether two configurations are the same in every member; tells of each difference, and on which path it lies. */
export function isEquivalent(a: object | null, b: object | null, log: (difference: string) => void): boolean {
  if (a == null || b == null) return a === b;
  const names = memberNames(a);
  const otherCount = memberNames(b).length;
  if (names.length !== otherCount) {
    log(`number of properties does not match: ${names.length} vs ${otherCount}`);
    return false;
  }
  return names.every((name) => {
    const va = (a as Members)[name];
    const vb = (b as Members)[name];
    if (typeof va !== 'object') {
      if (va !== vb) log(`property ${name} - value does not match: ${va} vs ${vb}`);
      return va === vb;
    }
    if (typeof vb !== 'object') {
      log(`property ${name} - type does not match: ${typeof va} vs ${typeof vb}`);
      return false;
    }
    const isSame = isEquivalent(va, vb, log);
    if (!isSame) log(`property ${name} - object does not match`);
    return isSame;
  });
}

/** A list counts the positions that it fills, and its length. */
function memberNames(value: object): string[] {
  return Array.isArray(value) ? [...Object.keys(value), 'length'] : Object.keys(value);
}
