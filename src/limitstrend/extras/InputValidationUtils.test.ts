import { expect, test } from 'vitest';
import { InputValidationUtils } from './InputValidationUtils.ts';

test.each([
  { name: 'digits, signs and points', keys: { 0: 48, 9: 57, '-': 189, '.': 190 }, expected: true },
  {
    name: 'digits and points that need Shift, as in France',
    keys: { 5: 53, 0: 48, '.': 190 },
    shiftKey: true,
    expected: true,
  },
  { name: 'a sign on a key for digits', keys: { '-': 54 }, expected: true },
  { name: 'what else these keys write', keys: { '(': 53, é: 50, _: 189, '>': 190, Dead: 50 } },
  { name: 'digits of a keyboard on the screen', keys: { 7: 231 }, expected: true },
  {
    name: 'the keypad, whatever its keys are called',
    keys: { 0: 96, 9: 105, Subtract: 109, Decimal: 110, ',': 110 },
    expected: true,
  },
  {
    name: 'moving and deleting',
    keys: { Backspace: 8, Tab: 9, Home: 36, Left: 37, Del: 46 },
    expected: true,
  },
  { name: 'letters, commas, arrows up and down, function keys', keys: { a: 65, ',': 188, Up: 38, F1: 112 } },
  { name: 'select all', keys: { a: 65 }, ctrlKey: true, expected: true },
  { name: 'copy, paste and cut', keys: { c: 67, v: 86, x: 88 }, ctrlKey: true },
  { name: 'a comma where it is the separator', keys: { ',': 188, '.': 190 }, separator: ',', expected: true },
])('$name', ({ keys, shiftKey = false, ctrlKey = false, separator = '.', expected = false }) => {
  for (const [key, keyCode] of Object.entries(keys)) {
    const event = { key, keyCode, shiftKey, ctrlKey };
    expect(InputValidationUtils.validateNumericInputKeyDown(event, separator), key).toBe(expected);
  }
});
