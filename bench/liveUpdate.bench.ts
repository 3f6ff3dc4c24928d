import type { BenchContext, Ratio } from './compare.ts';
import { runInPage } from './runInPage.ts';

export default function liveUpdate(context: BenchContext): Promise<Ratio[]> {
  return runInPage('bench/liveUpdatePage.ts', context);
}
