/*
 * Bundles a benchmark page in memory, runs it in a fresh Chromium page and hands its ratios back
 * to Node. The build wraps the entry as a global named bench, which is how the evaluated text
 * reaches measure.
 */
import { chromium } from 'playwright';
import { build, type Rolldown } from 'vite';
// biome-ignore lint/style/noRestrictedImports: the scripts are no room
import { MODULES } from '../scripts/modules.js';
import type { BenchContext, Ratio } from './compare.ts';

/** Builds a page's script for production and gives what its `measure` returns. */
export async function runInPage(
  entry: string,
  { chromium: executablePath }: BenchContext,
  libraries: string[] = [],
): Promise<Ratio[]> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: MODULES },
    build: {
      target: 'es2022',
      write: false,
      lib: { entry, name: 'bench', formats: ['iife'], fileName: 'page' },
    },
  }).then((result) => [result].flat()[0])) as Rolldown.RolldownOutput;
  const browser = await chromium.launch({ executablePath });
  try {
    const page = await browser.newPage({ viewport: { width: 1600, height: 4000 } });
    await page.setContent('<!doctype html><title>Benchmark</title>');
    // Libraries go in first, one after the other, so that their globals exist when the page's
    // script runs.
    for (const path of libraries) await page.addScriptTag({ path });
    await page.addScriptTag({ content: output[0].code });
    // Playwright awaits the promise of measure and copies its result over, so the ratios must be
    // plain data.
    return await page.evaluate('bench.measure()');
  } finally {
    await browser.close();
  }
}
