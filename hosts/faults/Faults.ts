import { expect, vi } from 'vitest';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { createRandom, distort } from './distort.ts';

/** What one record may cost the page, in ms. */
const LONGEST_TASK = 1000;
/** Time for a page to ask for what a display needs, and to get it, in ms. */
const EXCHANGE = 60;

/** Spoils what a server sends to the page under test, and notes whatever the page can't cope with. */
export class Faults {
  private random: (() => number) | null = null;
  private readonly spoilt: string[] = [];
  private readonly problems: string[] = [];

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
      for (const { duration } of tasks.getEntries()) {
        if (duration > LONGEST_TASK) this.report(`The page stood still for ${duration} ms`);
      }
    }).observe({ type: 'longtask' });
  }

  /** While the page does something, every record that it gets has faults, the same ones for the same seed. */
  async during(act: () => void, seed: number): Promise<void> {
    this.random = createRandom(seed);
    act();
    await new Promise((resolve) => setTimeout(resolve, EXCHANGE));
    this.random = null;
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

  private report(problem: unknown): void {
    this.problems.push([problem, ...this.spoilt.slice(-8)].join('\n  after '));
  }
}
