import { expect, test } from 'vitest';
import { LedElement } from './LedElement.ts';

test.each([
  { value: '1', lit: true },
  { value: '0', lit: false },
  { value: '2', lit: false },
  { value: '', lit: false },
])('the value "$value" lights the lamp: $lit', async ({ value, lit }) => {
  LedElement.registerwithQuality();
  document.body.innerHTML = `<zk-led value="1" quality="${0x2c0}"></zk-led>`;
  const led = document.querySelector('zk-led') as LedElement;
  await led.updateComplete;
  led.setAttribute('value', value);
  await led.updateComplete;
  expect(led.matches('.on')).toBe(lit);
});
