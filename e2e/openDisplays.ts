import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright';
import { build } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
// biome-ignore lint/style/noRestrictedImports: the scripts are no room
import { buildConsole } from '../scripts/buildPage.js';
// biome-ignore lint/style/noRestrictedImports: the scripts are no room
import { findChromium } from '../scripts/chromium.js';

/** What a journey begins with; it may start the server again. */
export interface Journey {
  dist: string;
  browser: Browser;
  server: StationServer;
  page: Page;
}

/**
 * Builds the displays for the tests of a file, and gives each a server and a page of its own. The build belongs to the
 * file, too: another one that runs at the same time would take it away from under the page.
 */
export function openDisplays({ inStation = false } = {}): Journey {
  const journey = {} as Journey;
  let folder: string;
  let tools: string;
  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), 'displays-'));
    journey.dist = join(folder, 'dist');
    tools = join(folder, 'tools');
    await build({ logLevel: 'warn', build: { outDir: journey.dist, emptyOutDir: true } });
    if (inStation) await buildConsole(tools);
    journey.browser = await chromium.launch({ executablePath: findChromium() });
  });
  afterAll(async () => {
    await journey.browser?.close();
    await rm(folder, { recursive: true, force: true });
  });
  beforeEach(async () => {
    journey.server = await StationServer.start({ port: 0, dist: journey.dist, tools });
    journey.page = await journey.browser.newPage();
  });
  afterEach(async () => {
    await journey.page.close();
    await journey.server.stop();
  });
  return journey;
}
