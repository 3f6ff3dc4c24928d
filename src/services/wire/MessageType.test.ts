import { expect, test } from 'vitest';
import { RunEsigOperationRequest } from './generated/ActivityManagerInterface.js';
import { EnumValue, PointRawValue, SubscribeResponse, Timestamp } from './generated/PointData.js';

test('the fast reading gives every field as the plain record does', () => {
  const reply = {
    listId: '18446744073709551615',
    itemValues: [{ itemId: 'a', value: { int8: '-9007199254740993' } }],
  };
  const bytes = SubscribeResponse.encode(reply);
  expect(SubscribeResponse.decode(bytes)).toMatchObject(reply);
  expect(SubscribeResponse.read(bytes)).toMatchObject(reply);
  expect(SubscribeResponse.read(bytes).itemValues[0]).toMatchObject({ units: '', rangeLo: 0, quality: null });
  expect(SubscribeResponse.read(new Uint8Array())).toMatchObject({ listId: '0', status: 0, itemValues: [] });
  const midnight = PointRawValue.encode({ timestamp: {} });
  expect(PointRawValue.read(midnight).timestamp).toMatchObject(Timestamp.decode(new Uint8Array()));
});

test('a text in another encoding costs no more than its own letters', () => {
  const bytes = EnumValue.encode({ ordinal: 7, text: '~C' });
  bytes[bytes.indexOf(0x7e)] = 0xb0;
  expect(EnumValue.decode(bytes)).toEqual({ ordinal: 7, text: '\ufffdC' });
});

test.each([
  { name: 'a record in the place of a text', type: PointRawValue, fields: { text: {} } },
  { name: 'a number in the place of a text', type: PointRawValue, fields: { text: 5 } },
  { name: 'a name in the place of a number', type: PointRawValue, fields: { int4: 'AUTO' } },
  { name: 'a record in the place of a long number', type: PointRawValue, fields: { int8: {} } },
  { name: 'a record in the place of bytes', type: RunEsigOperationRequest, fields: { eSig: { user: 'x' } } },
])('refuses $name', ({ type, fields }) => {
  const encode = type.encode as (fields: object) => Uint8Array;
  expect(() => encode(fields)).toThrow("can't hold");
});
