import { expect, test } from 'vitest';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { Alert, Capsule, Entity, EntityId, Registration, UserStatus } from './generated/Lumeo.js';

const payload = AnyUtils.packAny('x', new Uint8Array());
const packed = [0x32, 24, 0x0a, 22, ...new TextEncoder().encode('type.googleapis.com/x')];
packed[1] = packed.length - 2;
packed[3] = packed.length - 4;

test.each([
  { name: 'a relayed capsule holds topic and payload alone', bytes: [0x2a, 1, 0x54, ...packed], fields: {} },
  {
    name: 'a complete capsule has its fields in order',
    bytes: [0x08, 1, 0x10, 1, 0x1a, 3, 0x0a, 1, 7, 0x20, 1, 0x2a, 1, 0x54, ...packed],
    fields: { reqno: '1', id: { uuid: [7] }, target: 1, operation: 1 },
  },
  {
    name: 'a default that was set stays off the wire',
    bytes: [0x2a, 1, 0x54, ...packed],
    fields: { reqno: '0', target: 0, operation: 0, id: null },
  },
])('$name', ({ fields, bytes }) => {
  expect([...Capsule.encode({ ...fields, topic: 'T', payload })]).toEqual(bytes);
});

test('request numbers keep all 64 bits, and unknown fields are skipped', () => {
  const bytes = Capsule.encode({ reqno: '18446744073709551615' });
  expect(Capsule.decode(new Uint8Array([...bytes, 0x78, 1])).reqno).toBe('18446744073709551615');
});

test('an empty message takes no bytes, one that is set but empty is there', () => {
  expect(Entity.encode({})).toHaveLength(0);
  expect(EntityId.encode({ uuid: [] })).toHaveLength(0);
  expect(UserStatus.decode(UserStatus.encode({ session: {} })).session?.status).toBe(0);
  expect(UserStatus.decode(new Uint8Array()).session).toBeNull();
  expect(Alert.decode(new Uint8Array())).toEqual({ severity: 0, code: 0, location: '', message: '' });
});

test('named endpoints survive', () => {
  const endpoints = { a: 'first', '': 'second' };
  expect(Registration.decode(Registration.encode({ endpoints })).endpoints).toEqual(endpoints);
});
