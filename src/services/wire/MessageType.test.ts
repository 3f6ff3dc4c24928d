import { expect, test } from 'vitest';
import { PointRawValue, SubscribeResponse, Timestamp } from './generated/PointData.js';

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
