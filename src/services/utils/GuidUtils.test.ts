import { expect, test } from 'vitest';
import { GuidUtils } from './GuidUtils.ts';

test('the first three fields of a GUID are stored least significant byte first', () => {
  expect([...GuidUtils.guidStringToBytes('00010203-0405-0607-0809-0A0b0c0d0e0f')]).toEqual([
    3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15,
  ]);
});

test.each(['', '000102030405060708090a0b0c0d0e0f', '{00010203-0405-0607-0809-0a0b0c0d0e0f}'])(
  'refuses "%s"',
  (text) => expect(() => GuidUtils.guidStringToBytes(text)).toThrow('Not a hyphenated GUID'),
);
