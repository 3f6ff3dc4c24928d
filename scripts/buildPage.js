import { resolve } from 'node:path';

/** Where `npm start` has the pages that it serves beside the displays. */
const TOOLS = 'node_modules/.station';

/** Builds a page that `npm start` serves beside the displays. A site never gets it. */
export async function buildPage(root, folder, tools = TOOLS) {
  const { build } = await import('vite');
  await build({
    configFile: false,
    logLevel: 'warn',
    root,
    base: '',
    build: {
      outDir: resolve(tools, folder),
      emptyOutDir: true,
      // A symbol can't be taken from a sheet that is part of an address.
      assetsInlineLimit: 0,
    },
  });
}

/** The operator station around the displays. */
export function buildConsole(tools = TOOLS) {
  return buildPage('hosts/station/console', 'console', tools);
}
