import { expect, test } from 'vitest';
import { AlarmUtils } from './AlarmUtils.ts';

test.each([
  { word: null, alarm: null },
  { word: 0, alarm: null },
  { word: 0x0020, alarm: [2, 0, false, false] },
  { word: 0x0420, alarm: [2, 0, true, false] },
  { word: 0x0620, alarm: [2, 0, true, true] },
  { word: 0x20420, alarm: [2, 0, true, false] },
  { word: 0x0c31, alarm: [3, 1, true, false] },
])('reads alarm word $word', ({ word, alarm }) => {
  const decoded = AlarmUtils.decodeMostImportantAlarm(word);
  expect(
    decoded && [decoded.priority, decoded.subPriority, decoded.isInAlarm, decoded.isAcknowledged],
  ).toEqual(alarm);
});
