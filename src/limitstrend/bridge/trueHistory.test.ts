/*
 * Drives a connected trend through seeded random walks of user actions on fake timers, with a
 * plant double that answers late. The first set of walks compares the cached samples with the
 * plant's own values after each step and again once everything has arrived. The second runs the
 * same walk with immediate and with late answers and expects the same final state. The seeds make
 * a failing walk repeatable, and the list of steps in the message shows how it got there.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConnectedTrend } from '#hosts/trend/createConnectedTrend.ts';
import { TrendDataObjectDouble } from '#hosts/trend/TrendDataObjectDouble.ts';
import { TraceTypeEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';

const INTERVAL = 5000;
const NOON = Date.UTC(2024, 0, 15, 12);
/**
 * Seeds 1 to 12. A seed of 0 would keep the generator's state at 0 for good.
 */
const WALKS = Array.from({ length: 12 }, (_, index) => index + 1);
const STEPS = 40;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Numbers from 0 to 1 that are the same in every run. */
function randomNumbers(seed: number): () => number {
  let state = seed * 7919;
  return () => {
    // The product stays below 2^53, so the arithmetic is exact. The modulus is prime and the state
    // starts as no multiple of it, so it never reaches 0 and the results lie strictly between 0
    // and 1.
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

/** The first sample in the window of each plot and limit that differs from what the plant had. */
function compare(
  model: LimitsTrendDataModel,
  plant: TrendDataObjectDouble,
): { wrong: string[]; missing: string[] } {
  const [left, right] = model.timeData.dateWindow as [number, number];
  const differences = { wrong: [] as string[], missing: [] as string[] };
  for (const { id, type, point, param, enabled, value } of plant.plots) {
    // A plot without a cache has nothing to compare yet.
    const samples = model.dataCache.getTraceDataCache(id);
    // Until the last answer is there, a plot may show the point before, under its name.
    if (!enabled || !samples || model.traces.trace(id)?.point !== point) continue;
    for (
      let date = Math.ceil(left / INTERVAL) * INTERVAL;
      date <= Math.min(right, plant.now);
      date += INTERVAL
    ) {
      // The cache is asked in milliseconds, the plant's value function in seconds.
      const shown = samples.getPoint(date)?.value;
      const actual = value(date / 1000);
      if (shown === actual) continue;
      const difference = `${param} of plot ${id} at ${new Date(date).toISOString()}: ${shown}, not ${actual}`;
      // A limit holds until the next one comes, so it is carried on where samples are missing.
      if (shown == null || type !== TraceTypeEnum.Value) differences.missing.push(difference);
      else differences.wrong.push(difference);
      // One difference per plot is enough; the samples after it would mostly repeat the same gap.
      break;
    }
  }
  return differences;
}

test.each(WALKS)(
  'whatever the operator does, he sees what the plant had, or nothing yet: walk %i',
  (seed) => {
    const random = randomNumbers(seed);
    // The random number is below 1, so the index stays within a list that isn't empty.
    const pick = <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)] as Item;
    const plant = new TrendDataObjectDouble();
    const { model } = createConnectedTrend(plant);
    vi.advanceTimersByTime(1000);
    const { timeData, traces } = model;

    // Answers keep their order, and take their time.
    let lastAnswer = 0;
    plant.deliver = (answer) => {
      // An answer is never due before the one ahead of it. If one is due at 4000 ms, another asked
      // for at 100 ms with a delay of 50 also waits until 4000, and timers due together run in the
      // order in which they were set.
      lastAnswer = Math.max(lastAnswer, Date.now() + pick([0, 50, 700, 4000]));
      setTimeout(answer, lastAnswer - Date.now());
    };
    const actions: Readonly<Record<string, () => void>> = {
      'the plant lives on': () => {
        // Runs up to 20 ticks; a start of 3.2 gives four.
        for (let count = 20 * random(); count > 0; count--) plant.tick();
      },
      'a look at the past': () => {
        // Up to 24,000 samples of 5 seconds back, which is 33 hours and 20 minutes.
        timeData.rightDate = plant.now - Math.floor(24_000 * random()) * INTERVAL;
      },
      'a look a little further back': () => {
        timeData.rightDate = (timeData.rightDate ?? 0) - 180 * INTERVAL;
      },
      resume: () => {
        timeData.realtime = true;
      },
      pause: () => {
        timeData.realtime = false;
      },
      'another period': () => timeData.setPeriod(pick([1, 2, 3, 4])),
      'a plot hidden or shown': () => {
        const plot = traces.trace(pick([0, 1, 2]));
        if (plot) plot.visible = !plot.visible;
      },
      'another point': () => {
        const plot = traces.trace(pick([0, 1, 2]));
        if (plot) plot.point = pick(['TIC101', 'LI500', 'SI600']);
      },
      'a selection': () => traces.select(pick([0, 1, 2])),
    };
    const steps: string[] = [];
    for (let step = 0; step < STEPS; step++) {
      const name = pick(Object.keys(actions));
      steps.push(name);
      actions[name]?.();
      vi.advanceTimersByTime(pick([0, 1, 400, 3000]));
      // During the walk, samples may still be missing because answers are under way, but a wrong
      // value is never accepted.
      expect(compare(model, plant).wrong, steps.join(', ')).toEqual([]);
    }
    // A minute is far longer than the longest delay of 4 seconds, so afterwards nothing may be
    // missing either.
    vi.advanceTimersByTime(60_000);
    expect(compare(model, plant), steps.join(', ')).toEqual({ wrong: [], missing: [] });
  },
);

/** A trend on a plant whose answers take up to so many milliseconds. Histories come in any order, settings in theirs. */
function runWalk(seed: number, longest: number): object {
  const random = randomNumbers(seed);
  // Delays come from a generator of their own, so drawing them can't shift the choice of actions.
  // Otherwise the quick and the late run could take different steps.
  const randomDelay = randomNumbers(seed + 100);
  const pick = <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)] as Item;
  const plant = new TrendDataObjectDouble();
  const { model, bridge } = createConnectedTrend(plant);
  vi.advanceTimersByTime(1000);
  const { timeData, traces, dataCache } = model;
  let lastSettings = 0;
  plant.deliver = (answer) => {
    let time = Date.now() + longest * randomDelay();
    // The latest call tells what is being answered. Histories may overtake each other, while other
    // answers are held back to the time of the last of their kind.
    if (plant.calls.at(-1)?.[0] !== 'ChartRequestRuntimeData') {
      time = Math.max(time, lastSettings);
      lastSettings = time;
    }
    setTimeout(answer, time - Date.now());
  };
  const actions: Readonly<Record<string, () => void>> = {
    'a step into the past': () => {
      timeData.rightDate = NOON - pick([180, 360, 5000]) * INTERVAL;
    },
    pause: () => {
      timeData.realtime = false;
    },
    resume: () => {
      timeData.realtime = true;
    },
    'another interval': () => timeData.setSampleInterval(pick([INTERVAL, 60_000]), false),
    'another period': () => timeData.setPeriod(pick([1, 2, 3])),
    'a plot hidden or shown': () => {
      const plot = traces.trace(pick([0, 1, 2]));
      if (plot) plot.visible = !plot.visible;
    },
    'a selection': () => {
      const plot = traces.trace(pick([0, 1, 2]));
      if (plot?.visible) traces.select(plot.id);
    },
  };
  const steps: string[] = [];
  for (let step = 0; step < 12; step++) {
    const name = pick(Object.keys(actions));
    actions[name]?.();
    const pause = pick([0, 200, 900, 7000]);
    steps.push(`${name}, ${pause} ms`);
    vi.advanceTimersByTime(pause);
    // The plant's own time is moved by the same pause as the timers.
    plant.pass(pause);
  }
  // Where a trend is paused depends on what has come by then, so the last step leads to a certain time.
  actions[pick(['a step into the past', 'resume'])]?.();
  // Time passes on both sides of the plant's minute, so that answers to what that minute sets off
  // can arrive as well.
  vi.advanceTimersByTime(30_000);
  plant.pass(60_000);
  vi.advanceTimersByTime(30_000);
  const [left, right] = timeData.dateWindow as [number, number];
  const plots = traces.traces().filter(({ enabled }) => enabled);
  // The results still to be read come from the model, which is used after the bridge has been
  // disposed of.
  bridge.dispose();
  return {
    steps,
    window: [left, right].map((date) => new Date(date).toISOString()),
    isLive: timeData.realtime,
    interval: timeData.getSampleInterval(),
    currentValues: plots.map(({ id }) => [id, dataCache.getTraceDataCache(id)?.getCurrentValue()]),
    samples: plots.map(({ id }) => {
      const samples = dataCache.getTraceDataCache(id)?.getBuffer();
      // The date array can be longer than its filled part, so only the first `length` entries
      // count.
      const dates = [...(samples?.dates.subarray(0, samples.length) ?? [])];
      const shown = dates.filter((date) => date >= left && date <= right);
      // Number, first and last date of the samples in the window stand for the whole list.
      return [id, shown.length, shown[0], shown.at(-1)];
    }),
  };
}

test.each(WALKS)('late answers end in the same trend as quick ones: walk %i', (seed) => {
  const quick = runWalk(seed, 0);
  const late = runWalk(seed, 3000);
  // The steps are part of the result, so this also proves that both runs did the same things.
  expect(late).toEqual(quick);
});
