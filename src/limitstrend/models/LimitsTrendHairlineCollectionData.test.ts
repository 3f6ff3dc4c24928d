/*
 * Checks which values the reference line gives for a date, that a new line displaces the old one,
 * and how a touch panel changes dragging and the crosshair. Each test gets a fresh model whose
 * first second has run on fake timers.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { createConnectedTrend } from '#hosts/trend/createConnectedTrend.ts';
import { recordSignals } from '#hosts/trend/TrendChartDouble.ts';
import { TrendDataObjectDouble } from '#hosts/trend/TrendDataObjectDouble.ts';
import type { LimitsTrendDataModel } from './LimitsTrendDataModel.ts';

const NOON = Date.UTC(2024, 0, 15, 12);

let model: LimitsTrendDataModel;

beforeEach(() => {
  vi.useFakeTimers();
  ({ model } = createConnectedTrend(new TrendDataObjectDouble()));
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
});

function valuesAt(date: number, traceId?: number) {
  return model.hairlines
    .getValues(date, traceId)
    .map(({ traceId: id, value }) => [id, value && Math.round(value * 10) / 10]);
}

test('a line shows all value plots with the target ranges of the visible ones', () => {
  // Plot 2 has no value then, and no limits.
  expect(valuesAt(NOON)).toEqual([
    [0, 53.1],
    [33, 54],
    [34, 68],
    [1, 1.8],
    [40, 1.6],
    [41, 2.1],
    [2, null],
  ]);
  (model.traces.trace(0) as { visible: boolean }).visible = false;
  // Hiding plot 0 drops its limits 33 and 34 but keeps its own entry.
  expect(valuesAt(NOON).map(([id]) => id)).toEqual([0, 1, 40, 41, 2]);
  expect(valuesAt(NOON, 1)).toEqual([[1, 1.8]]);
  // 40 is a limit of plot 1, and a single id is looked up among value plots only.
  expect(valuesAt(NOON, 40)).toEqual([]);
});

test('with a plot selected it shows all limits of that one', () => {
  model.hairlines.add(NOON);
  model.traces.select(1);
  // The selection refreshes the line added before it, which brings in 39, 42 and 43 beside the
  // target range.
  const ids = model.hairlines.hairline(NOON)?.values?.map(({ traceId }) => traceId);
  expect(ids).toEqual([0, 1, 2, 39, 40, 41, 42, 43]);
});

test('a new line replaces the old one', () => {
  const signals = recordSignals(model.hairlines, 'added', 'removing', 'removed');
  // The repeated 2000 is accepted because `add` empties the collection first.
  for (const date of [1000, 2000, 2000]) expect(model.hairlines.add(date)).toBe(true);
  expect([...model.hairlines.hairlines.keys()]).toEqual([2000]);
  expect(signals.slice(0, 4)).toEqual([
    ['added', 1000],
    ['removing', 1000],
    ['removed', 1000],
    ['added', 2000],
  ]);
});

test('on a touch panel a drag pans, and no crosshair follows', () => {
  const behaviour = ({ traceCanvas, hairlines }: LimitsTrendDataModel) => ({
    pans: traceCanvas.panMode,
    hasCrosshair: hairlines.crosshairVisible,
  });
  expect(behaviour(model)).toEqual({ pans: false, hasCrosshair: true });
  // Must be forced before the trend is created, as the constructor sets `crosshairVisible` from
  // it.
  SorvikUtils['_onOTPCached'] = true;
  const panel = createConnectedTrend(null).model;
  SorvikUtils['_onOTPCached'] = null;
  expect(behaviour(panel)).toEqual({ pans: true, hasCrosshair: false });
});
