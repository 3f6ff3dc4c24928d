/*
 * Checks where poles and flags land on a chart, and what dragging, clicking and deleting do to
 * them, with real elements and pointer input. A replaced view model factory supplies flags of a
 * fixed 50 by 20 pixels. The plot is 400 by 200 pixels for 400 seconds, so a second is a pixel and
 * expected places can be worked out by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '#core/styles/theme.css';
import { click, createTrend, drag, logger, type TrendProbe } from '#hosts/trend/pluginFixture.ts';
import type { AnnotationData } from '#trend/models/AnnotationData.ts';
import type { FlagPole } from '#trend/models/FlagPole.ts';
import type { TrendEvent } from '#trend/models/TrendEventSource.ts';
import type { FlagPolesViewModel } from '#trend/viewmodels/FlagPolesViewModel.ts';
import { ViewModelFactory } from '#trend/viewmodels/ViewModelFactory.ts';

const cleanFlagDiv = vi.fn();
const size = { width: '50px', height: '20px' };
let trend: TrendProbe;

beforeEach(() => {
  // The mock is shared by all tests, so calls from an earlier one would otherwise count in the
  // removal test.
  cleanFlagDiv.mockClear();
  // A flag of 50 by 20 pixels that can be dragged.
  vi.spyOn(ViewModelFactory.prototype, 'createFlagViewModel').mockImplementation(
    (parent: FlagPolesViewModel, { id }: FlagPole) => ({
      // Reporting the content is what makes the plugin attach its drag handling; the class name
      // marks the part that can be grabbed.
      flagDivReady(div) {
        const flag = document.createElement('div');
        flag.className = 'dragHandle';
        Object.assign(flag.style, size);
        div.append(flag);
        parent.contentChanged(id);
      },
      onPositionChanged() {},
      cleanFlagDiv,
    }),
  );
  trend = createTrend([0, 400_000].map((time) => [time, 50]));
});

afterEach(() => {
  trend.dispose();
  trend.parentElement?.remove();
  vi.restoreAllMocks();
});

const annotate = (time: number, y: number) => trend.model.annotations.add(time, y) as AnnotationData;
const flagOf = ({ id }: FlagPole) => trend.views.flagPoles.plugin?.getDivForFlagPole(id) as HTMLElement;
const lines = () => [...trend.querySelectorAll<HTMLElement>('.trazel-flagpole')];
/**
 * The plugin hides elements through their visibility style, which this check ignores unless asked.
 */
const isShown = (element: HTMLElement) => element.checkVisibility({ visibilityProperty: true });
function boxOf(pole: FlagPole): number[] | null {
  const { left, top } = flagOf(pole).getBoundingClientRect();
  return isShown(flagOf(pole)) ? [left, top] : null;
}

test.each([
  { name: 'stands at its time and height', time: 100_000, y: 0.5, at: [100, 100] },
  { name: 'is pushed back over the right edge', time: 380_000, y: 0, at: [350, 0] },
  { name: 'is pushed back over the lower edge', time: 0, y: 1, at: [0, 180] },
  { name: 'is hidden left of the window', time: -1000, y: 0, at: null },
  { name: 'is hidden right of it', time: 401_000, y: 0, at: null },
])('a flag $name', ({ time, y, at }) => {
  const pole = annotate(time, y);
  expect(boxOf(pole)).toEqual(at);
  const [line] = lines() as [HTMLElement];
  expect(isShown(line), 'whether the line shows').toBe(at !== null);
  // The line keeps the true time even when its flag is pushed aside: at 380 s it stands at 380,
  // while the flag, 50 wide, starts at 350.
  expect(line.style.left).toBe(`${time / 1000}px`);
  expect(line.getBoundingClientRect().height).toBe(200);
});

test('the line takes a pole to another time, the flag to another height too', () => {
  const pole = annotate(100_000, 0.5);
  // Grabs the line at x 100; the 70 pixels downwards change nothing, as a line only alters the
  // time.
  drag([100, 20], [150, 90]);
  expect(pole).toMatchObject({ date: 150_000, y: 0.5 });
  // The flag's top goes from 100 to 50, and 50 of 200 is 0.25.
  drag([180, 110], [130, 60]);
  expect(pole).toMatchObject({ date: 100_000, y: 0.25 });
  expect(boxOf(pole)).toEqual([100, 50]);

  // A nudge leaves a pole at the right edge near its time, though its flag was pushed aside.
  pole.date = 390_000;
  // The flag starts at 350, 40 left of its pole. Moved to 346, it gives 346 + 40 = 386 s; without
  // that offset the pole would jump to 346 s.
  drag([370, 60], [366, 60]);
  expect(pole.date).toBe(386_000);
});

test('a click raises a pole', () => {
  const [first] = [annotate(100_000, 0), annotate(110_000, 0)];
  const last = () => [...trend.querySelectorAll('.trazel-flagpole-container')].at(-1);
  expect(last()).not.toBe(flagOf(first));
  // The second flag begins at x 110, so x 105 hits the first one alone.
  click(105, 10);
  expect(last()).toBe(flagOf(first));
});

test('an event detail stands on the lane, has no line and stays where it is', () => {
  const event: TrendEvent = { id: 7, timestamp: 200_000, priority: 2, description: 'pump trip' };
  vi.spyOn(trend.model.events, 'eventsInRange').mockReturnValue([event]);
  trend.model.trendLayout.loadConfiguration({ bottomLaneVisible: true });
  const pole = trend.model.eventDetails.add(190_000, 180_000, 210_000) as FlagPole;
  // The pole takes the event's time of 200 s, not the 190 s passed in. The plot ends at 160 above
  // the lane, so a flag 20 high has its top at 140.
  expect(boxOf(pole)).toEqual([200, 140]);
  expect(lines()).toEqual([]);
  drag([210, 150], [100, 50]);
  expect(pole.date).toBe(200_000);
});

test('what is removed leaves nothing', () => {
  const pole = annotate(100_000, 0);
  pole.delete();
  expect(cleanFlagDiv).toHaveBeenCalledOnce();
  expect(trend.querySelectorAll('.trazel-flagpole, .trazel-flagpole-container')).toHaveLength(0);
  // A late move of a deleted pole is logged as an error and does not throw.
  trend.views.flagPoles.onPositionChanged(pole.id, 0, 0);
  expect(logger.lines).toContain(`error Unable to find flag pole data model for id : ${pole.id}`);
});
