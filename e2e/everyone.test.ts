import { expect, test } from 'vitest';
import { findMisread } from './findMisread.ts';
import { findObstacles } from './findObstacles.ts';
import { openDisplays } from './openDisplays.ts';
import { SECTION_COUNT, siteDisplay } from './siteDisplay.ts';

const displays = openDisplays({ inStation: true });

test('everyone can read and use the displays', async () => {
  const { page, server } = displays;
  await page.goto(`${server.url}/station/console`);
  const display = page.frameLocator('#windows > iframe:not(.isHidden)');
  const press = (name: string) => display.getByRole('button', { name, exact: true }).click();
  await display.getByRole('link', { name: 'Well 0' }).waitFor();
  await page.getByRole('button', { name: 'Touch panel' }).click();
  await page.frameLocator('#touchPanel > iframe').getByText('Favourites').waitFor();
  const found = await findObstacles(page, 'summary and touch panel');
  await page.getByRole('button', { name: 'Touch panel' }).click();

  await press('Assets');
  await press('Select a List');
  await press('New List');
  await display.getByRole('dialog').waitFor();
  found.push(...(await findObstacles(page, 'list dialog')));
  await page.keyboard.press('Escape');

  await press('Alarms');
  await display.getByText('Gas flow of Well').first().waitFor();
  found.push(...(await findObstacles(page, 'alarms')));

  await press('Summary');
  await display.getByRole('link', { name: 'Well 1', exact: true }).click();
  await display.getByRole('rowheader', { name: 'Gas Flow Rate' }).waitFor();
  server.play({ answers: { 'PointData::WritePointData::WritePointRequest': [] } });
  const setPoint = display.getByRole('row', { name: 'Set Point' }).getByRole('textbox');
  await setPoint.fill('75');
  await setPoint.press('Enter');
  found.push(...(await findObstacles(page, 'equipment with a value on its way')));

  await press('Trend');
  await display.getByText('1 hour period').waitFor();
  found.push(...(await findObstacles(page, 'trend')));
  expect(found).toEqual([]);
});

test.each([
  ['tabular', '100%', [1280, 700, 360]],
  ['card', '100%', [1280, 700, 360]],
  ['parameters', '100%', [1280, 700, 360]],
  ['parameters', '200%', [360]],
] as const)(
  "the numbers of a site's own display can be read whole on every device: %s, with text at %s",
  async (sectionType, textSize, widths) => {
    const { page, server } = displays;
    server.play(siteDisplay(sectionType));
    await page.goto(`${server.url}/station/`);
    await page.addStyleTag({ content: `:root { font-size: ${textSize} }` });
    const sections = page.locator('section:has(zk-alpha .value:not(:empty))');
    await expect.poll(() => sections.count()).toBe(SECTION_COUNT);
    for (const width of widths) {
      // Only what is in the window can be looked at.
      await page.setViewportSize({ width, height: 20_000 });
      await expect.poll(() => findMisread(page), { message: `misread at ${width} px` }).toEqual([]);
    }
  },
);
