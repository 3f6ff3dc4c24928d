/*
 * Checks the notification element in a real browser page: the events it fires, which of its
 * actions become links, and what its attributes do to its class and controls. Tests set attributes
 * through one helper, which hands back the banner once it is drawn.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { NotificationElement } from './NotificationElement.ts';

// The role and text queries search the whole page, so a banner left behind would be found by the
// next test.
afterEach(() => document.body.replaceChildren());

async function place(attributes: Record<string, string>): Promise<NotificationElement> {
  NotificationElement.register();
  const banner = document.createElement('zk-notification') as NotificationElement;
  for (const [name, value] of Object.entries(attributes)) banner.setAttribute(name, value);
  document.body.append(banner);
  // Lit renders asynchronously; without this wait the banner would still be empty when a test
  // looks into it.
  await banner.updateComplete;
  return banner;
}

test('it tells what its reader chose and stays', async () => {
  const banner = await place({
    type: 'critical',
    isclosable: 'true',
    title: '<b>Lost</b>',
    actions: JSON.stringify([
      { name: 'continue', title: 'Continue' },
      { name: 'help', title: 'Help', url: 'https://plant.example/help' },
      { name: 'run', title: 'Run', url: ' java\nscript:top.hacked=1' },
    ]),
  });
  const heard = vi.fn();
  for (const name of ['closed', 'action']) {
    banner.addEventListener(name, (event) => heard(name, (event as CustomEvent).detail));
  }
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  // The second entry also proves that the banner outlives "closed": its action button could still
  // be clicked afterwards.
  expect(heard.mock.calls).toEqual([
    ['closed', null],
    ['action', 'continue'],
  ]);
  // Markup in a title has to show up as literal text, tags included.
  await expect.element(page.getByText('<b>Lost</b>')).toBeVisible();
  // URL parsing drops the leading space and the newline, so the address of "Run" has the
  // javascript: scheme. It stays plain text, and "Help" is the one link.
  expect(
    page
      .getByRole('link')
      .elements()
      .map((link) => link.textContent),
  ).toEqual(['Help']);
  await expect.element(page.getByText('Run')).toBeVisible();
});

test('a page that was opened from files may lead to another', async () => {
  const base = document.head.appendChild(document.createElement('base'));
  base.href = 'file:///C:/Displays/sysEquipment.htm';
  await place({ actions: JSON.stringify([{ name: 'help', title: 'Help', url: 'help.htm' }]) });
  expect(page.getByRole('link').elements()).toHaveLength(1);
  // The base sits in the head, which the cleanup after each test doesn't empty; left there it
  // would change how later addresses resolve.
  base.remove();
});

// A type that isn't known leaves the bare class with its trailing space. An empty `isclosable`
// counts as false, and an empty list of actions draws no row for them.
test.each([
  { attributes: {}, className: 'notification information' },
  { attributes: { type: 'other', isclosable: 'false' }, className: 'notification ' },
  { attributes: { type: 'success', isclosable: '', actions: '[]' }, className: 'notification success' },
])('$attributes', async ({ attributes, className }) => {
  const banner = await place(attributes as Record<string, string>);
  expect(banner.firstElementChild?.className).toBe(className);
  expect(banner.querySelector('button, .actions')).toBeNull();
});
