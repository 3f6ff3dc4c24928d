/*
 * Drives the displays of a station through its console page with Playwright, by mouse, keyboard
 * and touch panel. Before each test the console is loaded again and `display` is pointed at the
 * window that isn't hidden. The small helpers press buttons and wait for tabs, rows or messages,
 * so an expectation that isn't met mostly ends as a timeout in a helper and not as a failed
 * `expect`. The tests share one `displays`: one that changes a list works on a copy, or on a list
 * that no other test selects.
 */
import type { FrameLocator, Locator, Page } from 'playwright';
import { beforeEach, expect, test } from 'vitest';
import { openDisplays } from './openDisplays.ts';
import { refuseOnce } from './refuseOnce.ts';

const displays = openDisplays({ inStation: true });
let page: Page;
/** The display in the station's present window. */
let display: FrameLocator;

beforeEach(async () => {
  page = displays.page;
  await page.goto(`${displays.server.url}/station/console`);
  // A locator is resolved anew at each use, so after a navigation this one finds whichever window
  // is visible by then. `lists`, `pane` and the other locators derived from it move along in the
  // same way.
  display = page.frameLocator('#windows > iframe:not(.isHidden)');
  await display.getByRole('link', { name: 'Well 0' }).waitFor();
});

/**
 * Without `where` only the station's own page is searched, not the frames in it: `press('Back')`
 * is the station's button, `press('Save List', display)` one of the display. The exact name keeps
 * "Save" from matching "Save List".
 */
const press = (name: string, where: Page | FrameLocator = page) =>
  where.getByRole('button', { name, exact: true }).click();
/**
 * Waits until the tab with this title is the selected one, so it also serves as the pause after a
 * navigation.
 */
const shows = (title: string) => page.getByRole('tab', { name: title, selected: true }).waitFor();
/**
 * The name may be just a part of the row's text, so several rows can match; `first` is needed
 * because Playwright refuses to wait for an ambiguous locator.
 */
const row = (name: string) => display.getByRole('row', { name }).first();

/** On the touch panel. A press at once would be the second half of a double click, which opens nothing. */
async function pressLink(name: string): Promise<void> {
  await page.waitForTimeout(400);
  const panel = page.frameLocator('#touchPanel > iframe');
  // An alarm is part of a button's name.
  await panel.getByRole('button', { name: new RegExp(`${name}$`) }).click();
}

/** Drags an element by its middle, with the mouse, to the right. */
async function drag(element: Locator, distance: number): Promise<void> {
  // The box is measured from the page's top left corner even for an element inside a frame, which
  // is what `page.mouse` expects. An element that isn't visible has no box, and the destructuring
  // throws. A negative distance drags to the left.
  const { x, y, width, height } = (await element.boundingBox()) as DOMRect;
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  // Intermediate moves, 20 px apart for a distance of 100, let the page see a drag and not one
  // jump.
  await page.mouse.move(x + width / 2 + distance, y + height / 2, { steps: 5 });
  await page.mouse.up();
}

/** What the station says to its operator. */
const message = (text: string) => page.getByRole('status').getByText(text, { exact: true }).waitFor();

test('an operator keeps a list, looks closer at a well and finds the way back', async () => {
  await press('Assets', display);
  await press('Select a List', display);
  const lists = display.getByRole('combobox', { name: 'Select a List' });
  await lists.selectOption('My Week');
  await shows('My Week: Summary');
  await row('Well 5').waitFor();
  await display.getByRole('checkbox', { name: 'Well 1', exact: true }).click();
  await row('Well 1').waitFor();
  await press('Save List', display);
  await message('My Week saved');
  await shows('My Week: Summary');

  // Clicking a value in the row, unlike the link with the well's name, opens a popup of the
  // station over the display.
  await row('Well 5').getByText('E3M3').first().click();
  const popup = page.getByRole('dialog', { name: 'Well05' });
  await popup.locator('iframe').contentFrame().getByRole('heading', { name: 'Well 5' }).waitFor();
  await press('Close');

  // The time origin is fixed when a document loads. As long as it stays the same, the window was
  // kept and not loaded again.
  const loadTime = () => display.locator('body').evaluate(() => performance.timeOrigin);
  const loaded = await loadTime();
  await display.getByRole('link', { name: 'Well 5', exact: true }).click();
  await shows('Well 5: Detail');
  await press('Back');
  await row('Well 1').waitFor();
  const pane = display.locator('#pinPane');
  const width = async () => (await pane.boundingBox())?.width ?? 0;
  const before = await width();
  await drag(display.locator('.splitterVertical'), 100);
  const chosen = await width();
  // The pane has to follow the splitter's 100 px, with 10 px left for rounding and snapping.
  expect(chosen).toBeGreaterThan(before + 90);
  await press('Forward');
  await shows('Well 5: Detail');
  await press('Back');
  await row('Well 1').waitFor();
  // After Back, Forward and Back the list is the very document from before, with the pane as wide
  // as the operator made it. Waiting for the row first matters, as the width would otherwise be
  // taken from the window being left.
  expect([await width(), await loadTime()]).toEqual([chosen, loaded]);

  await press('Delete List', display);
  await page.getByRole('alertdialog', { name: 'Delete List: My Week' }).waitFor();
  await press('Yes');
  await message('My Week deleted');
  await shows('Assets: Summary');
});

test('the keyboard goes on in the lists that it opens, and where they were once it closes them', async () => {
  const button = (name: string) => display.getByRole('button', { name, exact: true });
  // Waits until the element itself has the focus; focus on something inside it or around it
  // doesn't count.
  const hasFocus = (element: Locator) => element.and(display.locator(':focus')).waitFor();
  await button('Assets').press('Enter');
  await button('Select a List').press('Enter');
  await hasFocus(display.getByRole('combobox', { name: 'Select a List' }));
  const search = display.getByRole('searchbox', { name: 'Search' });
  await search.fill('Well 1');
  await button('Clear search').press('Enter');
  await hasFocus(search);
  await button('Close').press('Enter');
  await hasFocus(button('Assets'));
});

test('a copied list holds the same equipment, also under another name', async () => {
  await press('Assets', display);
  await press('Select a List', display);
  const lists = display.getByRole('combobox', { name: 'Select a List' });
  await lists.selectOption('My Day');
  // The second pair renames the list that the first one has created, so the order matters and My
  // Day itself stays as it was.
  for (const [button, name] of [
    ['Copy List', 'Night'],
    ['Edit List', 'Storm'],
  ] as const) {
    await press(button, display);
    // The keys go to whatever has the focus, so this also relies on the button having moved it to
    // the field for the name.
    await page.keyboard.type(name);
    await page.keyboard.press('Enter');
    await shows(`${name}: Summary`);
    await row('Well 20').waitFor();
  }
  // The old name has to vanish from the choices: editing renames the copy and doesn't add another
  // list.
  await lists.locator('option', { hasText: 'Night' }).waitFor({ state: 'detached' });
});

test('every way back to a list that was edited since leads to what it has become', async () => {
  await press('Assets', display);
  await press('Select a List', display);
  const lists = display.getByRole('combobox', { name: 'Select a List' });
  await lists.selectOption('My Day');
  const giveName = async (button: string, name: string) => {
    await press(button, display);
    await page.keyboard.type(name);
    await page.keyboard.press('Enter');
    await shows(`${name}: Summary`);
  };
  // The other tests need the list itself.
  await giveName('Copy List', 'Calm');
  await display.getByRole('link', { name: 'Well 20', exact: true }).click();
  await shows('Well 20: Detail');
  await press('Return to [Root Asset : All Equipment]', display);
  await shows('Assets: Summary');
  await lists.selectOption('Calm');
  await shows('Calm: Summary');
  // From here on the history still holds entries made while the list was called Calm.
  await giveName('Edit List', 'Wind');

  await press('Back');
  // The button keeps the name that the list had when it was made, yet has to lead to the renamed
  // list.
  await press('Return to [Calm: Summary]', display);
  await row('Well 20').waitFor();
  await press('Back');
  await shows('Well 20: Detail');
  await press('Back');
  await row('Well 20').waitFor();
  expect(await lists.locator('option:checked').textContent()).toBe('Wind');
});

test('the touch panel opens displays, and a swipe takes a favourite away', async () => {
  const problems: string[] = [];
  // `ok` holds for a status from 200 to 299; the address of any other response is noted. Listening
  // starts after the first display is up, so its loading isn't judged.
  page.on('response', (response) => response.ok() || problems.push(response.url()));
  page.on('console', (message) => {
    // The `^` belongs to the first alternative only; `_restoreState` may stand anywhere in the
    // text.
    const isExpected = /^Lit is in dev mode|_restoreState/.test(message.text());
    if (['error', 'warning'].includes(message.type()) && !isExpected) problems.push(message.text());
  });
  await press('Touch panel');
  const panel = page.frameLocator('#touchPanel > iframe');
  await pressLink('Oil and Gas');
  await shows('Oil and Gas: Summary');
  await pressLink('Well 3');
  await shows('Well 3: Detail');
  await pressLink('Save');
  await pressLink('Back');
  await pressLink('Favourites');
  const favourite = panel.getByRole('button', { name: 'Well 3', exact: true });
  await drag(favourite, -100);
  // A swipe of 100 px is too short to remove the favourite. The next drag measures its box, so the
  // row must have come to rest first.
  await expect.poll(() => favourite.evaluate((row) => row.getAnimations().length)).toBe(0);
  expect(await favourite.isVisible()).toBe(true);
  await drag(favourite, -250);
  await panel.getByText('No items').waitFor();
  // The swipe was no press.
  await shows('Well 3: Detail');
  expect(problems).toEqual([]);
});

test('Back goes where it says, also from a page that still waits for the server', async () => {
  await display.getByRole('link', { name: 'Well 5', exact: true }).click();
  await shows('Well 5: Detail');
  // The promise's executor runs at once, so `answer` is the real resolver before the route can
  // hold a request. After it is called, later requests pass without delay.
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route('**/auth/sessioninfo', (route) => isAnswered.then(() => route.continue()));
  // A page loads itself anew after a lost connection.
  await page.evaluate('station.current.page.location.replace(station.current.url)');
  // Proves that the page is still held up when Back is pressed. Answering before Back would test
  // an ordinary navigation.
  await display.getByText('Asking the server…').waitFor();
  await press('Back');
  answer();
  await shows('Assets: Summary');
  await row('Well 0').waitFor();
  // The reload replaced its entry and added none, so one step forward is the well again, now with
  // its data.
  await press('Forward');
  await shows('Well 5: Detail');
  await row('Gas Flow Rate').waitFor();
});

test('a display lives on when calls of its host fail', async () => {
  // The getters throw as soon as a member is read, even before it could be called. `enter` has to
  // be wrapped before `openTab`, since only pages that enter afterwards get the failing host.
  await page.evaluate(`{
    const { enter } = station;
    const fail = { get() { throw new Error('Out of order') } };
    station.enter = (page) => {
      enter.call(station, page);
      const { external } = page;
      for (const [host, members] of [
        [external, ['TranslateString', 'FindFile', 'SecurityLevel', 'UpdateDisplayState']],
        [external.application, ['ColorTheme', 'environment']],
        [external.FrameworkServices, ['CanPerformInternalNavigation']],
        [external.SilverlightServices, ['GetLogger']],
      ]) for (const member of members) Object.defineProperty(host, member, fail);
    };
    station.openTab();
  }`);
  await display.getByRole('link', { name: 'Well 1', exact: true }).click();
  await row('Gas Flow Rate').waitFor();
  await press('Trend', display);
  await display.locator('zk-limits-trend canvas').first().waitFor();
  await display.getByRole('button', { name: 'Return to [Root Asset' }).click();
  await display.getByRole('link', { name: 'Well 0' }).waitFor();
});

test('a station that refuses the first call of each member of its host costs no more than that call', async () => {
  const errors: Error[] = [];
  page.on('pageerror', (error) => errors.push(error));
  // Playwright sends the function to the page as source text, so `refuseOnce` can't use anything
  // from its module's scope.
  await page.evaluate(refuseOnce, [
    // Without these a page has no scripts, or writes its log elsewhere.
    'FrameworkServices.ScriptBasePath',
    'SilverlightServices.GetLogger',
    'application.environment',
    // Without this the list pane is closed in the next display.
    'application.Dictionary.Add',
  ]);
  await page.evaluate('station.openTab()');
  await shows('Assets: Summary');
  await press('Assets', display);
  await press('Select a List', display);
  await display.getByRole('combobox', { name: 'Select a List' }).selectOption('My Day');
  await shows('My Day: Summary');
  await press('Save List', display);
  await message('My Day saved');
  await press('Copy List', display);
  await page.keyboard.type('Rain');
  await page.keyboard.press('Enter');
  await message('Rain copied');
  await display.getByRole('link', { name: 'Well 20', exact: true }).click();
  await press('Trend', display);
  await display.locator('zk-limits-trend canvas').first().waitFor();

  await press('Touch panel');
  const panel = page.frameLocator('#touchPanel > iframe');
  // The alarm comes before the link's name, which is why `pressLink` matches the end of a name
  // only.
  await panel.getByRole('button', { name: /alarm.*Oil and Gas/ }).waitFor();
  await pressLink('Oil and Gas');
  await pressLink('Well 3');
  await shows('Well 3: Detail');
  // The station refuses to tell the display, then to keep it.
  for (const _ of ['definition', 'list', 'neither']) await pressLink('Save');
  await pressLink('Back');
  await pressLink('Favourites');
  await panel.getByRole('button', { name: /Well 3$/ }).waitFor();
  // Guards the test itself: if hardly anything had been refused, all the steps above would pass
  // without showing anything.
  expect(await page.evaluate('station.refused.size')).toBeGreaterThan(15);
  expect(errors).toEqual([]);
});
