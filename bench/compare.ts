/** A job's time as a multiple of another's, and the most that it may be. */
export interface Ratio {
  name: string;
  ratio: number;
  limit: number;
}

/** What every benchmark is given. */
export interface BenchContext {
  /** The folder of the built pages. */
  dist: string;
  chromium: string | undefined;
}

const WARM_UP = 50;
const ROUNDS = 201;

/**
 * Times two jobs in turns, so that whatever else slows the machine slows both, and takes the median of the rounds'
 * ratios.
 */
export async function compare(
  name: string,
  limit: number,
  job: () => unknown,
  baseline: () => unknown,
): Promise<Ratio> {
  const ratios: number[] = [];
  for (let round = -WARM_UP; round < ROUNDS; round++) {
    // Who goes first may find a colder cache.
    const [first, second] = round % 2 === 0 ? [job, baseline] : [baseline, job];
    const start = performance.now();
    await first();
    const middle = performance.now();
    await second();
    const end = performance.now();
    const ratio = (middle - start) / (end - middle);
    if (round >= 0) ratios.push(first === job ? ratio : 1 / ratio);
  }
  return { name, limit, ratio: median(ratios) };
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN;
}
