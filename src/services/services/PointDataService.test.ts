/*
 * Covers the point service and the value class that it fills. The write tests follow a value from
 * the call to the raw member in the recorded request, or to a refusal that never reaches the bus.
 * The read tests answer recorded requests by hand and check how members absent from a reply come
 * out. The last tests go straight to ProcessedPointValue, first to its choice of raw member by
 * type, then to its merging of partial updates.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import { ProcessedPointValue } from '#services/entities/ProcessedPointValue.ts';
import {
  EnumValuesRequest,
  EnumValuesResponse,
  PointRawValue,
  PointValue,
  PointValueFields,
  PointValueType,
  ReadPointResponse,
  WritePointRequest,
  WritePointResponse,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { PointDataService } from './PointDataService.ts';

const { FIELD_VALUE, FIELD_TYPE, FIELD_STATUS, FIELD_QUALITY, FIELD_RANGE_LO, FIELD_RANGE_HI } =
  PointValueFields;
const { FIELD_UNITS, FIELD_ALARM_STATE } = PointValueFields;
const T = PointValueType;
/**
 * The extra member stands for callers that pass wider objects: only the two names are copied into
 * a request.
 */
const VALVE = { pointName: 'VALVE1', parameterName: 'OP', ignored: 1 };

let bus: BusDouble;
let service: PointDataService;
// Tests count the requests on the bus, so each one, and each row of a table, needs a bus with an
// empty record.
beforeEach(() => {
  bus = new BusDouble();
  service = new PointDataService(bus);
});

// Each row gives the type, the value as a caller may pass it and the one raw member that must
// result. Empty text and zero are real values here, and 64-bit integers stay texts because 2^53 +
// 1 has no exact number.
test.each<[string, PointValueType | null, unknown, Fields<PointRawValue>]>([
  ['any value as text', T.DT_CHAR, 12.5, { text: '12.5' }],
  ['empty text as text', T.DT_CHAR, '', { text: '' }],
  ['zero', T.DT_INT2, 0, { int2: 0 }],
  ['a text with blanks', T.DT_INT2, ' 12 ', { int2: 12 }],
  ['true', T.DT_INT2, true, { int2: 1 }],
  ['the smallest 16-bit integer', T.DT_INT2, -32768, { int2: -32768 }],
  ['the largest 32-bit integer', T.DT_INT4, '2147483647', { int4: 2147483647 }],
  ['an integer above 2^53 as text', T.DT_INT8, '9007199254740993', { int8: '9007199254740993' }],
  ['the smallest 64-bit integer', T.DT_INT8, -(2n ** 63n), { int8: '-9223372036854775808' }],
  ['a fraction', T.DT_REAL, '-.5', { real: -0.5 }],
  ['a decimal with exponent', T.DT_DBLE, '1.5e3', { dble: 1500 }],
  [
    'an enumeration',
    T.DT_ENUM,
    { ordinal: '3', text: 'OPEN' },
    { enumeration: { ordinal: 3, text: 'OPEN' } },
  ],
  ['a time', T.DT_TIME, { seconds: '5', nanos: 1 }, { timestamp: { seconds: '5', nanos: 1 } }],
  ['a duration', T.DT_DELTATIME, { seconds: '5', nanos: 0 }, { duration: { seconds: '5', nanos: 0 } }],
])('writes %s', (_name, type, value, raw) => {
  const seen: unknown[] = [];
  service.writePointData(VALVE, value, type).subscribe((reply) => seen.push(reply));
  const request = bus.last('PointData::WritePointData::WritePointRequest');
  expect(request.payload.type_url).toBe('type.googleapis.com/kyv.WritePointRequest');
  expect(request.read(WritePointRequest)).toMatchObject({
    pointParam: { pointName: 'VALVE1', parameterName: 'OP', itemId: '' },
    rawValue: raw,
    writeType: type,
  });
  // The server's status passes through unchanged, whatever its number.
  request.reply(WritePointResponse, { status: 7 });
  expect(seen).toMatchObject([{ status: 7 }]);
});

// Several rows sit one step beyond a limit: 32768 is 2^15, 2147483648 is 2^31 and
// 9223372036854775808 is 2^63. The number 2 ** 53 is refused although 64 bits hold it, since 2^53
// + 1 rounds to the same number and the caller's last digit may be gone; the same size given as
// text is accepted above.
test.each<[string, PointValueType | null, unknown]>([
  ['no value', T.DT_DBLE, null],
  ['no type', null, 12],
  ['a type that nobody writes', T.DT_POINTREF, 12],
  ['blank text for an integer', T.DT_INT4, ' '],
  ['blank text for a real', T.DT_REAL, ''],
  ['a text without a number', T.DT_INT2, 'open'],
  ['hexadecimal digits', T.DT_INT4, '0x10'],
  ['a fraction for an integer', T.DT_INT2, 1.5],
  ['more than 16 bits hold', T.DT_INT2, 32768],
  ['more than 32 bits hold', T.DT_INT4, '2147483648'],
  ['more than 64 bits hold', T.DT_INT8, '9223372036854775808'],
  ['a number that has lost its last digits', T.DT_INT8, 2 ** 53],
  ['more than a 32-bit real holds', T.DT_REAL, 1e39],
  ['not a number', T.DT_DBLE, Number.NaN],
  ['a number for an enumeration', T.DT_ENUM, 3],
  ['a text for a time', T.DT_TIME, '12:00'],
  ['a Date for a time', T.DT_DATETIME, new Date()],
])('refuses %s without a request', (_name, type, value) => {
  const seen = vi.fn();
  service.writePointData(VALVE, value, type).subscribe(seen);
  // Status 11 is the service's own DATA_NOT_CONVERTIBLE. It arrives during subscribe, so no reply
  // has to be played.
  expect(seen).toHaveBeenCalledExactlyOnceWith({ status: 11 });
  expect(bus.requests).toEqual([]);
});

test('reads values and enumeration texts, each request once for each subscription', () => {
  const texts = vi.fn();
  const request = service.getEnumValues([VALVE]);
  expect(bus.requests).toEqual([]);
  request.subscribe();
  // Two subscriptions make two requests. The last one belongs to this subscriber, so the reply
  // below reaches `texts`.
  request.subscribe(texts);
  expect(bus.requests).toHaveLength(2);
  const sent = bus.last('PointData::GetEnumValues');
  expect(sent.read(EnumValuesRequest).pointParams).toMatchObject([{ pointName: 'VALVE1' }]);
  // SHUT is sent without an ordinal and must be read as ordinal 0, the default of an absent
  // number.
  sent.reply(EnumValuesResponse, { enums: [{ values: [{ text: 'SHUT' }, { ordinal: 1, text: 'OPEN' }] }] });
  expect(texts).toHaveBeenCalledWith([
    {
      values: [
        { ordinal: 0, text: 'SHUT' },
        { ordinal: 1, text: 'OPEN' },
      ],
    },
  ]);

  const values = vi.fn();
  service.readPointData([VALVE]).subscribe(values);
  // The first point holds a true 0, which must not be mistaken for a missing value; the second has
  // only a status, so its value is null. Status and units missing from the first read as 0 and
  // empty text, but the missing quality, a message, reads as null.
  bus.last('PointData::ReadPointData').reply(ReadPointResponse, {
    value: [
      { itemId: 'a', type: T.DT_DBLE, value: { dble: 0 } },
      { itemId: 'b', status: 2 },
    ],
  });
  expect(values.mock.lastCall?.[0]).toMatchObject([
    { itemId: 'a', value: 0, quality: null, status: 0, units: '' },
    { itemId: 'b', value: null, status: 2 },
  ]);
});

// The type alone picks the member. An enumeration yields its ordinal, not its text, and a raw
// value that carries another member than its type calls for yields null, as int2 does under
// DT_DBLE.
test.each<[PointValueType, Fields<PointRawValue>, unknown]>([
  [T.DT_CHAR, { text: '' }, ''],
  [T.DT_INT2, { int2: 0 }, 0],
  [T.DT_INT4, { int4: -5 }, -5],
  [T.DT_INT8, { int8: '9007199254740993' }, '9007199254740993'],
  [T.DT_HIST, { real: 0.5 }, 0.5],
  [T.DT_ENUM, { enumeration: { text: 'SHUT' } }, 0],
  [T.DT_TIMEOFDAY, { timestamp: { seconds: '7' } }, { seconds: '7', nanos: 0 }],
  [T.DT_DELTATIME, { duration: { seconds: '7' } }, { seconds: '7', nanos: 0 }],
  [T.DT_DBLE, { int2: 3 }, null],
  [T.DT_STATUS, { text: 'x' }, null],
])('type %i takes its own member of a raw value', (type, fields, value) => {
  // Encoding and decoding first gives the raw value the form it has on arrival, with defaults
  // filled in, such as nanos 0.
  const raw = PointRawValue.decode(PointRawValue.encode(fields));
  expect(ProcessedPointValue.convertRawPointValue(raw, type)).toEqual(value);
});

test('a merge takes over what its mask marks, and a value only with its type', () => {
  const point = new ProcessedPointValue('VALVE1.OP');
  const merge = (fields: Fields<PointValue>) => point.merge(PointValue.decode(PointValue.encode(fields)));
  const reading = { type: T.DT_DBLE, value: { dble: 1.5 }, quality: { rawData: 0x3c0 }, units: 'bar' };

  // The value is marked but its type is not, so the value stays null. Units were sent without a
  // mark and are ignored too.
  merge({ ...reading, fields: FIELD_VALUE | FIELD_QUALITY });
  expect(point).toMatchObject({ value: null, type: null, quality: 0x3c0, status: null, units: null });
  // Status is marked but absent from the message, so it turns from null into its default 0.
  merge({ ...reading, fields: FIELD_VALUE | FIELD_TYPE | FIELD_STATUS | FIELD_UNITS });
  expect(point).toMatchObject({
    value: 1.5,
    rawValue: { dble: 1.5 },
    type: T.DT_DBLE,
    status: 0,
    units: 'bar',
  });
  // A marked member that is absent is reset, not kept: quality goes back to null and rangeLo
  // becomes 0. The value is unmarked and stays 1.5.
  merge({
    rangeHi: 10,
    alarmState: 4,
    fields: FIELD_QUALITY | FIELD_RANGE_LO | FIELD_RANGE_HI | FIELD_ALARM_STATE,
  });
  expect(point).toMatchObject({ value: 1.5, quality: null, rangeLo: 0, rangeHi: 10, alarmState: 4 });
});
