import { chromium } from 'playwright';
import { expect, test } from 'vitest';
import { StationServer } from '#hosts/server/StationServer.ts';
import { buildGallery } from './buildGallery.js';
import { findChromium } from './chromium.js';

test('the galleries show every element without an error', async () => {
  await buildGallery();
  const server = await StationServer.start({ port: 0 });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await browser.newPage();
    const failures: string[] = [];
    page.on('pageerror', (error) => failures.push(error.message));
    page.on('console', (message) => {
      if (message.type() === 'error') failures.push(message.text());
    });
    for (const address of ['', 'trend/index.html', 'limitstrend/index.html']) {
      await page.goto(`${server.url}/station/gallery/${address}`, { waitUntil: 'networkidle' });
      // Long enough for values to change and icons to blink.
      await page.waitForTimeout(1500);
      const elements = page.locator('figure > :first-child');
      expect(await elements.count()).toBeGreaterThan(0);
      const empty = await elements.evaluateAll((all) => all.filter((one) => !one.firstElementChild).length);
      expect(empty).toBe(0);
    }
    expect(failures).toEqual([]);
  } finally {
    await browser.close();
    await server.stop();
  }
}, 60_000);
