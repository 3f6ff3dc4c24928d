import { resolve } from 'node:path';

/** Builds a page that `npm start` serves beside the displays. A site never gets it. */
export async function buildPage(root, folder) {
  const { build } = await import('vite');
  await build({
    configFile: false,
    logLevel: 'warn',
    root,
    base: '',
    build: {
      outDir: resolve('node_modules/.station', folder),
      emptyOutDir: true,
      // A symbol can't be taken from a sheet that is part of an address.
      assetsInlineLimit: 0,
    },
  });
}

/** The operator station around the displays. */
export function buildConsole() {
  return buildPage('hosts/station/console', 'console');
}
