import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { MODULES } from './modules.js';

const STATION_LIBRARIES = 'src/services/sorvik';
const DEMONSTRATION = 'displays/corvanewendrel';
const MOBILE = 'displays/sysEquipmentMobile';

/** Builds the folder that a site puts behind its server. */
export async function buildDist(outDir = 'dist') {
  const { build } = await import('vite');
  await build({ logLevel: 'warn', build: { outDir, emptyOutDir: true } });
  await Promise.all([
    ...stationLibraries(),
    // From the files that our pages share, it would load the whole application.
    script('lib/primitives', 'src/primitives/index.ts', 'primitives', 'es'),
    script('pelori/HeaderMenuScript', 'src/pelori/app/HeaderMenuScript.ts', 'window', 'iife'),
    script(`${MOBILE}_files/mainMobile`, `${MOBILE}_files/mainMobile.ts`, 'mainMobile', 'iife'),
    script(`${DEMONSTRATION}_files/main`, `${DEMONSTRATION}_files/main.ts`, 'main', 'iife'),
  ]);
  const page = readFileSync(`${DEMONSTRATION}.html`, 'utf8');
  writeFileSync(
    `${outDir}/${DEMONSTRATION}.html`,
    page.replace('type="module" ', '').replace('main.ts', 'main.js'),
  );

  /**
   * One file for hosts without modules: pages that a mobile app opens from its files, and the station's own displays.
   * Without a module loader, `name` becomes global.
   */
  function script(file, entry, name, format = 'umd') {
    return build({
      configFile: false,
      logLevel: 'warn',
      resolve: { alias: MODULES },
      // Only a module has an address of its own.
      define: { 'import.meta.url': '""' },
      build: {
        target: 'es2022',
        outDir,
        emptyOutDir: false,
        lib: { entry, name, formats: [format], fileName: () => `${file}.js` },
        rolldownOptions: { output: { exports: 'auto', extend: true, generatedCode: { symbols: false } } },
      },
    });
  }

  function stationLibraries() {
    return readdirSync(STATION_LIBRARIES).flatMap((file) => {
      const [, name, service] = /^(SorvikCorvaneServices(?!Base)(\w+))\.ts$/.exec(file) ?? [];
      if (!service) return [];
      const source = `${STATION_LIBRARIES}/${file}`;
      // The value of a library is its class, or a record that holds the class by its name.
      const isClass = readFileSync(source, 'utf8').includes('export default');
      return script(
        `lib/corvaneservices-${service.toLowerCase()}-sorvik`,
        source,
        isClass ? name : 'CorvaneServices',
      );
    });
  }
}
