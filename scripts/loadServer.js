import { resolve } from 'node:path';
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
    bundle({
      lib: {
        entry: 'hosts/mobile/mobileApp.ts',
        formats: ['iife'],
        name: 'host',
        fileName: () => 'mobileApp.js',
      },
    }),
  ]);
  const { StationServer } = await import(pathToFileURL(resolve(FOLDER, 'StationServer.js')).href);
  return StationServer;
}
