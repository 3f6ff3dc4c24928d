import { expect, test } from 'vitest';
import { DataTypes } from '#core/utils/DataTypes.ts';
import { formatValue, type ValueFormat } from './formatValue.ts';
import { readNumber } from './readNumber.ts';

const format = (value: unknown, options: Partial<ValueFormat> = {}, name = '') =>
  formatValue(value, name, {
    dataType: DataTypes.PRESENTATION_TYPE_NUMERIC,
    precision: 2,
    durationFormat: 1,
    timeFormatMSec: false,
    decimalSeparator: '.',
    ...options,
  });

/** The FILETIME that reads as this date and time in UTC. */
function fileTime(text: string) {
  const ticks = (BigInt(Date.parse(`${text}Z`)) + 11_644_473_600_000n) * 10_000n;
  return { high: Number(ticks >> 32n), low: Number(ticks & 0xffffffffn) };
}

test.each([
  { value: 0, text: '0.00' },
  { value: 12.345, text: '12.35' },
  { value: 0.125, text: '0.13' },
  { value: -0.125, text: '-0.13' },
  { value: 1.005, text: '1.00' },
  { value: '3', text: '3.00' },
  { value: '-9007199254740993', text: '-9007199254740993.00' },
  { value: 'Bad', text: 'Bad' },
  { value: ' ', text: ' ' },
  { value: 'Infinity', text: '+INF' },
  { value: Number.NEGATIVE_INFINITY, text: '-INF' },
  { value: Number.NaN, text: 'NaN' },
  { value: null, text: '' },
  { value: '', text: '' },
])('the number $value reads "$text"', ({ value, text }) => {
  expect(format(value)).toBe(text);
});

test.each([
  { precision: 0, text: '1235' },
  { precision: 3, text: '1234,568' },
  { precision: Number.NaN, text: '1235' },
  { precision: -1, text: '1235' },
  { precision: null, text: '1234,57' },
])('$precision decimals in a culture with a decimal comma', ({ precision, text }) => {
  expect(format(1234.5678, { precision, decimalSeparator: ',' })).toBe(text);
});

const { PRESENTATION_TYPE_STATE_DESCRIPTOR: STATE, PRESENTATION_TYPE_ACRONYM: ACRONYM } = DataTypes;
const { PRESENTATION_TYPE_DATETIME: DATETIME, PRESENTATION_TYPE_DATE: DATE } = DataTypes;
const { PRESENTATION_TYPE_TIME: TIME, PRESENTATION_TYPE_DURATION: DURATION } = DataTypes;

test.each([
  { dataType: STATE, value: 1, name: 'Running', text: 'Running' },
  { dataType: ACRONYM, value: null, name: 'Running', text: 'Running' },
  { dataType: STATE, value: 1, name: '', text: '1' },
  { dataType: DataTypes.PRESENTATION_TYPE_TEXT, value: false, name: 'Running', text: 'false' },
  { dataType: DATETIME, value: fileTime('2024-07-15T00:05:09'), text: '7/15/2024 00:05:09' },
  // An hour that the clocks of this page skip
  { dataType: DATETIME, value: fileTime('2024-03-31T02:30:00'), text: '3/31/2024 02:30:00' },
  { dataType: DATE, value: fileTime('2024-12-31T23:59:59'), text: '12/31/2024' },
  { dataType: TIME, value: fileTime('2024-12-31T23:59:59'), text: '23:59:59' },
  { dataType: DATETIME, value: { high: 0, low: 0 }, text: '' },
  { dataType: TIME, value: 5, text: '' },
  { dataType: DURATION, value: { high: 0, low: 36_000_000 }, text: '00:00:03.600' },
  { dataType: DURATION, value: 5, text: '' },
])('type $dataType shows $value as "$text"', ({ dataType, value, name, text }) => {
  expect(format(value, { dataType }, name)).toBe(text);
});

test.each([
  { typed: '1e3', number: 1000 },
  { typed: ' 7 ', number: 7 },
  { typed: '.5', number: 0.5 },
  { typed: '0x1F', number: 31 },
  { typed: '+INF', number: Number.POSITIVE_INFINITY },
  { typed: '-inf', number: Number.NEGATIVE_INFINITY },
  { typed: 'NaN', number: Number.NaN },
  { typed: '1,5', number: null },
  { typed: '1,5', separator: ',', number: 1.5 },
  { typed: '1.5', separator: ',', number: 1.5 },
  { typed: '1.234,5', separator: ',', number: null },
  { typed: '12 kPa', number: null },
  { typed: ' ', number: null },
])('"$typed" commits $number', ({ typed, separator = '.', number }) => {
  expect(readNumber(typed, separator)).toBe(number);
});
