import { copyFileSync, existsSync, readdirSync, readFileSync } from 'node:fs';
import { extname, join, relative } from 'node:path';
import { defaultClientConditions, defineConfig, type Plugin } from 'vite';
import { MODULES } from './scripts/modules.js';

const DIST_ADDRESS = '/station/sorvik-pelori/dist/';
const EQUIPMENT_PAGE = 'displays/sysEquipment.html';
const LINKS_PAGE = 'displays/sysDisplayLinks.html';
const ROOMS = 'src/pelori';

/**
 * Files whose names stay, since pages and shapes outside this folder name them. Everything else has the hash of its
 * content in its name.
 */
const ENTRIES = {
  'displays/sysEquipment_files/main': EQUIPMENT_PAGE,
  'displays/sysDisplayLinks_files/mainDisplayLinks': LINKS_PAGE,
  'displays/sysEquipmentMobile': 'displays/sysEquipmentMobile.html',
  'pelori/styles/sysEquipmentDark': `${ROOMS}/app/sysEquipmentDark.css`,
  'pelori/styles/sysEquipmentMobile': `${ROOMS}/app/sysEquipmentMobile.css`,
  'pelori/styles/sysDisplayLinks': `${ROOMS}/displaylinks/sysDisplayLinks.css`,
  'pelori/styles/headerMenuDark': `${ROOMS}/app/headerMenuDark.css`,
  'pelori/styles/headerMenuLight': `${ROOMS}/app/headerMenuLight.css`,
  'lib/knockout': 'src/pelori/shapes/knockout.ts',
  'lib/pelori': 'src/pelori/shapes/api.ts',
  'lib/corvaneservices-pelori-grpcweb': 'src/services/grpcweb/library.ts',
  'lib/corvaneservices-pelori-wendrel': 'src/services/wendrel/library.ts',
  'pelori/ScadaControlApp': 'displays/ScadaControlApp.ts',
  'lib/utilities': 'displays/utilities.ts',
  'limitstrend/limitstrend': 'src/limitstrend/limitstrend.ts',
  'limitstrend/styles/limitsTrendClassic': 'src/limitstrend/styles/limitsTrendClassic.css',
  'limitstrend/styles/limitsTrendDark': 'src/limitstrend/styles/limitsTrendDark.css',
  'limitstrend/styles/limitsTrendLight': 'src/limitstrend/styles/limitsTrendLight.css',
};

/** What only a site's own displays use, from `lib/utilities` and `lib/pelori`. */
const UTILITIES =
  /\/(draggableElement|SorvikTsLocalStorage|CallupDiagnosticsLog(ger|Level)|EnvironmentUtils|DataTableUtils|shapes\/api)\.ts$/;

/**
 * What pages load at once comes in few files, as a phone waits for the network with each further one. A file takes along
 * what its modules import and no file before it has.
 */
const START_FILES = [
  { name: 'core', test: /\/src\/core\// },
  { name: 'services', test: /\/src\/services\/(?!wendrel)/ },
  { name: 'displays', test: /\/src\/pelori\/(?!displaylinks|shapes\/\w+\/).*\.ts$/ },
].map(({ name, test }, index, { length }) => ({
  name,
  test: (file: string) => test.test(file) && !UTILITIES.test(file),
  tags: ['$initial' as const],
  priority: length - index,
}));

/** Puts templates in the place of "<!-- include name.html -->". */
const includeTemplates: Plugin = {
  name: 'include-templates',
  transformIndexHtml: {
    order: 'pre',
    handler: function include(html: string): string {
      return html.replace(/<!-- include (\S+) -->/g, (_, file) =>
        include(readFileSync(join(ROOMS, file), 'utf8')),
      );
    },
  },
};

/** A browser looks for the scripts in the markup of the display links before the page knows where they are. */
const importLate: Plugin = {
  name: 'import-late',
  transformIndexHtml: {
    order: 'post',
    handler: (html, { filename }) =>
      filename.endsWith(LINKS_PAGE)
        ? html.replace(/(<script type="module") [^>]*src=("[^"]+")>/, '$1>import $2')
        : html,
  },
};

/** Copies what pages and shapes ask for by name at run time. */
const copyResources: Plugin = {
  name: 'copy-resources',
  generateBundle() {
    const copy = (file: string, fileName: string) =>
      this.emitFile({ type: 'asset', fileName, source: readFileSync(file) });
    copy('src/primitives/symbol-defs.svg', 'displays/symbol-defs.svg');
    for (const [source, target] of [
      ['guide', 'pelori/demo'],
      ['displays', 'displays'],
      ['src/pelori/res', 'pelori/res'],
      ['src/pelori/shapes', 'pelori/shapes'],
    ] as const) {
      for (const entry of readdirSync(source, { recursive: true, withFileTypes: true })) {
        const file = join(entry.parentPath, entry.name);
        if (!entry.isFile() || (source !== 'guide' && /\.(ts|html)$/.test(file))) continue;
        // Of the shapes, only those that a site may copy stay as they are.
        if (source === 'src/pelori/shapes' && !existsSync(join(entry.parentPath, 'main.js'))) continue;
        copy(file, join(target, relative(source, file)));
      }
    }
  },
};

/** The station asks for its displays by the shorter file names. */
const copyStationPages: Plugin = {
  name: 'copy-station-pages',
  writeBundle({ dir = '' }) {
    for (const page of ['sysEquipment', 'sysDisplayLinks']) {
      const file = join(dir, 'displays', `${page}.htm`);
      copyFileSync(`${file}l`, file);
    }
  },
};

export default defineConfig({
  // Every file finds its neighbours by relative addresses, so the folder works wherever a site puts it.
  base: '',
  plugins: [includeTemplates, importLate, copyResources, copyStationPages],
  resolve: {
    // As a site's own shapes name it.
    alias: { pelori: MODULES.pelori },
    // A package may bring its code for old browsers, too.
    conditions: ['es2015', ...defaultClientConditions],
  },
  build: {
    target: 'es2022',
    modulePreload: {
      polyfill: false,
      // That page learns where its scripts are only when it runs: a browser would look for these in a wrong place.
      resolveDependencies: (_, files, { hostId }) => (hostId.endsWith(LINKS_PAGE) ? [] : files),
    },
    reportCompressedSize: false,
    rolldownOptions: {
      input: ENTRIES,
      external: ['CorvaneServices'],
      preserveEntrySignatures: 'exports-only',
      output: {
        codeSplitting: { groups: START_FILES },
        entryFileNames: '[name].js',
        chunkFileNames: ({ facadeModuleId }) => {
          const [, shape] = /\/src\/(pelori\/shapes\/\w+\/main)\.ts$/.exec(facadeModuleId ?? '') ?? [];
          return `${shape ?? 'pelori/[name]'}-[hash].js`;
        },
        assetFileNames: ({ names: [name = ''] }) =>
          name.slice(0, -extname(name).length) in ENTRIES
            ? '[name][extname]'
            : 'pelori/res/[name]-[hash][extname]',
      },
    },
  },
  experimental: {
    // The server answers with the equipment page under the address of every point.
    renderBuiltUrl: (file, { hostId }) =>
      hostId === EQUIPMENT_PAGE ? DIST_ADDRESS + file : { relative: true },
  },
});
