import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright';
import { build, type Rolldown } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
// biome-ignore lint/style/noRestrictedImports: the journeys are no room
import { findObstacles } from '../e2e/findObstacles.ts';
import { buildDist } from './buildDist.js';
import { findChromium } from './chromium.js';

const DIST_ADDRESS = '/station/sorvik-pelori/dist';

let dist: string;
let server: StationServer;
let browser: Browser;
let page: Page;
let failures: string[];

beforeAll(async () => {
  dist = await mkdtemp(join(tmpdir(), 'displays-'));
  await buildDist('warn', dist);
  server = await StationServer.start({ port: 0, dist });
  browser = await chromium.launch({ executablePath: findChromium() });
}, 60_000);
afterAll(async () => {
  await browser?.close();
  await server?.stop();
  await rm(dist, { recursive: true, force: true });
});

beforeEach(async () => {
  page = await browser.newPage();
  failures = [];
  page.on('pageerror', (error) => failures.push(error.message));
  page.on('response', (response) => {
    if (!response.ok()) failures.push(`${response.status()} ${response.url()}`);
  });
});
afterEach(() => page.close());

/** Serves a built page from another folder than its own. */
async function copyPage(name: string, address: string): Promise<string> {
  const body = await readFile(`${dist}/displays/${name}.html`);
  await page.route(`**${address}`, (route) => route.fulfill({ body, contentType: 'text/html' }));
  return server.url + address;
}

/** Puts a host around the page before its scripts run. */
async function enterHost(entry: string, setUp = ''): Promise<void> {
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, lib: { entry, formats: ['iife'], name: 'host' } },
  })) as [Rolldown.RolldownOutput];
  await page.addInitScript({ content: output[0].code + setUp });
}

test.each([
  '/station/',
  '/station/point/Well01?view=detail',
  '/elsewhere/copy.html',
  `${DIST_ADDRESS}/displays/sysEquipment.htm`,
])('the equipment page answers at %s', async (address) => {
  if (address.startsWith('/elsewhere')) await copyPage('sysEquipment', address);
  await page.goto(server.url + address);
  await page.waitForFunction(() => document.title !== 'Equipment');
  const [point] = (await page.title()).split(':');
  expect(await page.locator('h1').textContent()).toContain(point);
  expect(await page.evaluate(() => getComputedStyle(document.body).margin)).toBe('0px');
  expect(failures).toEqual([]);
});

test('the mobile page works when an app opens it from its files', async () => {
  await enterHost('hosts/mobile/mobileApp.ts');
  await page.goto(pathToFileURL(join(dist, 'displays/sysEquipmentMobile.html')).href);
  await page.evaluate("mobileApp.navigate({ point: 'Well01' })");
  await page.getByRole('row', { name: 'Gas Flow Rate' }).waitFor();
  expect(await findObstacles(page, 'mobile')).toEqual([]);
  expect(failures).toEqual([]);
});

test('a page chooses its services library: here, the simulated plant in the page itself', async () => {
  const address = '/demonstration.html';
  const body = await readFile(`${dist}/displays/sysEquipment.html`, 'utf8');
  await page.route(`**${address}`, (route) =>
    route.fulfill({ body: body.replaceAll('-pelori-grpcweb', '-pelori-wendrel'), contentType: 'text/html' }),
  );
  await page.route('**/station/data/**', (route) => route.abort());
  await page.goto(server.url + address);
  await page.getByRole('row', { name: 'Well' }).first().waitFor();
});

test("a site's own page shows the summary of its SCADA controllers", async () => {
  const [, importMap = ''] =
    /(<script type="importmap">[\s\S]*?<\/script>)/.exec(
      await readFile(`${dist}/displays/sysEquipment.html`, 'utf8'),
    ) ?? [];
  await page.route('**/controllers.html', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `${importMap}<h1 data-bind="text: table.title"></h1><script type="module">
        import { ScadaControlApp } from '${DIST_ADDRESS}/pelori/ScadaControlApp.js';
        new ScadaControlApp({ type: 'tabular', name: 'RTU_TABLE', label: 'Controllers' }).run();</script>`,
    }),
  );
  await page.goto(`${server.url}/controllers.html`);
  await page.getByRole('heading', { name: 'Controllers' }).waitFor();
  expect(failures).toEqual([]);
});

test.each(['Classic', 'Dark', 'Light'])(
  "a station's own display shows a limits trend with the %s sheet, and nothing else of this folder",
  async (theme) => {
    await enterHost('hosts/trend/TrendDataObjectDouble.ts', '; globalThis.host = host;');
    await page.route('**/Displays/systnd.htm', (route) =>
      route.fulfill({
        contentType: 'text/html',
        body: `<link rel="stylesheet" href="${DIST_ADDRESS}/limitstrend/styles/limitsTrend${theme}.css">
          <zk-limits-trend data-system-trend="true" style="display: block; height: 400px"></zk-limits-trend>
          <script type="module">
            import { register, LimitsTrendConstants } from '${DIST_ADDRESS}/limitstrend/limitstrend.js';
            new host.TrendDataObjectDouble().attach(document.querySelector('zk-limits-trend'));
            document.title = LimitsTrendConstants.TraceTypeEnum[1];
            register();
          </script>`,
      }),
    );
    await page.goto(`${server.url}/Displays/systnd.htm`);
    const row = page.getByRole('row', { name: 'Reactor temperature' });
    await row.waitFor();
    const [text, ground] = await row.evaluate((element) => {
      const { color, backgroundColor } = getComputedStyle(element);
      return [color, backgroundColor].map((part) => Number(/\d+/.exec(part)?.[0]));
    });
    expect((text ?? 0) < (ground ?? 0)).toBe(theme === 'Light');
    expect(await page.title()).toBe('Aim');
    expect(failures).toEqual([]);
  },
);

test('the display links page takes its scripts from where the station says', async () => {
  const address = await copyPage('sysDisplayLinks', '/Displays/sysDisplayLinks.html');
  await page.goto(address, { waitUntil: 'commit' });
  await expect.poll(() => failures).toEqual([expect.stringContaining('no script base path')]);
  expect(await page.locator('#Page').count()).toBe(0);

  failures.length = 0;
  await enterHost(
    'hosts/station/StationDouble.ts',
    `; const station = new host.StationDouble().install();
    station.host.parent.TouchPanel.DisplayLinks.DisplayLinkGroups = '{"Title":"Refinery"}';
    station.files['shapes\\\\alarmicon\\\\main.js'] = location.origin + '\\\\site\\\\shapes\\\\alarmicon\\\\main.js';`,
  );
  await page.route('**/site/shapes/alarmicon/main.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `
        import ko from 'knockout';
        import { ViewModelSelector } from 'pelori';
        globalThis.site = { ko, ViewModelSelector };
        export default {
          init: () => true,
          getViewTemplates: () => ({ siteAlarmIcon: '<i></i>' }),
          createViewModel: () => 'PointParamViewModel',
        };`,
    }),
  );
  await page.goto(address);
  await page.waitForFunction(() => document.querySelector('h1')?.textContent === 'Refinery');
  // A copy of the page's binding layer would know neither its handlers nor what is bound.
  const isShared = await page.evaluate(`({
    bound: site.ko.dataFor(document.querySelector('h1')) === DisplayLinks.rootViewModel,
    registered: site.ViewModelSelector.viewModelTypes.has('alarmicon'),
  })`);
  expect(isShared).toEqual({ bound: true, registered: true });
});

test('the demonstration and the libraries run from files, without modules', async () => {
  await page.goto(pathToFileURL(join(dist, 'displays/corvanewendrel.html')).href);
  for (const library of ['pelori-sorvik', 'dsaadvsec-sorvik', 'alarmtracker-sorvik', 'unittimeline-sorvik']) {
    await page.addScriptTag({ path: `${dist}/lib/corvaneservices-${library}.js` });
  }
  await page.addScriptTag({ path: `${dist}/pelori/HeaderMenuScript.js` });
  const types = await page.evaluate(`[
    app.handleSend,
    SorvikCorvaneServicesPelori,
    SorvikCorvaneServicesDsaAdvSec,
    CorvaneServices.SorvikCorvaneServicesAlarmTracker,
    CorvaneServices.SorvikCorvaneServicesUnitTimeline,
    executeCommand,
  ].map((value) => typeof value)`);
  expect(types).toEqual(Array(6).fill('function'));
  expect(failures).toEqual([]);
});
