import { expect, test } from 'vitest';
import { NumberedSequence } from './NumberedSequence.ts';

test('starts at 1 and wraps to 0', () => {
  const sequence = new NumberedSequence();
  expect([sequence.getCurrent(), sequence.getNext()]).toEqual([0, 1]);
  sequence.setCurrent(65534);
  expect([sequence.getNext(), sequence.getNext(), sequence.getNext()]).toEqual([65535, 0, 1]);
  sequence.reset();
  expect(sequence.getNext()).toBe(1);
});

test.each([
  [1, 65535, 2],
  [65535, 1, -2],
  [0, 32768, 32768],
  [32768, 0, -32768],
  [1, 32768, -32767],
  [100, 50, 50],
  [5, 5, 0],
])('%i is later than %i by %i', (first, second, difference) => {
  expect(NumberedSequence.compareWrapped(first, second)).toBe(difference);
});
