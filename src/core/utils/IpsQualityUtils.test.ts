import { expect, test } from 'vitest';
import { IpsQualityUtils } from './IpsQualityUtils.ts';

const { STATE_HIDDEN, STATE_OFFSCAN, STATE_BADVALUE, STATE_BAD, STATE_CONFIGERR, STATE_OK } = IpsQualityUtils;

test.each([
  { name: 'missing', word: undefined, state: STATE_BAD, editable: false },
  { name: 'good, read-write', word: 0x3c0, state: STATE_OK, editable: true },
  { name: 'good, read-only', word: 0x2c0, state: STATE_OK, editable: false },
  { name: 'good, not available', word: 0x1c0, state: STATE_HIDDEN, editable: false },
  { name: 'good, unnamed security', word: 0x7c0, state: STATE_OK, editable: false },
  { name: 'uncertain with a substatus', word: 0x5c, state: STATE_OK, editable: false },
  { name: 'not applicable', word: 0x80, state: STATE_OK, editable: false },
  { name: 'configuration error', word: 0x04, state: STATE_CONFIGERR, editable: false },
  { name: 'not connected', word: 0x08, state: STATE_BAD, editable: false },
  { name: 'device failure, limited, read-write', word: 0x30f, state: STATE_BADVALUE, editable: true },
  { name: 'last known value', word: 0x14, state: STATE_BADVALUE, editable: false },
  { name: 'out of service', word: 0x1c, state: STATE_OFFSCAN, editable: false },
  { name: 'unnamed substatus', word: 0x3c, state: STATE_BAD, editable: false },
])('$name', ({ word, state, editable }) => {
  expect(IpsQualityUtils.getQualityState(word)).toBe(state);
  expect(IpsQualityUtils.isEditable(word)).toBe(editable);
});

test('an update without a security keeps the current one', () => {
  expect(IpsQualityUtils.processUnchangedSecurityInQuality(0x3c0, 0x0c0)).toBe(0x3c0);
  expect(IpsQualityUtils.processUnchangedSecurityInQuality(0x3c0, 0x2c0)).toBe(0x2c0);
  expect(IpsQualityUtils.processUnchangedSecurityInQuality(undefined, 0x0c0)).toBe(0x0c0);
});

test.each([
  [0x03c0, 0x80c0],
  [0x0bc0, 0x84c0],
  [0x01c0, 0x82c0],
  [0x02d8, 0x81d8],
])('quality %i in the station layout', (quality, expected) => {
  expect(IpsQualityUtils.convertIpsQualityToSorvikQuality(quality)).toBe(expected);
});

test('a quality without a security has no station layout', () => {
  expect(() => IpsQualityUtils.convertIpsQualityToSorvikQuality(0xc0)).toThrow('Invalid security field 0');
});

test.each([
  [0x0130, 0x0430],
  [0x07ff, 0x1cff],
  [0x20000140, 0x80000440 | 0],
])('alarm %i in the station layout', (alarm, expected) => {
  expect(IpsQualityUtils.convertIpsAlarmToSorvikAlarm(alarm)).toBe(expected);
});
