/*
 * Turns a filter text into a test for notification records, and supplies the order by which two
 * fields are compared. The text is split at each "and", every condition becomes a closure, and a
 * record passes when all closures agree. A malformed condition throws while the text is read,
 * before a record is tested.
 */
import { AlarmUtils } from '#core/utils/AlarmUtils.ts';
import type { FieldValue, NotificationRecord } from './Notifications.ts';

const CONDITION = /^(\w+)\s*(=|<>|<=|>=|<|>)\s*(?:'([^']*)'|(-?\d+(?:\.\d+)?))$/;

const COMPARISONS: Readonly<Record<string, (order: number) => boolean>> = {
  '=': (order) => order === 0,
  '<>': (order) => order !== 0,
  '<': (order) => order < 0,
  '<=': (order) => order <= 0,
  '>': (order) => order > 0,
  '>=': (order) => order >= 0,
};

/**
 * One string is enough to compare both as text, with digits taken by value, so 'PV2' comes before
 * 'PV10'. A missing field counts as 0 among numbers.
 */
export function compareFields(one: FieldValue | undefined, other: FieldValue | undefined): number {
  if (typeof one === 'string' || typeof other === 'string') {
    return String(one ?? '').localeCompare(String(other ?? ''), 'en', { numeric: true });
  }
  return Number(one ?? 0) - Number(other ?? 0);
}

/**
 * Shelving outranks acknowledgement: an alarm that is both is 'shelved'.
 */
function statusOf(state: number): string {
  const { shelved, acknowledged } = AlarmUtils.createAlarm(state);
  if (shelved) return 'shelved';
  return acknowledged ? 'known' : 'new';
}

/** Reads conditions such as `priority >= 32 and conditionname = 'PVHIGH'`; a text that isn't one is an error. */
export function parseFilter(text: string): (record: NotificationRecord) => boolean {
  const conditions = text.trim() ? text.trim().split(/\s+and\s+/i) : [];
  const tests = conditions.map((condition) => {
    const [, field = '', operator = '', quoted, number] = CONDITION.exec(condition) ?? [];
    // A text that CONDITION rejects leaves the operator empty, and that has no entry here.
    const compare = COMPARISONS[operator];
    if (!compare) throw new Error(`"${condition}" is no condition`);
    const wanted = quoted ?? Number(number);
    return ({ fields, state }: NotificationRecord) => {
      const name = field.toLowerCase();
      return compare(compareFields(name === 'status' ? statusOf(state) : fields[name], wanted));
    };
  });
  return (record) => tests.every((test) => test(record));
}
