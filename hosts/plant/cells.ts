import type { Point } from '#services/wendrel/Points.ts';
import type { Column } from '#services/wendrel/Table.ts';
import { PointValueType } from '#services/wire/generated/PointData.js';
import type { Parameter } from './Parameter.ts';
import type { Plant } from './Plant.ts';

export interface Cell {
  source?: Record<string, unknown>;
  format?: object;
  command?: object;
  behavior?: object;
}

/** What the operator station opens for a value. */
const TREND_POPUP = {
  enablePopup: true,
  popupDisplayFile: 'sysEquipment?kyvequippoint={%point%}&view=trend',
};
const FACEPLATE = { enableFaceplate: true };

/** The cell that the simulated plant makes, with the value and the alarm that the point has now. */
export function liveCell(plant: Plant, column: Column, point: Point): Cell {
  const cell: Cell = column.dataProvider.data(point, 0);
  const parameter = plant.shownBy(point.name, column);
  if (parameter) {
    const behavior = parameter.name === 'PV' ? TREND_POPUP : FACEPLATE;
    return { ...cell, behavior, source: { ...cell.source, ...sourceOf(parameter, plant.now()) } };
  }
  if (column.parameters.elementType !== 'alarmicon') return cell;
  return { ...cell, source: { ...cell.source, mostImportantAlarm: plant.notifications.alarmOf(point.name) } };
}

function sourceOf(parameter: Parameter, seconds: number): Record<string, unknown> {
  const { low, high } = parameter.content;
  const value = parameter.valueAt(seconds);
  const type = parameter.typeName;
  return {
    point: parameter.point,
    param: parameter.name,
    quality: parameter.quality,
    value: Number.isNaN(value)
      ? { isNan: true, type }
      : { data: value, type, ...(parameter.texts.length && { text: parameter.texts[Number(value)] }) },
    ...(parameter.type !== PointValueType.DT_CHAR && {
      rangeLow: { data: low, type },
      rangeHigh: { data: high, type },
    }),
  };
}

/** Only what differs from the cell that was sent before. */
export function changedCell(sent: Cell | undefined, now: Cell): Cell {
  const changes = Object.entries(now.source ?? {}).filter(
    ([member, value]) => JSON.stringify(sent?.source?.[member]) !== JSON.stringify(value),
  );
  return changes.length ? { source: Object.fromEntries(changes) } : {};
}

/** What a column is sorted by: its value, or its alarm. */
export function sortKey({ source }: Cell): number | string {
  const value = source?.value as { data?: number | string; isNan?: boolean } | undefined;
  const data = value ? (value.isNan ? Number.NaN : value.data) : source?.mostImportantAlarm;
  return typeof data === 'number' ? data : String(data ?? '');
}

const collator = new Intl.Collator('en', { numeric: true });

/** Texts like "Well 9" come before "Well 10", and what isn't a number comes last. */
export function compareKeys(one: number | string, other: number | string): number {
  if (typeof one === 'string' || typeof other === 'string')
    return collator.compare(String(one), String(other));
  return Number(Number.isNaN(one)) - Number(Number.isNaN(other)) || one - other || 0;
}
