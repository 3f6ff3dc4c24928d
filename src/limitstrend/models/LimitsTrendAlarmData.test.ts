import { afterEach, expect, test } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { LimitsTrendLoggerDouble } from '#hosts/trend/limitsTrendFixture.ts';
import { LimitsTrendAlarmData } from './LimitsTrendAlarmData.ts';
import { PriorityEnum } from './LimitsTrendConstants.ts';

const station = new StationDouble();
afterEach(() => station.remove());

test("takes the station's colours, and its own for those that are not set", () => {
  Object.assign(station.settings, {
    'AlarmColour\\Low': 255,
    'AlarmColour\\High': 0,
    LimitExceedanceColour: 0x1ff0000,
  });
  station.install();
  const logger = new LimitsTrendLoggerDouble();
  const alarms = new LimitsTrendAlarmData(logger);
  const colors = Object.entries(PriorityEnum).map(([name, priority]) => [
    name,
    alarms.getAlarmColor(priority),
  ]);
  expect(Object.fromEntries(colors)).toEqual({
    Journal: null,
    Low: 'rgb(255, 0, 0)',
    High: '#F39C12',
    Urgent: '#EB252A',
    Critical: '#ee00ee',
  });
  expect(alarms.getAlarmColor(5), 'an unknown priority').toBeNull();
  expect(alarms.getAlarmColor(null)).toBeNull();
  expect(alarms.getExceedanceColor()).toBe('rgb(0, 0, 255)');
  expect(logger.takeProblems()).toEqual([]);
});

test('works with its own colours where the host fails', () => {
  const logger = new LimitsTrendLoggerDouble();
  expect(new LimitsTrendAlarmData(logger).getExceedanceColor()).toBe('#90E0E0');
  expect(logger.takeProblems()).toHaveLength(5);
});
