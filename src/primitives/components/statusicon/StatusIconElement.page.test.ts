/*
 * Draws one icon for each status and for two texts that are none, then compares accessible names
 * and drawings.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Status } from '#primitives/interfaces/IStatusIcon.ts';
import { StatusIconElement } from './StatusIconElement.ts';

afterEach(() => document.body.replaceChildren());

test('each status has its own drawing and name, any other text none', async () => {
  StatusIconElement.register();
  const icons = [...Object.values(Status), 'OK', null].map((status) => {
    const icon = document.createElement('zk-statusicon') as StatusIconElement;
    icon.status = status;
    document.body.append(icon);
    return icon;
  });
  await Promise.all(icons.map((icon) => icon.updateComplete));
  // Six names for seven statuses: the blank icon is hidden from assistive technology, so the role
  // query passes over it.
  expect(
    page
      .getByRole('img')
      .elements()
      .map((icon) => icon.getAttribute('aria-label')),
  ).toEqual(['disabled', 'failed', 'marginal', 'OK', 'simulation', 'unknown']);
  const drawings = icons.map((icon) => icon.querySelector('svg')?.innerHTML);
  // The order of the list counts: indexes 0 to 6 are the statuses, 7 and 8 are 'OK' and null,
  // which have no svg at all.
  expect(new Set(drawings.slice(0, 7)).size).toBe(7);
  expect(drawings.slice(7)).toEqual([undefined, undefined]);
});
