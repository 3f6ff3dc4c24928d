import type { Page, Request } from 'playwright';
import { beforeEach, expect, test } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
import { openDisplays } from './openDisplays.ts';

const displays = openDisplays();
let server: StationServer;
let page: Page;

beforeEach(() => {
  ({ server, page } = displays);
});

const notice = () => page.getByRole('alert').filter({ visible: true });
const row = (name: string) => page.getByRole('row', { name });

test('an operator finds a pump and changes its set point', async () => {
  await page.goto(`${server.url}/station/`);
  await page.getByRole('link', { name: 'PUMP-WG030-SUP001' }).click();
  const setPoint = row('Set Point').getByRole('textbox');
  await setPoint.fill('120');
  await setPoint.press('Enter');
  await notice().getByText('Set Point of pumpwg030sup001: 120 was not accepted').waitFor();
  expect(await setPoint.inputValue()).toBe('50.00');

  await setPoint.fill('75.5');
  await setPoint.press('Enter');
  await notice().getByText('not accepted').waitFor({ state: 'detached' });
  await page.reload();
  await expect.poll(() => setPoint.inputValue()).toBe('75.50');
});

test('a switch that is pressed in a table never goes back while the plant takes its time', async () => {
  await page.goto(`${server.url}/station/`);
  const running = row('Oven 0').locator('zk-checkbox');
  const states = await running.evaluateHandle((element) => {
    const seen: string[] = [];
    new MutationObserver(() => {
      const state = `${element.getAttribute('value')}${element.ariaBusy ? ', on its way' : ''}`;
      if (state !== seen.at(-1)) seen.push(state);
    }).observe(element, { attributeFilter: ['value', 'aria-busy'] });
    return seen;
  });
  await running.getByRole('checkbox', { checked: true }).press('Space');
  await page.getByRole('button', { name: 'Held: let the rows move again' }).click();
  await expect.poll(() => states.jsonValue()).toContain('false');
  expect(await states.jsonValue()).toEqual(['false, on its way', 'false']);
});

test('values look old while the server is away, and live on when it is back', async () => {
  await page.clock.install();
  await page.goto(`${server.url}/station/point/Well01`);
  const flow = row('Gas Flow Rate');
  const looksOld = () =>
    flow.evaluate((element) => getComputedStyle(element.closest('tbody') as Element).opacity !== '1');
  await flow.waitFor();
  await expect.poll(looksOld).toBe(false);

  const { url } = server;
  await server.stop();
  await notice().getByText('Connection to the server has been lost').waitFor();
  await expect.poll(looksOld).toBe(true);

  displays.server = await StationServer.start({
    port: Number(new URL(url).port),
    dist: displays.dist,
  });
  // The page tries every 10 s.
  await page.clock.fastForward(10_000);
  await notice().getByText('Connection').waitFor({ state: 'detached' });
  await expect.poll(looksOld).toBe(false);
  const value = await flow.textContent();
  await expect.poll(() => flow.textContent(), { timeout: 10_000 }).not.toBe(value);
});

test('what is typed while the server is away is not lost when it comes back, nor what has become of it', async () => {
  await page.clock.install();
  await page.goto(`${server.url}/station/point/Well01`);
  const setPoint = row('Set Point').getByRole('textbox');
  await setPoint.waitFor();
  await page.evaluate('window.isFirstPage = true');
  const isFirstPage = () => page.evaluate('window.isFirstPage === true');
  const { url } = server;
  await server.stop();
  await notice().getByText('Connection to the server has been lost').waitFor();
  await setPoint.fill('55');
  await setPoint.press('Enter');
  await notice().getByText('Set Point of Well01: 55 was not confirmed').waitFor();
  await setPoint.fill('65');

  displays.server = await StationServer.start({ port: Number(new URL(url).port), dist: displays.dist });
  await page.clock.runFor(30_000);
  expect([await setPoint.inputValue(), await isFirstPage()]).toEqual(['65', true]);
  await setPoint.press('Enter');
  await page.clock.runFor(1000);
  await expect.poll(isFirstPage).toBe(false);
  await notice().getByText('Set Point of Well01: 65 was not confirmed').waitFor();
  expect(await notice().getByText('55 was not confirmed').count()).toBe(0);
});

test('a page that was left without its scripts, by a server that went, is loaded anew when it is back', async () => {
  await page.clock.install();
  await page.route('**/lib/corvaneservices*.js', (route) => route.abort());
  await page.goto(`${server.url}/station/point/Well01`);
  await page.getByText('Asking the server…').waitFor();
  await page.route('**/station/point/**', (route) => route.fulfill({ status: 503 }));
  await page.clock.runFor(60_000);
  await page.unrouteAll();
  await page.clock.runFor(60_000);
  await row('Gas Flow Rate').waitFor();
});

test('a page asks for its session while its scripts are still on their way, and only once', async () => {
  const isSession = (request: Request) => request.url().endsWith('/sessioninfo');
  const questions: Request[] = [];
  page.on('request', (request) => isSession(request) && questions.push(request));
  const isAsked = page.waitForEvent('request', isSession);
  await page.route('**/*.js', (route) => isAsked.then(() => route.continue()));
  await page.goto(`${server.url}/station/`);
  await page.getByRole('link', { name: 'PUMP-WG030-SUP001' }).waitFor();
  expect(questions).toHaveLength(1);
});

test('a page whose first question for its session is never answered starts once the server is well', async () => {
  const serve = server['serve'].bind(server);
  const isHeld = new Promise<void>((resolve) => {
    server['serve'] = async (request, response) => {
      if (!request.url?.endsWith('/sessioninfo')) return serve(request, response);
      server['serve'] = serve;
      resolve();
    };
  });
  await page.clock.install();
  await page.goto(`${server.url}/station/`);
  await isHeld;
  // The page tries once a minute.
  await page.clock.fastForward(60_000);
  await row('Well 7').waitFor();
});

test('behind a gateway that sends the session on to another address of its own, an operator stays logged in', async () => {
  const serve = server['serve'].bind(server);
  const answered: string[] = [];
  server['serve'] = async (request, response) => {
    const { url = '' } = request;
    if (url.startsWith('/station/auth/')) {
      return void response.writeHead(302, { Location: `/gateway${url}` }).end();
    }
    request.url = url.replace('/gateway', '');
    if (url !== request.url) answered.push(request.url);
    return serve(request, response);
  };
  await page.goto(`${server.url}/station/`);
  await row('Well 7').waitFor();
  // Follows once the session has been extended.
  await expect.poll(() => answered).toContain('/station/auth/sessionstatus');
  expect(page.url()).toBe(`${server.url}/station/`);
});

test('an operator looks at the wells in alarm, one after the other', async () => {
  await page.goto(`${server.url}/station/`);
  const button = (name: string) => page.locator('#header').getByRole('button', { name });
  const heading = (text: string) => page.getByRole('heading', { level: 1 }).getByText(text).waitFor();
  await button('All Equipment').last().click();
  await page.locator('#filterMenu').getByRole('button', { name: 'In Alarm' }).first().click();
  await button('In Alarm').waitFor();
  await row('Well 8').waitFor({ state: 'detached' });
  await row('Well 7').getByRole('link').click();
  await heading('Well 7');
  await button('Pump').click();
  await expect.poll(() => button('Pump').getAttribute('aria-current')).toBe('page');

  await button('Display [Well 14]').click();
  await heading('Well 14');
  expect(await page.title()).toBe('Well 14: Pump');
  await button('Choose from the list').click();
  await button('Well 56').click();
  await heading('Well 56');
  await button('Return to [Assets: Summary]').click();
  await row('Well 7').waitFor();
  expect([await button('In Alarm').count(), await row('Well 8').count()]).toEqual([1, 0]);
});

test('an operator finds an asset and a list of equipment by keys', async () => {
  await page.goto(`${server.url}/station/`);
  const { keyboard } = page;
  const title = (text: string) => expect.poll(() => page.title()).toBe(`${text}: Summary`);
  const block = (name: string) => page.locator('#header').getByRole('button', { name });
  const tree = page.getByRole('tree').and(page.locator(':focus'));
  await title('Assets');
  await block('Assets').press('Enter');
  await tree.waitFor();
  await page.getByRole('treeitem', { name: 'Assets' }).waitFor();
  await keyboard.type('c');
  await page.getByRole('treeitem', { name: 'Calvessa' }).waitFor();
  await keyboard.press('Enter');
  await title('Calvessa');
  await page.getByRole('heading', { level: 1 }).and(page.locator(':focus')).waitFor();

  await block('Calvessa').press('Enter');
  await tree.waitFor();
  await keyboard.type('m');
  await page.getByRole('treeitem', { name: 'My Day' }).waitFor();
  await keyboard.press('Enter');
  await title('My Day');
  await row('Well 20').waitFor();
  // Only the station can tick the equipment of a list.
  expect(await page.getByRole('button', { name: 'Select a List' }).count()).toBe(0);
});

test('by keys, an alarm leads to the heading of its equipment', async () => {
  await page.goto(`${server.url}/station/`);
  await page.getByRole('button', { name: 'Alarms', exact: true }).press('Enter');
  await page.getByRole('button', { name: 'Gas flow of Well 7', exact: true }).first().press('Enter');
  await expect.poll(() => page.title()).toBe('Well 7: Detail');
  await page.getByRole('heading', { level: 1 }).and(page.locator(':focus')).waitFor({ timeout: 5000 });
});

test('what an operator copies are the texts, each value apart from its units', async () => {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.goto(`${server.url}/station/point/Well01`);
  await row('Gas Flow Rate').getByText('E3M3').waitFor();
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.press('ControlOrMeta+c');
  const text = await page.evaluate(() => navigator.clipboard.readText());
  expect(text).toMatch(/Gas Flow Rate\s+\d+\.\d\d E3M3\n/);
  expect(text).not.toContain('not found');
});

test('thirty looks at a trend leave nothing behind', async () => {
  await page.goto(`${server.url}/station/point/Well01`);
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Performance.enable');
  const count = async () => {
    await devTools.send('HeapProfiler.collectGarbage');
    const { metrics } = await devTools.send('Performance.getMetrics');
    const read = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN;
    return { nodes: read('Nodes'), listeners: read('JSEventListeners') };
  };
  const look = async () => {
    await page.getByRole('button', { name: 'Trend' }).click();
    await page.getByText('1 hour period').waitFor();
    await page.getByRole('button', { name: 'Detail' }).click();
    await page.getByText('1 hour period').waitFor({ state: 'detached' });
    await row('Start Counter').waitFor();
  };

  for (let looks = 0; looks < 2; looks++) await look();
  const first = await count();
  for (let looks = 0; looks < 28; looks++) await look();
  const last = await count();
  expect(last.nodes).toBeLessThan(first.nodes + 100);
  expect(last.listeners).toBeLessThan(first.listeners + 20);
});
