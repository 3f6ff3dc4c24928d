import { createRequire } from 'node:module';
import type axe from 'axe-core';
import type { Page } from 'playwright';

const AXE = createRequire(import.meta.url).resolve('axe-core/axe.min.js');
const WIDTHS = { desk: 1280, phone: 390 };

/** What keeps people from reading or using a page and the frames in it, on a desk and on a phone. */
export async function findObstacles(page: Page, name: string): Promise<string[]> {
  const found: string[] = [];
  await Promise.all(page.frames().map((frame) => frame.addScriptTag({ path: AXE })));
  for (const [place, width] of Object.entries(WIDTHS).reverse()) {
    await page.setViewportSize({ width, height: 844 });
    const { violations } = await page.evaluate(() =>
      (globalThis as unknown as { axe: typeof axe }).axe.run({ resultTypes: ['violations'] }),
    );
    for (const { id, impact, nodes } of violations) {
      if (impact !== 'serious' && impact !== 'critical') continue;
      found.push(
        ...nodes.map(({ target, html }) => `${name}, ${place}: ${id} at ${target.join(' ')}: ${html}`),
      );
    }
  }
  return found;
}
