import type { FrameLocator, Page } from 'playwright';
import { expect, onTestFinished, test, vi } from 'vitest';
import { letOvertake } from './letOvertake.ts';
import { openDisplays } from './openDisplays.ts';

const displays = openDisplays({ inStation: true });

type Step = (display: FrameLocator) => Promise<unknown>;

const press =
  (role: 'button' | 'tab', name: string): Step =>
  (display) =>
    display.getByRole(role, { name, exact: true }).first().click();
const see =
  (text: string): Step =>
  (display) =>
    display.getByText(text).waitFor();
const choose =
  (list: string): Step =>
  (display) =>
    display.getByRole('combobox', { name: 'Select a List' }).selectOption(list);

const SORT = press('button', 'Gas Flow Rate E3M3');

test.each<{ name: string; before?: Step[]; presses: Step[] }>([
  {
    name: 'two tabs of the alarm list',
    before: [press('button', 'Alarms'), see('Shelved (3)')],
    presses: [press('tab', 'Shelved (3)'), press('tab', 'Acknowledged (13)')],
  },
  {
    name: 'a column and "hold the rows"',
    presses: [SORT, press('button', 'Moving: hold the rows in place')],
  },
  { name: 'a column and two pages', presses: [SORT, press('button', '3'), press('button', '2')] },
  {
    name: 'two lists of equipment',
    before: [press('button', 'Assets'), press('button', 'Select a List')],
    presses: [choose('My Day'), choose('My Week')],
  },
])('quick presses end alike when requests overtake each other: $name', async ({ before = [], presses }) => {
  const { browser, page, server } = displays;
  // Both pages are to show the same values.
  server.plant.now = () => 1_800_000_000;
  const open = async (page: Page) => {
    await page.goto(`${server.url}/station/console`);
    const display = page.frameLocator('#windows > iframe:not(.isHidden)');
    await display.getByRole('link', { name: 'Well 0' }).waitFor();
    for (const step of before) await step(display);
    return display;
  };
  const promptPage = await browser.newPage();
  onTestFinished(() => promptPage.close());
  const [prompt, late] = await Promise.all([open(promptPage), open(page)]);

  const endOvertaking = await letOvertake(page);
  for (const step of presses) await Promise.all([step(prompt), step(late)]);
  await endOvertaking();
  const read = (display: FrameLocator) => display.locator('body').ariaSnapshot();
  await vi.waitFor(async () => expect(await read(late)).toBe(await read(prompt)), 10_000);
});
