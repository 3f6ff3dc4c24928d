import { expect, test } from 'vitest';
import { InputValidationUtils } from './InputValidationUtils.ts';

const passes = (keyCode: number, shiftKey = false, ctrlKey = false) =>
  InputValidationUtils.validateNumericInputKeyDown({ key: '', keyCode, shiftKey, ctrlKey });

test.each([
  { name: 'digits, signs and points', keys: [48, 57, 96, 105, 109, 110, 189, 190], expected: true },
  { name: 'the same with shift', keys: [48, 57, 189, 190], shift: true, expected: false },
  { name: 'moving and deleting with shift', keys: [8, 9, 35, 36, 37, 39, 46], shift: true, expected: true },
  {
    name: 'letters, commas, arrows up and down, function keys',
    keys: [65, 188, 38, 40, 112],
    expected: false,
  },
  { name: 'select all', keys: [65], ctrl: true, expected: true },
  { name: 'copy, paste and cut', keys: [67, 86, 88], ctrl: true, expected: false },
])('$name', ({ keys, shift, ctrl, expected }) => {
  for (const key of keys) expect(passes(key, shift, ctrl), `key ${key}`).toBe(expected);
});

test.each([
  [',', ',', true],
  [',', '.', false],
  ['.', ',', true],
])('the key %s passes where %s is the separator: %s', (key, separator, expected) => {
  const event = { key, keyCode: key === '.' ? 190 : 188, shiftKey: false, ctrlKey: false };
  expect(InputValidationUtils.validateNumericInputKeyDown(event, separator)).toBe(expected);
});
