import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright';
import { build } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
// biome-ignore lint/style/noRestrictedImports: the scripts are no room
import { findChromium } from '../scripts/chromium.js';

let dist: string;
let browser: Browser;
let server: StationServer;
let page: Page;

beforeAll(async () => {
  dist = await mkdtemp(join(tmpdir(), 'displays-'));
  await build({ logLevel: 'warn', build: { outDir: dist, emptyOutDir: true } });
  browser = await chromium.launch({ executablePath: findChromium() });
}, 60_000);
vi.setConfig({ testTimeout: 30_000 });
afterAll(async () => {
  await browser?.close();
  await rm(dist, { recursive: true, force: true });
});

beforeEach(async () => {
  server = await StationServer.start({ port: 0, dist });
  page = await browser.newPage();
});
afterEach(async () => {
  await page.close();
  await server.stop();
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

  server = await StationServer.start({ port: Number(new URL(url).port), dist });
  // The page tries every 10 s.
  await page.clock.fastForward(10_000);
  await notice().getByText('Connection').waitFor({ state: 'detached' });
  await expect.poll(looksOld).toBe(false);
  const value = await flow.textContent();
  await expect.poll(() => flow.textContent(), { timeout: 10_000 }).not.toBe(value);
});
