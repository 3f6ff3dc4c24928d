import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright';
import { build, type Rolldown } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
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

/** Puts the operator station around the page before its scripts run. */
async function enterStation(setUp: string): Promise<void> {
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      lib: { entry: 'hosts/station/StationDouble.ts', formats: ['iife'], name: 'host' },
    },
  })) as [Rolldown.RolldownOutput];
  const content = `${output[0].code}; const station = new host.StationDouble().install(); ${setUp}`;
  await page.addInitScript({ content });
}

test.each(['/station/', '/station/point/Well01?view=detail', '/elsewhere/copy.html'])(
  'the equipment page answers at %s',
  async (address) => {
    if (address.startsWith('/elsewhere')) await copyPage('sysEquipment', address);
    await page.goto(server.url + address);
    await page.waitForFunction(() => document.title !== 'Equipment');
    const [point] = (await page.title()).split(':');
    expect(await page.locator('h1').textContent()).toContain(point);
    expect(await page.evaluate(() => getComputedStyle(document.body).margin)).toBe('0px');
    expect(failures).toEqual([]);
  },
);

test('the mobile page works in any folder beside its scripts', async () => {
  await page.route('**/app/www/**', async (route) => {
    const url = route.request().url().replace('/app/www', DIST_ADDRESS);
    await route.fulfill({ response: await route.fetch({ url }) });
  });
  // No app around the page: it goes to the server itself.
  await page.route('**/mobileApp.js', (route) => route.fulfill({ contentType: 'text/javascript', body: '' }));
  await page.goto(`${server.url}/app/www/displays/sysEquipmentMobile.html`);
  await page.waitForFunction(() => document.title !== 'Equipment');
  expect(failures).toEqual([]);
});

test('the display links page takes its scripts from where the station says', async () => {
  const address = await copyPage('sysDisplayLinks', '/Displays/sysDisplayLinks.html');
  await page.goto(address, { waitUntil: 'commit' });
  await expect.poll(() => failures).toEqual([expect.stringContaining('no script base path')]);
  expect(await page.locator('#Page').count()).toBe(0);

  failures.length = 0;
  await enterStation(`
    station.host.parent.TouchPanel.DisplayLinks.DisplayLinkGroups = '{"Title":"Refinery"}';
    station.files['shapes\\\\alarmicon\\\\main.js'] = location.origin + '\\\\site\\\\shapes\\\\alarmicon\\\\main.js';`);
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
  for (const library of [
    'pelori-wendrel',
    'dsaadvsec-sorvik',
    'alarmtracker-sorvik',
    'unittimeline-sorvik',
  ]) {
    await page.addScriptTag({ path: `${dist}/lib/corvaneservices-${library}.js` });
  }
  await page.addScriptTag({ path: `${dist}/pelori/HeaderMenuScript.js` });
  const types = await page.evaluate(`[
    app.handleSend,
    GRPCWebCorvaneServicesWendrel,
    SorvikCorvaneServicesDsaAdvSec,
    CorvaneServices.SorvikCorvaneServicesAlarmTracker,
    CorvaneServices.SorvikCorvaneServicesUnitTimeline,
    executeCommand,
  ].map((value) => typeof value)`);
  expect(types).toEqual(Array(6).fill('function'));
  expect(failures).toEqual([]);
});
