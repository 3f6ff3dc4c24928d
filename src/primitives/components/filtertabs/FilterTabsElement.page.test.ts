import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FilterTabsElement } from './FilterTabsElement.ts';

let tabs: FilterTabsElement;
const onChange = vi.fn();
beforeEach(async () => {
  FilterTabsElement.register();
  document.body.innerHTML = `<zk-filtertabs filtervalues='["alarms", "events"]'
    filterdisplaynames='["Alarms", "Events"]' filtercounts='[0]' value="alarms"></zk-filtertabs>`;
  tabs = document.querySelector('zk-filtertabs') as FilterTabsElement;
  document.body.addEventListener('change', onChange);
  await tabs.updateComplete;
});
afterEach(() => {
  document.body.removeEventListener('change', onChange);
  document.body.replaceChildren();
  onChange.mockReset();
});

test('a click on another tab chooses it, with one event that tells the row around it', async () => {
  await expect.element(page.getByRole('tab', { selected: true })).toHaveAccessibleName('Alarms (0)');
  await page.getByText('Events', { exact: true }).click();
  await page.getByText('Events', { exact: true }).click();
  expect(tabs.value).toBe('events');
  expect(onChange).toHaveBeenCalledOnce();
  const selected = page.getByRole('tab', { selected: true });
  await expect.element(selected).toHaveAccessibleName('Events');
  expect(selected.element().className).toBe('filtertab events-selected filtertab-selected');
});

test('the row is one stop of the Tab key; arrows lead along it', async () => {
  await userEvent.keyboard('{Tab}{ArrowRight}');
  await expect.element(page.getByRole('tab', { name: 'Events' })).toHaveFocus();
  expect(tabs.value).toBe('alarms');
  await userEvent.keyboard('{ArrowRight}{ArrowLeft}{Enter}');
  expect(tabs.value).toBe('events');
});

test('without filters the row is empty; a value of no tab leaves none chosen', async () => {
  tabs.value = 'other';
  await tabs.updateComplete;
  expect(page.getByRole('tab', { selected: true }).elements()).toEqual([]);
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('tab', { name: 'Alarms' })).toHaveFocus();
  tabs.removeAttribute('filtervalues');
  await tabs.updateComplete;
  expect(page.getByRole('tab').elements()).toEqual([]);
});
