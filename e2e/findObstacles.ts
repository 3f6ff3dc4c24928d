import { createRequire } from 'node:module';
import type axe from 'axe-core';
import type { Page } from 'playwright';

const AXE = createRequire(import.meta.url).resolve('axe-core/axe.min.js');
const WIDTHS = { phone: 390, desk: 1280 };
/** Only the contrasts differ between the themes. */
const THEMES: Readonly<Record<string, axe.RunOptions>> = {
  light: { runOnly: ['color-contrast'] },
  dark: {},
};

/** What keeps people from reading or using a page and the frames in it, on a phone and on a desk, in both themes. */
export async function findObstacles(page: Page, name: string): Promise<string[]> {
  const found: string[] = [];
  const frames = page.frames();
  await Promise.all(frames.map((frame) => frame.addScriptTag({ path: AXE })));
  for (const [place, width] of Object.entries(WIDTHS)) {
    await page.setViewportSize({ width, height: 844 });
    for (const [theme, options] of Object.entries(THEMES)) {
      await Promise.all(frames.map((frame) => frame.evaluate(wear, theme)));
      const { violations } = await page.evaluate(
        (options) => (globalThis as unknown as { axe: typeof axe }).axe.run(options),
        { ...options, resultTypes: ['violations'] } satisfies axe.RunOptions,
      );
      for (const { id, impact, nodes } of violations) {
        if (impact !== 'serious' && impact !== 'critical') continue;
        const where = `${name}, ${theme}, ${place}`;
        found.push(...nodes.map(({ target, html }) => `${where}: ${id} at ${target.join(' ')}: ${html}`));
      }
    }
  }
  return found;
}

function wear(theme: string): void {
  document.documentElement.dataset.theme = theme;
}
