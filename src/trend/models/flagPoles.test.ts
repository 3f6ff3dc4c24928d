/*
 * Tests the annotations and event details of a trend model built on doubles. Each test starts with
 * a new model and logger. Signals are collected in arrays, so the assertions cover their order and
 * number as well as the resulting state.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { LoggerDouble } from '#hosts/trend/LoggerDouble.ts';
import { createTrend } from '#hosts/trend/TrendChartDouble.ts';
import type { DataModel } from './DataModel.ts';

let model: DataModel;
let logger: LoggerDouble;

beforeEach(() => {
  ({ model, logger } = createTrend());
});

describe('annotations', () => {
  test('a change is signed by the user, a moved flag is announced', () => {
    const annotation = model.annotations.add(100, 0.5);
    if (!annotation) throw new Error('no annotation');
    // The name is mocked only after the annotation was added, which is why createdBy stays empty
    // to the end.
    vi.spyOn(model.annotations, 'username', 'get').mockReturnValue('mary');
    const moved: unknown[] = [];
    annotation.positionChanged.add((...position) => moved.push(position));
    annotation.date = 200;
    annotation.y = 0.25;
    annotation.y = 0.25;
    // Three assignments give two signals, as the repeated 0.25 changes nothing.
    expect(moved).toEqual([
      [200, 0.5],
      [200, 0.25],
    ]);
    annotation.colorNumber = 7;
    annotation.colorNumber = -1;
    annotation.colorNumber = 0;
    // Two numbers out of range and the unchanged 0 leave the annotation unsigned, and so did the
    // moves above.
    expect(annotation).toMatchObject({ colorNumber: 0, lastModifiedBy: '' });
    expect(logger.lines).toEqual([
      'error Value of 7 passed is not within the acceptable annotation color range of 0-6',
      'error Value of -1 passed is not within the acceptable annotation color range of 0-6',
    ]);
    // 6 is the highest color accepted, and this first real change of color signs the annotation.
    annotation.colorNumber = 6;
    expect(annotation).toMatchObject({ createdBy: '', lastModifiedBy: 'mary' });
  });

  test('a repeated id in a configuration is skipped', () => {
    const added: (string | null)[] = [];
    model.annotations.added.add(({ title }) => added.push(title));
    const entry = {
      ...{ id: 'a', y: 0, date: 1, title: 'first', text: '', expanded: true, showDetails: false },
      ...{ width: 10, height: 10, createdBy: 'ann', lastModifiedBy: 'bob', colorNumber: 3 },
    };
    // The keys a and b differ but both entries carry the id a, so it is the id that decides and
    // the first entry wins.
    model.annotations.loadConfiguration({ annotations: { a: entry, b: { ...entry, title: 'second' } } });
    expect(added).toEqual(['first']);
    expect(logger.lines).toEqual(['error Duplicate id detected.']);
    expect(model.annotations.saveConfiguration().annotations).toEqual({ a: entry });
    expect(model.annotations.remove('a'), 'removed').toBe(true);
    expect(model.annotations.remove('a'), 'removed again').toBe(false);
  });
});

describe('event details', () => {
  let log: string[];

  beforeEach(() => {
    log = [];
    const { eventDetails, events } = model;
    const times = [10, 20, 21];
    // Stands in for the event data with events at 10, 20 and 21; both ends of the range count.
    vi.spyOn(events, 'eventsInRange').mockImplementation(([low, high]) =>
      times
        .filter((time) => low <= time && time <= high)
        .map((timestamp) => ({ id: timestamp, timestamp, description: '', priority: 4 })),
    );
    eventDetails.added.add(() => log.push('added'));
    eventDetails.removed.add(() => log.push('removed'));
    eventDetails.changed.add(() => log.push('changed'));
    eventDetails.selectedEventsChanged.add(() => log.push('selected'));
  });

  // The tap is at 18 each time. A single event in the span is selected and gives the detail its
  // date, 10; with 20 and 21 in the span the date stays 18 and none is selected. An empty span
  // yields no detail, hence undefined.
  test.each([
    { name: 'one event', span: [5, 15], date: 10, selected: 10, log: ['selected', 'added', 'changed'] },
    { name: 'two events', span: [15, 25], date: 18, selected: null, log: ['added', 'changed'] },
    { name: 'no event', span: [30, 40], date: undefined, selected: undefined, log: [] },
  ])('a tap on the lane over $name', ({ span, date, selected, log: expected }) => {
    const detail = model.eventDetails.add(18, span[0] as number, span[1] as number);
    expect({ date: detail?.date, selected: detail?.selectedEventId }).toEqual({ date, selected });
    expect(detail?.isSingleShown ?? false).toBe(typeof selected === 'number');
    expect(log).toEqual(expected);
  });

  test('only pinned ones stay open, are saved, and all close with the lane', () => {
    const { eventDetails } = model;
    const pinned = eventDetails.add(10, 5, 15);
    if (pinned) pinned.isPinned = true;
    const other = eventDetails.add(20, 19, 20);
    // The span 19 to 20 holds only event 20, yet the highlighted 21 is what the next line expects
    // for this detail.
    if (other) other.highlightedEventId = 21;
    expect(eventDetails.getSelectedEventIds()).toEqual([10, 21]);

    // The trip through JSON shows that the state survives as plain text, and only the pinned
    // detail is in it.
    const saved = JSON.parse(JSON.stringify(eventDetails.saveConfiguration()));
    expect(Object.values(saved.eventDetails)).toEqual([
      { date: 10, selectAreaRange: [5, 15], selectedEventId: 10, isSingleShown: true },
    ]);
    const { model: restored } = createTrend();
    restored.eventDetails.loadConfiguration(saved);
    expect(restored.eventDetails.saveConfiguration()).toEqual(saved);

    log.length = 0;
    // Nothing lies between 30 and 40, but the attempt still closes the unpinned detail.
    expect(eventDetails.add(30, 30, 40)).toBeNull();
    expect(log).toEqual(['removed', 'changed']);
    log.length = 0;
    // Showing the lane closes even the pinned detail.
    model.trendLayout.bottomLaneVisible = true;
    expect(eventDetails.count).toBe(0);
    expect(log).toEqual(['removed', 'changed']);
  });

  // The detail covers 5 to 15, so a range that only touches it at 5 updates it, while one ending
  // at 4 or starting at 16 doesn't.
  test.each([
    { range: [0, 4], updated: 0 },
    { range: [0, 5], updated: 1 },
    { range: [16, 20], updated: 0 },
  ])('new events in $range update $updated', ({ range, updated }) => {
    const listener = vi.fn();
    model.eventDetails.add(10, 5, 15)?.updated.add(listener);
    // Clears the signals of the add, so that only those of the new data are counted.
    log.length = 0;
    model.events.fireEventDataReplaced(range as [number, number]);
    expect(listener).toHaveBeenCalledTimes(updated);
    expect(log).toHaveLength(updated);
  });
});
