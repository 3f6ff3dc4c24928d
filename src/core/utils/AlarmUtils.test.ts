/*
 * Decodes sample alarm words and compares the priority, the flags that are set and the two derived
 * answers.
 */
import { expect, test } from 'vitest';
import { Alarm, AlarmUtils } from './AlarmUtils.ts';

const flags = [
  'isRtn',
  'requiredAck',
  'acknowledged',
  'questionable',
  'shelved',
  'suppressed',
  'disabled',
] as const;

// 0x0750 holds the priority bits 0x40 and 0x10, and the higher one wins. 0x0100 counts as disabled
// without the flag, because it still waits for an acknowledgement and has neither a priority nor
// an active condition; 0x0300 is acknowledged and doesn't. 0x008f sets only bits that are not
// read.
test.each([
  { word: 0, priority: Alarm.none, set: ['isRtn'], disabled: false, nothing: true },
  { word: 0x0130, priority: Alarm.urgent, set: ['isRtn', 'requiredAck'], disabled: false, nothing: false },
  { word: 0x0100, priority: Alarm.none, set: ['isRtn', 'requiredAck'], disabled: true, nothing: false },
  {
    word: 0x0300,
    priority: Alarm.none,
    set: ['isRtn', 'requiredAck', 'acknowledged'],
    disabled: false,
    nothing: true,
  },
  {
    word: 0x4120,
    priority: Alarm.high,
    set: ['isRtn', 'requiredAck', 'disabled'],
    disabled: true,
    nothing: false,
  },
  {
    word: 0x0750,
    priority: Alarm.critical,
    set: ['requiredAck', 'acknowledged'],
    disabled: false,
    nothing: false,
  },
  {
    word: 0x3c1f,
    priority: Alarm.low,
    set: ['questionable', 'shelved', 'suppressed'],
    disabled: false,
    nothing: false,
  },
  { word: 0x008f, priority: Alarm.none, set: ['isRtn'], disabled: false, nothing: true },
  { word: 0x200000, priority: Alarm.none, set: ['isRtn'], disabled: false, nothing: true },
])('alarm word $word', ({ word, ...expected }) => {
  const alarm = AlarmUtils.createAlarm(word);
  expect({
    priority: alarm.priority,
    set: flags.filter((flag) => alarm[flag]),
    disabled: alarm.isDisabled(),
    nothing: alarm.inAlarm(),
  }).toEqual(expected);
});

test('a disabled point shows although it has no alarm', () => {
  // 0x80000 shifted right by 8 is 2048, the flag of a disabled point.
  const alarm = AlarmUtils.createAlarm(0x80000);
  expect({ pointDisabled: alarm.pointDisabled, nothing: alarm.inAlarm() }).toEqual({
    pointDisabled: true,
    nothing: false,
  });
});
