import { chromium } from 'playwright';
import { build, type Rolldown } from 'vite';
import type { BenchContext, Ratio } from './compare.ts';

/** A new value and quality on a display full of alphanumeric elements. */
export default async function alphanumeric({ chromium: executablePath }: BenchContext): Promise<Ratio> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      target: 'es2022',
      write: false,
      lib: { entry: 'bench/alphanumericPage.ts', name: 'bench', formats: ['iife'], fileName: 'page' },
    },
  }).then((result) => [result].flat()[0])) as Rolldown.RolldownOutput;
  const browser = await chromium.launch({ executablePath });
  try {
    const page = await browser.newPage();
    await page.addScriptTag({ content: output[0].code });
    return await page.evaluate('bench.measureElements()');
  } finally {
    await browser.close();
  }
}
