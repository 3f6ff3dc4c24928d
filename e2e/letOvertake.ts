import type { Page } from 'playwright';

/** Long enough for what a press asks for to leave, and for its answer to be shown. */
const PAUSE_MS = 400;

/** From now on, the first of each three requests reaches the server last. Gives what ends this. */
export async function letOvertake(page: Page): Promise<() => Promise<void>> {
  let count = 0;
  let letGo = () => {};
  await page.route('**/SendOne', async (route) => {
    const place = count++ % 3;
    const letFirstGo = letGo;
    if (place === 0) {
      await new Promise<void>((resolve) => {
        letGo = resolve;
      });
    }
    await route.continue();
    if (place < 2) return;
    await route.request().response();
    letFirstGo();
  });
  return async () => {
    await page.waitForTimeout(PAUSE_MS);
    const isOver = page.unrouteAll({ behavior: 'wait' });
    letGo();
    await isOver;
    await page.waitForTimeout(PAUSE_MS);
  };
}
