import { basename, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';

const FOLDER = 'node_modules/.station';

/** Bundled, the station server starts in a third of the time that it takes to load its modules one by one. */
export async function loadServer() {
  const { build } = await import('vite');
  const bundle = (options) =>
    build({
      configFile: false,
      logLevel: 'warn',
      build: { outDir: FOLDER, emptyOutDir: false, copyPublicDir: false, ...options },
    });
  await Promise.all([
    bundle({ ssr: 'hosts/server/StationServer.ts' }),
    // A plain script runs before the modules of the page that it is put into.
    ...['hosts/mobile/mobileApp.ts', 'hosts/station/touchPanel.ts'].map((entry) =>
      bundle({
        lib: { entry, formats: ['iife'], name: 'host', fileName: () => `${basename(entry, '.ts')}.js` },
      }),
    ),
  ]);
  const { StationServer } = await import(pathToFileURL(resolve(FOLDER, 'StationServer.js')).href);
  return StationServer;
}
