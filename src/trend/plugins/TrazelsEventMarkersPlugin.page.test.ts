/*
 * Checks the event lane by reading pixels from a real canvas and by asking the view models what is
 * selected. The chart is 400 pixels wide for 400 seconds, so an event at 100 s stands at x 100.
 * Its lane takes the lowest 40 of 200 pixels, with the icons centred on y 180. Setup waits for the
 * events and then for a painted icon, because the tests read pixels without waiting.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createTrend, type TrendProbe } from '#hosts/trend/pluginFixture.ts';
import type { TrendEvent } from '#trend/models/TrendEventSource.ts';
import { PlotInteractionRegion } from '#trend/viewmodels/PlotInteractionRegion.ts';

let trend: TrendProbe;
let events: TrendEvent[];

const event = (id: number, seconds: number, priority: number): TrendEvent => ({
  id,
  timestamp: seconds * 1000,
  priority,
  description: `event ${id}`,
});

beforeEach(async () => {
  events = [event(1, 50, 1), event(2, 100, 2), event(3, 200, 3), event(4, 210, 4)];
  const source = {
    hasEventSources: Promise.resolve(true),
    getEventList: (start: number, end: number) =>
      Promise.resolve(events.filter(({ timestamp }) => timestamp >= start && timestamp <= end)),
  };
  trend = createTrend(
    [0, 400_000].map((time) => [time, 50]),
    Promise.resolve(source),
  );
  trend.model.trendLayout.loadConfiguration({ bottomLaneVisible: true });
  await vi.waitFor(() => expect(trend.model.events.eventsInRange([0, 400_000])).toHaveLength(4), 10_000);
  // Event 1 stands at x 50, so x 55 lies within its icon; having the data alone does not mean that
  // the image is drawn.
  await vi.waitFor(() => expect(colorAt(55, 180)).toEqual([155, 89, 182]), 10_000);
});

afterEach(() => {
  trend.dispose();
  trend.parentElement?.remove();
});

function colorAt(x: number, y: number): number[] {
  const { drawingContext, pixelRatio } = trend.chart;
  // Image data is addressed in device pixels, whatever the context's transform, hence the ratio.
  // The slice drops alpha, so an untouched transparent pixel reads as 0, 0, 0.
  return [...drawingContext.getImageData(x * pixelRatio, y * pixelRatio, 1, 1).data.slice(0, 3)];
}

const clickLane = (xPx: number) =>
  trend.views.plotInteraction.signalChanged('leftClickOrTap', PlotInteractionRegion.Event, { xPx, yPx: 180 });

test('the lane lies below the plot and shows the events as soon as their icons are there', () => {
  expect(trend.chart.plotArea).toEqual({ x: 0, y: 0, w: 400, h: 160 });
  expect(colorAt(300, 180)).toEqual([247, 247, 247]);
  expect(colorAt(105, 180)).toEqual([238, 49, 36]);

  trend.model.trendLayout.bottomLaneVisible = false;
  expect(trend.chart.plotArea.h).toBe(200);
  expect(colorAt(55, 180)).toEqual([0, 0, 0]);
});

test('a click opens the events around it and marks them', () => {
  const { eventDetails } = trend.model;
  clickLane(110);
  expect(eventDetails.getSelectedEventIds()).toEqual([2]);
  // A circle around the event, no area.
  expect(colorAt(113, 180)).not.toEqual([247, 247, 247]);
  expect(colorAt(125, 165)).toEqual([247, 247, 247]);

  clickLane(205);
  // Events 3 and 4, at 200 s and 210 s, are both caught; the range reaches 11 s beyond each: 189
  // to 221.
  expect(eventDetails.getEventDetailRanges()).toEqual([[189_000, 221_000]]);
  expect(eventDetails.getSelectedEventIds()).toEqual([]);
  expect(colorAt(193, 165)).not.toEqual([247, 247, 247]);
  // The circle of the earlier click is gone, as a new click replaces the selection.
  expect(colorAt(113, 180)).toEqual([247, 247, 247]);

  clickLane(300);
  expect(eventDetails.count).toBe(0);
});

test('a selection draws the lane again and leaves the plot alone', () => {
  const draw = vi.spyOn(trend.chart, 'draw');
  // Stops one row above the lane, which begins at y 160.
  const plot = () => trend.chart.drawingContext.getImageData(0, 0, 400, 159).data.join();
  const before = plot();
  clickLane(110);
  expect(plot() === before).toBe(true);
  expect(draw).not.toHaveBeenCalled();
});

describe('markers', () => {
  const lane = { x: 0, y: 160, w: 400, h: 40 };
  const layOut = (given: TrendEvent[], selected: number[] = []) =>
    trend.views.events.generateCanvasEventData([0, 400_000], lane, given, selected);

  test('of one priority on one pixel are drawn once, a selected one apart', () => {
    const { nonSelected, selected } = layOut(
      [event(1, 100, 1), event(2, 100.2, 1), event(3, 100.2, 3), event(4, 100.3, 1)],
      [4],
    );
    // Event 2 shares pixel and priority with event 1 and is dropped; event 3 differs in priority
    // and stays. Positions keep their fraction here.
    expect(nonSelected.map(({ x, y, priority }) => [x, y, priority])).toEqual([
      [100, 180, 1],
      [100.2, 180, 3],
    ]);
    expect(selected.map(({ x }) => x)).toEqual([100.3]);
  });

  test.each([
    { count: 100, width: 18 },
    { count: 101, width: 26 },
  ])('$count events of low priority are $width pixels wide', ({ count, width }) => {
    // One event per second puts each on its own pixel, so none are merged and only the count
    // decides the width.
    const low = Array.from({ length: count }, (_, index) => event(index, index, 4));
    const { nonSelected, selected } = layOut(low, [5]);
    expect(new Set(nonSelected.map((marker) => marker.width))).toEqual(new Set([width]));
    // The selected marker keeps its 18 pixels even when the others widen to 26.
    expect(selected.map((marker) => marker.width)).toEqual([18]);
  });

  test('an unknown priority counts as low', () => {
    expect(layOut([event(1, 100, 9)]).nonSelected.map(({ priority }) => priority)).toEqual([4]);
  });
});
