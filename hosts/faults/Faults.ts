import { expect, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { pass } from './clock.ts';
import { createRandom, distort } from './distort.ts';

/** What one record may cost the page, in ms. */
const LONGEST_TASK = 1000;
/** Time for a page to ask for what a display needs, to show it and to get new values, in ms of its clock. */
export const EXCHANGE = 1200;

/** Spoils what a server sends to the page under test, and notes whatever the page can't cope with. */
export class Faults {
  private random: (() => number) | null = null;
  private readonly spoilt: string[] = [];
  private readonly problems: string[] = [];
  private longestTask = 0;
  /** Until the last look at it. What the page takes to start doesn't count. */
  private waitedBefore = Number.NEGATIVE_INFINITY;

  constructor() {
    Object.assign(globalThis, { harm: () => this.report('A script of the server ran') });
    addEventListener('error', ({ message, error }) => this.report(error?.stack ?? message));
    addEventListener('unhandledrejection', ({ reason }) => this.report(reason?.stack ?? reason));
    vi.spyOn(PeloriFunctionalLogger, 'exception').mockImplementation((error, context) => {
      // Requests may fail. The others were caught in time, but cost more than what was wrong.
      const isMistake = [TypeError, RangeError, DOMException].some((type) => error instanceof type);
      if (isMistake) this.report(`${context} | ${(error as Error).stack}`);
    });
    new PerformanceObserver((tasks) => {
      this.longestTask = Math.max(this.longestTask, ...tasks.getEntries().map(({ duration }) => duration));
    }).observe({ type: 'longtask' });
  }

  /** While the page does something, every record that it gets has faults, the same ones for the same seed. */
  async during(act: () => void, seed: number): Promise<void> {
    await this.checkLongestTask();
    this.random = createRandom(seed);
    act();
    await pass(EXCHANGE);
    this.random = null;
    await this.checkLongestTask();
    expect.soft(this.problems.splice(0).join('\n\n'), `Seed ${seed}`).toBe('');
    this.spoilt.length = 0;
  }

  /** @param kind names the record in a report */
  spoil(kind: string, record: object): void {
    if (!this.random) return;
    const faults = [distort(record, this.random)];
    while (this.random() < 0.6) faults.push(distort(record, this.random));
    this.spoilt.push(`${kind}: ${faults.join(', ')}`);
  }

  /** On a busy machine a task may last long with little work, so whatever time the tasks didn't get is taken off. */
  private async checkLongestTask(): Promise<void> {
    const waited = await waitingTime();
    const work = this.longestTask - (waited - this.waitedBefore);
    if (work > LONGEST_TASK) this.report(`The page stood still for ${Math.round(work)} ms`);
    this.longestTask = 0;
    this.waitedBefore = waited;
  }

  private report(problem: unknown): void {
    this.problems.push([problem, ...this.spoilt.slice(-8)].join('\n  after '));
  }
}

/** How long the page's tasks have waited for the processor, in ms. A page that has nothing to do doesn't wait. */
async function waitingTime(): Promise<number> {
  await cdp().send('Performance.enable');
  const { metrics } = await cdp().send('Performance.getMetrics');
  const secondsOf = (metric: string) => metrics.find(({ name }) => name === metric)?.value ?? 0;
  return 1000 * (secondsOf('TaskDuration') - secondsOf('ThreadTime'));
}
