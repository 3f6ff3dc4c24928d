import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright';
import { BehaviorSubject, of } from 'rxjs';
import { build, type Rolldown } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { CursorUpdate, ViewDefinition } from '#services/wire/generated/EquipmentServices.js';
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
  await buildDist(dist);
  browser = await chromium.launch({ executablePath: findChromium() });
}, 60_000);
afterAll(async () => {
  await browser?.close();
  await rm(dist, { recursive: true, force: true });
});

beforeEach(async () => {
  server = await StationServer.start({ port: 0, dist });
  page = await browser.newPage();
  failures = [];
  page.on('pageerror', (error) => failures.push(error.message));
  page.on('response', (response) => {
    if (!response.ok()) failures.push(`${response.status()} ${response.url()}`);
  });
});
afterEach(async () => {
  await page.close();
  await server.stop();
});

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

/**
 * Serves the examples of the guide below "/site/", as whoever copies them into files.
 * @param copies folders of the build by their names there
 */
async function followGuide(copies: Record<string, string> = {}): Promise<void> {
  await page.goto(pathToFileURL(join(dist, 'pelori/demo/index.html')).href);
  const examples = new Map(
    await page
      .locator('[data-file]')
      .evaluateAll((all) => all.map((element) => [element.getAttribute('data-file'), element.textContent])),
  );
  await page.route('**/site/**', (route) => {
    const [, file = ''] = new URL(route.request().url()).pathname.split('/site/');
    const folder = Object.keys(copies).find((name) => file.startsWith(`${name}/`));
    if (folder) return route.fulfill({ path: join(dist, file.replace(folder, copies[folder] as string)) });
    const contentType = file.endsWith('.js') ? 'text/javascript' : 'text/html';
    return route.fulfill({ contentType, body: examples.get(file) ?? '' });
  });
}

/** Shows one row of the table of SCADA controllers; gives what puts another in its place. */
function answerControllers(...cells: object[]): (...cells: object[]) => void {
  const update = (cells: object[]) => {
    const updateInfo = JSON.stringify({ totalRows: 16, rows: [{ index: 0, completeData: true, cells }] });
    return AnyUtils.packAny('kyv.CursorUpdate', CursorUpdate.encode({ cursorId: 'controllers', updateInfo }));
  };
  const updates = new BehaviorSubject(update(cells));
  server.answer('ScadaController::CreateTableCursor::CreateCursorRequest', () => updates);
  return (...cells) => updates.next(update(cells));
}

const BAD = 0x208;
const cell = (param: string, data: string | number, point = 'RTU1', quality = 0x3c0) => ({
  source: { point, param, quality, presentationType: 0, value: { data } },
});

test("a site's own page shows the summary of its SCADA controllers", async () => {
  await followGuide();
  answerControllers(cell('NAME', 'North'), cell('LOAD', 12.5), { source: { mostImportantAlarm: 0x530 } });
  await page.goto(`${server.url}/site/controllers.html`);
  await page.getByRole('heading', { name: 'Controllers' }).waitFor();
  await page.getByRole('row', { name: 'North 12.50' }).waitFor();
  await page.locator('zk-alarmicon .blinkon[*|href^="#"]').waitFor();
  const name = page.getByRole('textbox').first();
  await name.fill('South');
  await name.press('Enter');
  await page.getByRole('alert').getByText('Name of RTU1: South').waitFor();
  await page.getByRole('button', { name: 'Next' }).click();
  await expect
    .poll(() => server.requests.at(-1)?.topic)
    .toBe('ScadaController::UpdateTableCursor::UpdateCursorRequest');
  expect(failures).toEqual([]);
});

test("a site's own elements work from the folder in which the station finds them", async () => {
  const elementTypes = ['pumpspeed', 'pump-lamp', 'pumpmode', 'tanklevel'];
  await followGuide({
    'shapes/pump-lamp': 'pelori/shapes/extLed',
    'shapes/pumpmode': 'pelori/shapes/extCheckedAlpha',
  });
  await enterHost(
    'hosts/station/StationDouble.ts',
    `; const { files } = new host.StationDouble().install();
    for (const name of ${JSON.stringify(elementTypes)}) {
      const path = '\\shapes\\' + name + '\\main.js';
      files[path.slice(1)] = location.origin + '\\site' + path;
    }`.replaceAll('\\', '\\\\'),
  );
  const columnDefinition = elementTypes.map((elementType) => ({ name: elementType, elementType }));
  const def = JSON.stringify({
    viewContext: { pointName: 'Site', pointType: 'Asset', viewName: 'summary' },
    pageParts: [{ type: 'tabular', name: 'RTU_TABLE', expanded: true, columnDefinition }],
  });
  server.answer('EquipmentManager::GetViewDefinition::ViewDefOptions', () =>
    of(AnyUtils.packAny('kyv.ViewDefinition', ViewDefinition.encode({ id: 'Site', def }))),
  );
  const cellsOf = (point: string, state: string) => [
    cell('SP', 90, point),
    cell('STATE', state),
    { check: cell('AUTO', 1), alpha: cell('PV', 5) },
    cell('LEVEL', 45),
  ];
  const showRow = answerControllers(...cellsOf('Pump1', 'Failed'));
  await page.goto(`${server.url}/station/`);
  const row = page.getByRole('row', { name: 'High' });
  await row.waitFor();
  await row.getByText('Failed').waitFor();
  await row.getByRole('checkbox', { checked: true }).waitFor();
  await expect
    .poll(() => row.locator('.extLedIcon').evaluate((lamp: HTMLImageElement) => lamp.naturalWidth))
    .toBeGreaterThan(0);
  await row.getByRole('img', { name: '45 normal' }).waitFor();

  const speed = row.getByRole('textbox').first();
  await speed.fill('85');
  await speed.press('Enter');
  const refusal = row.getByText('85 is more than 80');
  await refusal.waitFor();
  showRow(...cellsOf('Pump1', 'Offline'));
  await row.getByText('Offline').waitFor();
  expect(await refusal.isVisible()).toBe(true);
  showRow(...cellsOf('Pump2', 'Offline'));
  await refusal.waitFor({ state: 'detached' });
  showRow(cell('SP', 90, 'Pump2', BAD));
  const outline = () => row.getByText('High').evaluate((text) => getComputedStyle(text).outlineStyle);
  await expect.poll(outline).toBe('dashed');
  expect(failures).toEqual([]);
});

test("a page's own template goes before the product's, and the guide knows them all", async () => {
  await followGuide();
  const known = await page.locator('details td:last-child code, details + p + table code').allTextContents();
  const body = await readFile(`${dist}/displays/sysEquipment.html`, 'utf8');
  const example = await page.locator('[data-file="framedValues.html"]').textContent();
  await page.route('**/station/point/*', (route) =>
    route.fulfill({ contentType: 'text/html', body: body.replace(/<body.*?>/, (start) => start + example) }),
  );
  await page.goto(`${server.url}/station/point/Well01?view=trend`);
  await page.locator('zk-limits-trend canvas').first().waitFor();
  const files = await readdir(`${dist}/pelori/shapes`, { recursive: true });
  const shapes = files.filter((file) => /main-.*\.js$/.test(file));
  const used: string[] = await page.evaluate(`Promise.all(
    ${JSON.stringify(shapes)}.map((file) => import('${DIST_ADDRESS}/pelori/shapes/' + file)),
  ).then((shapes) => [
    ...Array.from(document.querySelectorAll('script[type="text/html"]'), ({ id }) => id),
    ...shapes.flatMap((shape) => Object.keys(shape.default.getViewTemplates())),
  ])`);
  expect(used.filter((id) => !known.includes(id))).toEqual([]);
  await page.goto(`${server.url}/station/point/Well01`);
  await page.locator('[style="outline: 1px dotted"]').getByRole('textbox', { name: 'Set Point' }).waitFor();
});

test('a page without an import map feeds a trend, and loads the utilities', async () => {
  await followGuide();
  await enterHost('hosts/trend/TrendDataObjectDouble.ts', '; globalThis.host = host;');
  await page.route('**/site/trendData.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `export const trendData = new host.TrendDataObjectDouble();
        trendData.start = (trend) => {
          trendData.attach(trend);
          trend.ResolveDelayedBinding();
        };`,
    }),
  );
  await page.goto(`${server.url}/site/trend.html`);
  await page.getByRole('row', { name: 'Reactor temperature' }).waitFor();
  await page.addScriptTag({ type: 'module', url: '/site/trendScript.js' });
  await expect
    .poll(() => page.evaluate("document.querySelector('zk-limits-trend').traces.trace(0)?.getYAxisScale()"))
    .toEqual([0, 250]);

  await page.goto(`${server.url}/site/utilities.html`);
  await page.getByText('Drag').hover();
  await page.mouse.down();
  await page.mouse.move(300, 200);
  await page.mouse.up();
  expect((await page.locator('#panel').boundingBox())?.x).toBeGreaterThan(100);
  expect(await page.evaluate("SorvikTsLocalStorage.get('visits', 0)")).toBe(1);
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
