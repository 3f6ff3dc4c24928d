import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { chromium } from 'playwright';
import { findChromium } from './chromium.js';
import { PICTURES } from './pictures.js';

/** As in theme.css. */
const THEMES = {
  dark: { ink: '#a8b0b6', critical: '#f4574b', important: '#eba06f', blue: '#45a8ea', orange: '#f58d4d' },
  light: { ink: '#42494f', critical: '#b3201a', important: '#855c00', blue: '#1272b2', orange: '#bd571a' },
};
/** Pixels of a PNG for each unit of the drawing: sharp on a zoomed page, too. */
const PNG_SCALE = 4;

// Draws "scripts/pictures.js" for both themes. The results are kept in the repository, since a build has no browser.
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage({ deviceScaleFactor: PNG_SCALE });
for (const [theme, colours] of Object.entries(THEMES)) {
  for (const [name, drawing] of Object.entries(PICTURES)) {
    const file = join('src/pelori/res', theme, name);
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24" fill="none" stroke="{ink}" stroke-width="1.75" stroke-linecap="round" stroke-linejoin="round">${drawing}</svg>\n`;
    const picture = svg.replace(/\{(\w+)\}/g, (_, colour) => colours[colour]);
    await mkdir(dirname(file), { recursive: true });
    if (name.endsWith('.svg')) {
      await writeFile(file, picture);
      continue;
    }
    await page.setContent(picture);
    await page.locator('svg').screenshot({ path: file, omitBackground: true });
  }
}
await browser.close();
