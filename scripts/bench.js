import { readdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { buildDist } from './buildDist.js';
import { findChromium } from './chromium.js';
import { installChromium, installPackages } from './setup.js';

const OUTPUT = resolve('node_modules/.cache/bench');
const DIST = `${OUTPUT}/dist`;

/** Builds every `*.bench.ts` for production, runs what it exports and fails when a ratio is above its limit. */
await installPackages();
installChromium();
const { build } = await import('vite');
const names = readdirSync('bench')
  .filter((file) => file.endsWith('.bench.ts'))
  .map((file) => file.replace('.ts', ''));
await build({
  configFile: false,
  logLevel: 'warn',
  build: {
    ssr: true,
    outDir: OUTPUT,
    emptyOutDir: true,
    rolldownOptions: {
      input: names.map((name) => `bench/${name}.ts`),
      output: { entryFileNames: '[name].mjs' },
    },
  },
});
await buildDist(DIST);
for (const name of names) {
  const { default: measure } = await import(pathToFileURL(`${OUTPUT}/${name}.mjs`).href);
  for (const { name: what, ratio, limit } of [
    await measure({ dist: DIST, chromium: findChromium() }),
  ].flat()) {
    const passed = ratio <= limit;
    console.log(`${passed ? 'ok    ' : 'FAILED'}  ${ratio.toFixed(2)}  (at most ${limit})  ${what}`);
    if (!passed) process.exitCode = 1;
  }
}
