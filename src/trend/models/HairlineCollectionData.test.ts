/*
 * Checks hairlines and crosshair through a whole model on a chart double, so that data, panning
 * and trace changes reach them by the model's own signals. Each test starts from three rows at 10,
 * 20 and 30 with two traces, the second of which has state texts. The signals raised are recorded
 * in order as name and arguments; tests empty the record after their own preparation to look at
 * one step alone.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { createTrend, recordSignals, type TrendChartDouble } from '#hosts/trend/TrendChartDouble.ts';
import type { DataModel } from './DataModel.ts';
import type { HairlineCollectionData } from './HairlineCollectionData.ts';

const SIGNALS = [
  ...['added', 'removing', 'removed', 'changed', 'oneOrMoreChanged', 'selected', 'pinned'],
  ...['crosshairChanged', 'crosshairVisibilityChanged'],
];

let model: DataModel;
let chart: TrendChartDouble;
let hairlines: HairlineCollectionData;
let raised: unknown[][];

beforeEach(() => {
  ({ model, chart } = createTrend());
  ({ hairlines } = model);
  model.traces.add(0);
  model.traces.add(1);
  model.traces.trace(1)?.setEnumStrings({ 0: 'Off', 1: 'On' });
  model.start();
  model.updateData([
    [10, 1.5, 0],
    [20, 2.5, 1],
    [30, 3.5, 0],
  ]);
  // Recording starts last, so the signals of the setup do not count.
  raised = recordSignals(hairlines, ...SIGNALS);
});

const valuesAt = (date: number) => hairlines.hairline(date)?.values?.map(({ value }) => value);

describe('hairlines', () => {
  test('a hairline shows every trace at its time', () => {
    hairlines.add(20);
    expect(hairlines.hairline(20)?.values).toEqual([
      { traceId: 0, value: 2.5, enumString: null },
      { traceId: 1, value: 1, enumString: 'On' },
    ]);
    expect(hairlines.hairline(20)?.getValue(7)).toBeNull();
  });

  test('a trace that takes the id of another has no value before its first data', () => {
    hairlines.add(20);
    hairlines.updateCrosshair(20);
    model.traces.remove(0);
    model.traces.add(0);
    // The removal made both read their values again without trace 0, and its successor gets an
    // entry only with the next data.
    expect([hairlines.hairline(20)?.getValue(0), hairlines.crosshair.getValue(0)]).toEqual([null, null]);
    expect(valuesAt(20)).toEqual([1]);
  });

  test('four stand at four times, and none takes the place of another', () => {
    const added = [10, 10, 20, 30, 40, 50].map((date) => hairlines.add(date));
    // The second 10 is refused as a duplicate and 50 because four already stand; 40 is accepted
    // although no row lies there.
    expect(added).toEqual([true, false, true, true, true, false]);
    raised.length = 0;
    expect(hairlines.update(10, 10), 'to its own time').toBe(false);
    expect(hairlines.update(10, 20), 'to the time of another').toBe(false);
    expect(hairlines.update(9, 15), 'one that is not there').toBe(false);
    expect(hairlines.update(10, 15)).toBe(true);
    // A move deletes the old key and sets the new one, so the moved hairline goes to the end of
    // the order.
    expect([...hairlines.hairlines.keys()]).toEqual([20, 30, 40, 15]);
    expect(raised).toEqual([['changed', 10, 15], ['oneOrMoreChanged']]);
  });

  // Rows lie at 10, 20 and 30. From 22 the nearest row is 20, so one step left leads to 10.
  test.each([
    { name: 'to the right', at: 10, inc: 5, to: 20 },
    { name: 'to the left, from between rows', at: 22, inc: -1, to: 10 },
    { name: 'past the last row', at: 30, inc: 1, to: 30 },
    { name: 'past the first row', at: 10, inc: -1, to: 10 },
    { name: 'onto another one', at: 20, inc: 1, to: 20, other: 30 },
    { name: 'not at all', at: 20, inc: 0, to: 20 },
  ])('moves by one row: $name', ({ at, inc, to, other }) => {
    hairlines.add(at);
    if (other) hairlines.add(other);
    hairlines.move(at, inc);
    expect(hairlines.hairline(to)).not.toBeNull();
    // A move onto an occupied time must lose neither of the two.
    expect(hairlines.count).toBe(other ? 2 : 1);
  });

  test('values follow the data and the window, each change announced once', () => {
    hairlines.add(10);
    hairlines.add(20);
    raised.length = 0;
    model.traceCanvas.pan([15, 30], []);
    model.traceCanvas.pan([15, 30], []);
    // A window without ends is ignored; taken as a real one, it would blank the hairline at 20 as
    // well.
    model.traceCanvas.pan([null, null], []);
    expect(valuesAt(10), 'outside the window').toEqual([null, null]);
    expect(valuesAt(20)).toEqual([2.5, 1]);
    // Only the first pan changes anything: 10 falls outside and loses its values, while those at
    // 20 stay equal and raise nothing.
    expect(raised).toEqual([['changed', 10, 10], ['oneOrMoreChanged']]);

    model.updateData([
      [10, 7, 0],
      [30, 8, 0],
    ]);
    // No row lies at 20 any more, and the value comes from the row at 10, neither 8 nor a mean of
    // 7.5.
    expect(valuesAt(20)).toEqual([7, 0]);
    model.updateData([]);
    expect(valuesAt(10)).toEqual([null, null]);
    expect(valuesAt(20)).toEqual([null, null]);
  });

  test('one at most is selected', () => {
    hairlines.add(10);
    hairlines.add(20);
    hairlines.select(20, true);
    raised.length = 0;
    hairlines.select(10, true);
    hairlines.select(20, false);
    hairlines.select(99, true);
    // Selecting 10 also deselects 20, so the second call finds nothing to do. Selecting 99, where
    // no hairline stands, still clears the selection of 10.
    expect(raised).toEqual([
      ['selected', 10, true],
      ['selected', 20, false],
      ['selected', 10, false],
    ]);
    raised.length = 0;
    expect(hairlines.pin(10, true)).toBe(true);
    // The result tells whether the hairline exists, not whether its state changed, hence true
    // without a second signal.
    expect(hairlines.pin(10, true), 'pinned already').toBe(true);
    expect(hairlines.pin(99, true), 'one that is not there').toBe(false);
    expect(raised).toEqual([['pinned', 10, true]]);
  });

  test('a hairline can be read until it is removed', () => {
    const present: boolean[] = [];
    hairlines.addSignalListener(['removing', 'removed'], (_name, date: number) => {
      present.push(hairlines.hairline(date) != null);
    });
    hairlines.add(10);
    hairlines.add(20);
    hairlines.removeAll();
    // Each hairline gives a pair: still there at `removing`, gone at `removed`.
    expect(present).toEqual([true, false, true, false]);
    expect(hairlines.count).toBe(0);
    expect(hairlines.remove(10), 'removed again').toBe(false);
  });
});

describe('crosshair', () => {
  test('shows all traces or one, and changes once for each place', () => {
    hairlines.updateCrosshair(null);
    hairlines.updateCrosshair(20);
    hairlines.updateCrosshair(20);
    expect(hairlines.crosshair.values).toHaveLength(2);
    hairlines.updateCrosshair(20, 1);
    expect(hairlines.crosshair.isTooltip()).toBe(true);
    expect(hairlines.crosshair.values).toEqual([{ traceId: 1, value: 1, enumString: 'On' }]);
    // Four calls make three changes, since repeating 20 adds none; narrowing to trace 1 at the
    // same time does count.
    expect(raised).toHaveLength(3);
  });

  test('new data under a resting pointer show at once', () => {
    hairlines.updateCrosshair(20);
    raised.length = 0;
    // The same rows again give equal values, so no signal may follow.
    model.updateData(chart.rows);
    expect(raised).toEqual([]);
    // The pointer has not moved, so this change can only come from the crosshair reading its
    // values again.
    model.updateData([[20, 9, 0]]);
    expect(hairlines.crosshair.getValue(0)).toBe(9);
    expect(raised).toEqual([['crosshairChanged']]);
  });

  test('new state texts reach hairlines and crosshair', () => {
    hairlines.add(20);
    hairlines.updateCrosshair(20);
    raised.length = 0;
    model.traces.trace(1)?.setEnumStrings({ 1: 'Running' });
    expect(hairlines.crosshair.values?.[1]?.enumString).toBe('Running');
    // Hairlines come first, with their batch signal, and the crosshair follows; the numeric value
    // stays the same, so the text alone must count as a change.
    expect(raised).toEqual([['changed', 20, 20], ['oneOrMoreChanged'], ['crosshairChanged']]);
    model.traces.trace(1)?.setEnumStrings(null);
    expect(hairlines.hairline(20)?.values?.[1]?.enumString).toBeNull();
  });
});
