import { beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import { CheckboxElement } from '#primitives/components/checkbox/CheckboxElement.ts';
import { ComboboxElement } from '#primitives/components/combobox/ComboboxElement.ts';

const BAD = 0x308;
const GOOD = 0x3c0;

beforeAll(() => {
  for (const element of [AlphanumericElement, CheckboxElement, ComboboxElement])
    element.registerwithQuality();
});

test.each([
  { markup: `<zk-alpha units="kPa" quality="${GOOD}">`, role: 'textbox', name: 'Value kPa' },
  { markup: `<zk-alpha units="kPa" quality="${BAD}">`, role: 'textbox', name: /Value kPa.*bad quality/ },
  { markup: `<zk-checkbox quality="${BAD}">`, role: 'checkbox', name: /Switch.*bad quality/ },
  { markup: `<zk-combobox quality="${BAD}">`, role: 'combobox', name: /Value.*bad quality/ },
])('a screen reader hears the field of $markup as $name', async ({ markup, role, name }) => {
  document.body.innerHTML = markup;
  await expect.element(page.getByRole(role, { name })).toBeVisible();
});
