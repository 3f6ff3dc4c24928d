import type { DataSourceDouble } from './DataSourceDouble.ts';

const QUALITY = 1600;
const MOST_IMPORTANT_ALARM = 1634;
const GOOD = 0x2c0;
/** Each alarm group's way through its alarms: a new one, seen, returned to normal. */
const ALARMS: Readonly<Record<string, readonly number[]>> = {
  Plant_almgrp: [0x530],
  Oil_almgrp: [0x530, 0x630],
  Well2_almgrp: [0x530, 0x630],
  Well5_almgrp: [0x620],
  Oven_almgrp: [0x510, 0x110, 0],
  Oven2_almgrp: [0x510, 0x110, 0],
};
const CHANGE_S = 10;

/** Tells a page the present alarms of the groups that it subscribes to. */
export function updateAlarms(dataSource: DataSourceDouble): void {
  const step = Math.floor(Date.now() / 1000 / CHANGE_S);
  for (const [id, group] of dataSource.subscriptions) {
    const alarms = ALARMS[group] ?? [0];
    dataSource.update([
      [id, QUALITY, GOOD],
      [id, MOST_IMPORTANT_ALARM, alarms[step % alarms.length]],
    ]);
  }
}
