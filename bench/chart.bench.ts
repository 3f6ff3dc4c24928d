import type { BenchContext, Ratio } from './compare.ts';
import { runInPage } from './runInPage.ts';

/** A full redraw of a trend's lines. */
export default function chart(context: BenchContext): Promise<Ratio[]> {
  return runInPage('bench/chartPage.ts', context);
}
