import { resolve } from 'node:path';

/** Builds the page that shows every element of the library. A site never gets it. */
export async function buildGallery() {
  const { build } = await import('vite');
  await build({
    configFile: false,
    logLevel: 'warn',
    root: 'src/primitives/gallery',
    base: '',
    build: {
      outDir: resolve('node_modules/.station/gallery'),
      emptyOutDir: true,
      // A symbol can't be taken from a sheet that is part of an address.
      assetsInlineLimit: 0,
    },
  });
}
