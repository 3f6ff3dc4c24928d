import { readdirSync } from 'node:fs';
import { defineConfig } from 'vite';

const EQUIPMENT_PAGE = 'displays/sysEquipment.html';
const DIST_ADDRESS = '/station/sorvik-pelori/dist/';

export default defineConfig({
  // Every file finds its neighbours by relative addresses, so the folder works wherever a site puts it.
  base: '',
  build: {
    target: 'es2022',
    modulePreload: { polyfill: false },
    reportCompressedSize: false,
    rolldownOptions: {
      input: readdirSync('displays')
        .filter((file) => file.endsWith('.html'))
        .map((file) => `displays/${file}`),
      output: {
        entryFileNames: 'displays/[name]_files/main-[hash].js',
        chunkFileNames: 'pelori/[name]-[hash].js',
        assetFileNames: 'pelori/res/[name]-[hash][extname]',
      },
    },
  },
  experimental: {
    // The server answers with the equipment page under the address of every point.
    renderBuiltUrl: (file, { hostId }) =>
      hostId === EQUIPMENT_PAGE ? DIST_ADDRESS + file : { relative: true },
  },
});
