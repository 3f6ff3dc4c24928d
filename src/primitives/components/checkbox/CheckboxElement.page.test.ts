import { beforeAll, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CheckboxElement } from './CheckboxElement.ts';

let element: CheckboxElement;
let events: unknown[];

beforeAll(() => CheckboxElement.registerwithQuality());

beforeEach(() => {
  document.body.innerHTML = '<zk-checkbox value="false" quality="0x3c0"></zk-checkbox>';
  element = document.querySelector('zk-checkbox') as CheckboxElement;
  events = [];
  element.addEventListener('change', (event) => events.push((event as CustomEvent).detail));
  return element.updateComplete;
});

const input = () => element.querySelector('input') as HTMLInputElement;

test.each([
  { value: 'true', checked: true },
  { value: '0', checked: true },
  { value: 'false', checked: false },
  { value: '', checked: false },
])('the value "$value" shows $checked', async ({ value, checked }) => {
  element.setAttribute('value', value);
  await element.updateComplete;
  expect(input().checked).toBe(checked);
});

test('without a readable value it shows neither on nor off, until it is switched', async () => {
  element.setAttribute('indeterminate', 'true');
  await element.updateComplete;
  expect(input()).toMatchObject({ indeterminate: true, checked: false });
  await userEvent.click(element);
  expect(events).toEqual([{ inputValue: 1 }]);
  expect(input().indeterminate).toBe(false);
});

test('a click and the space bar flip it, and the host puts a refused flip back', async () => {
  await userEvent.click(element);
  expect(input().checked).toBe(true);
  await userEvent.keyboard(' ');
  await userEvent.keyboard(' ');
  expect(events).toEqual([{ inputValue: 1 }, { inputValue: 0 }, { inputValue: 1 }]);
  element.setAttribute('value', 'false');
  await element.updateComplete;
  expect(input().checked).toBe(false);
});

test('only a value that may be written can be flipped', async () => {
  element.setAttribute('quality', '0x2c0');
  await element.updateComplete;
  element.querySelector('label')?.click();
  input().dispatchEvent(new Event('change'));
  expect(input().checked).toBe(false);
  expect(events).toEqual([]);
});
