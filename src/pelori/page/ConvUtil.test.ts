import { expect, test } from 'vitest';
import { ConvUtil } from './ConvUtil.ts';

const DEFAULT = 'default';

test.each<[input: unknown, number: unknown, bool: unknown, text: unknown]>([
  ['12abc', 12, true, '12abc'],
  [' -1.5e2 bar', -150, true, ' -1.5e2 bar'],
  ['0', 0, false, '0'],
  ['TRUE', DEFAULT, true, 'TRUE'],
  ['False', DEFAULT, false, 'False'],
  [' true', DEFAULT, DEFAULT, ' true'],
  ['', DEFAULT, DEFAULT, ''],
  [0, 0, false, '0'],
  [2.5, 2.5, true, '2.5'],
  [true, 1, true, 'true'],
  [false, 0, false, 'false'],
  [null, DEFAULT, DEFAULT, DEFAULT],
  [undefined, DEFAULT, DEFAULT, DEFAULT],
  [{ value: 1 }, DEFAULT, DEFAULT, DEFAULT],
  [[1], DEFAULT, DEFAULT, DEFAULT],
])('%j converts or gives the default', (input, number, bool, text) => {
  expect(ConvUtil.toNumber(input, DEFAULT)).toBe(number);
  expect(ConvUtil.toBool(input, DEFAULT)).toBe(bool);
  expect(ConvUtil.toString(input, DEFAULT)).toBe(text);
});

test('only a missing default is replaced', () => {
  expect(ConvUtil.toNumber(null)).toBe(0);
  expect(ConvUtil.toBool(null)).toBe(false);
  expect(ConvUtil.toString(null)).toBe('');
  expect(ConvUtil.toNumber('abc', null)).toBeNull();
});

test('state mappings skip malformed items; of a repeated state the last text counts', () => {
  const text = '1:Good, 2 : Marginal ,3,4:a:b,x:Bad,5:,6: ,1:Fair';
  expect(ConvUtil.toStateMapping(text)).toEqual({ 1: 'fair', 2: 'marginal', 6: '' });
  expect(ConvUtil.toStateMappingList(text, true)).toEqual([
    { key: 1, value: 'Good' },
    { key: 2, value: 'Marginal' },
    { key: 6, value: '' },
    { key: 1, value: 'Fair' },
  ]);
});
