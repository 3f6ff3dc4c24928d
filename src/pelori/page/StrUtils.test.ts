/*
 * Checks the text helpers by fixed examples, most of them at the borders where a result changes.
 * The hash is also held against a plain 32-bit djb2 worked out in the test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { logLines } from '#hosts/faults/logLines.ts';
import { StrUtils } from './StrUtils.ts';

afterEach(() => void vi.restoreAllMocks());

test('identifiers have the form of a UUID and differ', () => {
  const ids = Array.from({ length: 50 }, () => StrUtils.generateUUID());
  for (const id of ids) expect(id).toMatch(/^[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}$/);
  expect(new Set(ids).size).toBe(50);
});

test('splits a text into pieces, the last with the rest', () => {
  expect(StrUtils.splitString('x'.repeat(1001)).map((piece) => piece.length)).toEqual([500, 500, 1]);
  expect(StrUtils.splitString('abcdef', 3)).toEqual(['abc', 'def']);
  expect(StrUtils.splitString('')).toEqual([]);
});

// For "abc": 5381 * 33 + 97 = 177670, then 5863208, then 193485963. From the fourth letter of
// "abcdef" on, the shifted term wraps, which is how the result can turn negative.
test.each([
  [undefined, 5381],
  ['', 5381],
  ['abc', 193485963],
  ['abcdef', -246887558],
])('hash of %j', (text, hash) => {
  expect(StrUtils.generateDjb2Hash(text)).toBe(hash);
});

test('a hash is longer than 32 bits but equals djb2 in them', () => {
  const text = 'operator.with.a.long.name@plant';
  // Cutting the shifted term drops multiples of 2^32 only, so both ways agree in their low 32
  // bits.
  const djb2 = [...text].reduce((hash, c) => (Math.imul(hash, 33) + c.charCodeAt(0)) | 0, 5381);
  expect(StrUtils.generateDjb2Hash(text) | 0).toBe(djb2);
});

test.each([
  [12, true],
  [null, true],
  [' \t\r\n', true],
  [' a ', false],
])('%j is blank: %j', (text, blank) => {
  expect(StrUtils.isNullOrWhitespace(text)).toBe(blank);
});

// A unit starts just above its length: 60000 ms is still seconds, 90000 ms is rounded down to 1
// minute.
test.each([
  [-1, '-1 seconds'],
  [500, '0 seconds'],
  [1000, '1 second'],
  [60_000, '60 seconds'],
  [90_000, '1 minute'],
  [3_600_000, '60 minutes'],
  [7_200_001, '2 hours'],
  [86_400_000, '24 hours'],
  [86_400_001, '1 day'],
  [180_000_000, '2 days'],
])('%i ms is %j', (duration, text) => {
  expect(StrUtils.getDurationString(duration)).toBe(text);
});

test('reads the claims of a token', () => {
  const claims = { sub: 'Jürgen?>~', exp: 1 };
  const part = Buffer.from(JSON.stringify(claims)).toString('base64url');
  // Makes sure that the sample holds a character in which base64url differs from base64.
  expect(part).toMatch(/[-_]/);
  expect(StrUtils.decodeJwt(`e30.${part}.sig`)).toEqual(claims);
  expect(StrUtils.decodeJwt('e30.e30=')).toEqual({});
});

test('a token without readable claims gives null', () => {
  const errors = logLines('error');
  expect([StrUtils.decodeJwt(null), StrUtils.decodeJwt('token')]).toEqual([null, null]);
  // A token without a second part is no error; the three below have one, and each failure is
  // logged.
  expect(errors).toEqual([]);
  for (const claims of ['!!', '', 'bm90IGpzb24']) expect(StrUtils.decodeJwt(`e30.${claims}.s`)).toBeNull();
  expect(errors).toEqual(Array(3).fill('StrUtils::decodeJwt | Unable to decode jwt'));
});
