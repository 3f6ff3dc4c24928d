/*
 * Builds the values that are sent for point parameters, with the bits that tell which members each
 * of them carries. readItem looks an item up and takes a full snapshot; changedMembers compares
 * two snapshots and keeps the difference. Both finish in marked, which derives the bits from the
 * members that are there, so the two can't disagree.
 */
import {
  ErrorState,
  ItemsFlags,
  type PointParameters,
  type PointRawValue,
  type PointValue,
  PointValueFields,
  PointValueType,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { Parameter } from './Parameter.ts';
import type { Plant } from './Plant.ts';

/** OPC quality bad, configuration error, read-only. */
const NOT_CONFIGURED = 0x204;

/** The bits that announce a member of a value. */
const MEMBERS = {
  value: PointValueFields.FIELD_VALUE | PointValueFields.FIELD_TYPE,
  status: PointValueFields.FIELD_STATUS,
  quality: PointValueFields.FIELD_QUALITY,
  units: PointValueFields.FIELD_UNITS,
  rangeLo: PointValueFields.FIELD_RANGE_LO,
  rangeHi: PointValueFields.FIELD_RANGE_HI,
  alarmState: PointValueFields.FIELD_ALARM_STATE,
};

export function rawValue(parameter: Parameter, seconds: number): Fields<PointRawValue> {
  const value = parameter.valueAt(seconds);
  switch (parameter.type) {
    case PointValueType.DT_CHAR:
      return { text: String(value) };
    case PointValueType.DT_ENUM:
      // An enumeration's value is the index of its text: with Manual, Automatic and Cascade, 1
      // gives 'Automatic'.
      return { enumeration: { ordinal: Number(value), text: parameter.texts[Number(value)] } };
    case PointValueType.DT_INT2:
      return { int2: Number(value) };
    case PointValueType.DT_INT4:
      return { int4: Number(value) };
    case PointValueType.DT_REAL:
      return { real: Number(value) };
    default:
      return { dble: Number(value) };
  }
}

/** What a request asks about an item, as it stands now. */
export function readItem(plant: Plant, item: PointParameters): Fields<PointValue> {
  const itemId = item.itemId || `${item.pointName}.${item.parameterName}`;
  const found = plant.find(item.pointName, item.parameterName);
  // The item still gets an answer: the number from find as its status, without a value or a type.
  if (typeof found === 'number')
    return marked({ itemId, status: found, quality: { rawData: NOT_CONFIGURED } });
  const { low, high, units } = found.content;
  // A member that wasn't asked for must be absent, not undefined, since marked tests for the key.
  const wants = (flag: number): boolean => (item.itemFlags & flag) !== 0;
  return marked({
    itemId,
    value: rawValue(found, plant.now()),
    type: found.type,
    status: ErrorState.VALID_STATE,
    quality: { rawData: found.quality },
    ...(wants(ItemsFlags.ITEMFLAG_INC_UNITS) && { units }),
    ...(wants(ItemsFlags.ITEMFLAG_INC_RANGE) && { rangeLo: low, rangeHi: high }),
    ...(wants(ItemsFlags.ITEMFLAG_INC_ALARMSTATE) && {
      alarmState: plant.notifications.alarmOf(item.pointName, item.parameterName),
    }),
  });
}

/** What differs from the value that was sent before; nothing when it is still the same. */
export function changedMembers(sent: Fields<PointValue>, now: Fields<PointValue>): Fields<PointValue> | null {
  const { itemId, type } = now;
  const changes: Fields<PointValue> = {};
  for (const member of Object.keys(MEMBERS) as (keyof typeof MEMBERS)[]) {
    // Compared as JSON because value and quality are objects made anew for each reading. A member
    // that has become undefined counts as a change and still gets its bit.
    if (JSON.stringify(sent[member]) !== JSON.stringify(now[member]))
      Object.assign(changes, { [member]: now[member] });
  }
  // Item and type are added only after the check, or the result would never be empty.
  return Object.keys(changes).length ? marked({ ...changes, itemId, type }) : null;
}

function marked(value: Fields<PointValue>): Fields<PointValue> {
  let fields: number = PointValueFields.FIELD_ITEM_ID;
  // A change of quality alone yields FIELD_ITEM_ID | FIELD_QUALITY; the type's bit comes only with
  // a value.
  for (const [member, bits] of Object.entries(MEMBERS)) if (member in value) fields |= bits;
  return { ...value, fields };
}
