import { expect, test } from 'vitest';
import { isEquivalent } from './isEquivalent.ts';

const sparse: number[] = [];
sparse[3] = 1;

test.each<[object | null, object | null, string[] | null]>([
  [null, null, null],
  [null, {}, []],
  [{ a: 1, b: [2, null] }, { b: [2, null], a: 1 }, null],
  [{ a: 1 }, { a: '1' }, ['property a - value does not match: 1 vs 1']],
  [
    { a: { b: 0 } },
    { a: { b: null } },
    ['property b - value does not match: 0 vs null', 'property a - object does not match'],
  ],
  [{ a: null }, { a: 0 }, ['property a - type does not match: object vs number']],
  [{ a: 1 }, {}, ['number of properties does not match: 1 vs 0']],
  [[1], sparse, ['property 0 - value does not match: 1 vs undefined']],
])('%j and %j', (a, b, differences) => {
  const logged: string[] = [];
  expect(isEquivalent(a, b, (difference) => logged.push(difference))).toBe(differences === null);
  expect(logged).toEqual(differences ?? []);
});
