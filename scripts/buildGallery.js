import { resolve } from 'node:path';

const PAGES = [
  { root: 'src/primitives/gallery', folder: '' },
  { root: 'src/trend/gallery', folder: 'trend' },
  { root: 'src/limitstrend/gallery', folder: 'limitstrend' },
];

/** Builds the pages that show every element of the libraries. A site never gets them. */
export async function buildGallery() {
  const { build } = await import('vite');
  for (const { root, folder } of PAGES) {
    await build({
      configFile: false,
      logLevel: 'warn',
      root,
      base: '',
      build: {
        outDir: resolve('node_modules/.station/gallery', folder),
        emptyOutDir: true,
        // A symbol can't be taken from a sheet that is part of an address.
        assetsInlineLimit: 0,
      },
    });
  }
}
