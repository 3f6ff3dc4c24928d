import type { BenchContext, Ratio } from './compare.ts';
import { runInPage } from './runInPage.ts';

/** A new value and quality on a display full of alphanumeric elements. */
export default function alphanumeric(context: BenchContext): Promise<Ratio[]> {
  return runInPage('bench/alphanumericPage.ts', context);
}
