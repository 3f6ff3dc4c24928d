import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import type { BenchContext, Ratio } from './compare.ts';
import { runInPage } from './runInPage.ts';

/** What our table is compared with. The benchmark installs them itself: nothing else needs them. */
const GRIDS = ['ag-grid-community@36.2.0', 'tabulator-tables@6.5.3'];
const FOLDER = 'node_modules/.cache/grids';
const SCRIPTS = [
  'ag-grid-community/dist/ag-grid-community.min.js',
  'tabulator-tables/dist/js/tabulator.min.js',
].map((file) => `${FOLDER}/node_modules/${file}`);

/** New values for a page full of cells, against the same texts written by hand and against other grids. */
export default function liveUpdate(context: BenchContext): Promise<Ratio[]> {
  if (!SCRIPTS.every(existsSync)) {
    execFileSync('npm', ['install', '--prefix', FOLDER, '--no-audit', '--no-fund', ...GRIDS], {
      stdio: 'inherit',
    });
  }
  return runInPage('bench/liveUpdatePage.ts', context, SCRIPTS);
}
