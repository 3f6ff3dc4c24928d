import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright';
import { build } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
// biome-ignore lint/style/noRestrictedImports: the scripts are no room
import { findChromium } from '../scripts/chromium.js';

/** What a journey begins with; it may start the server again. */
export interface Journey {
  dist: string;
  server: StationServer;
  page: Page;
}

/** Builds the displays for the tests of a file, and gives each a server and a page of its own. */
export function openDisplays(): Journey {
  const journey = {} as Journey;
  let browser: Browser;
  beforeAll(async () => {
    journey.dist = await mkdtemp(join(tmpdir(), 'displays-'));
    await build({ logLevel: 'warn', build: { outDir: journey.dist, emptyOutDir: true } });
    browser = await chromium.launch({ executablePath: findChromium() });
  });
  afterAll(async () => {
    await browser?.close();
    await rm(journey.dist, { recursive: true, force: true });
  });
  beforeEach(async () => {
    journey.server = await StationServer.start({ port: 0, dist: journey.dist });
    journey.page = await browser.newPage();
  });
  afterEach(async () => {
    await journey.page.close();
    await journey.server.stop();
  });
  return journey;
}
