import { beforeAll, beforeEach, expect, test } from 'vitest';
import { LedElement } from '#primitives/components/led/LedElement.ts';

let led: LedElement & { quality: number | null };

beforeAll(() => LedElement.registerwithQuality());

beforeEach(() => {
  document.body.innerHTML = '<zk-led></zk-led>';
  led = document.body.firstElementChild as typeof led;
});

test.each([
  { word: 0x3c0, classes: 'editable quality-ok' },
  { word: 0x2c0, classes: 'quality-ok' },
  { word: 0x340, classes: 'editable quality-ok' },
  { word: 0x1c0, classes: 'quality-hidden' },
  { word: 0x31c, classes: 'editable quality-offscan' },
  { word: 0x214, classes: 'quality-badvalue' },
  { word: 0x20c, classes: 'quality-badvalue' },
  { word: 0x204, classes: 'quality-configerr' },
  { word: 0x208, classes: 'quality-bad' },
  { word: 0x200, classes: 'quality-bad' },
  { word: 0, classes: 'quality-bad' },
])('the quality word $word shows as "$classes"', async ({ word, classes }) => {
  led.quality = word;
  await led.updateComplete;
  expect([...led.classList].sort().join(' ')).toBe(classes);
  expect(led.getAttribute('quality')).toBe(String(word));
});

test('a value without a quality is hidden, before the first one arrives and after it is gone', async () => {
  await led.updateComplete;
  expect(led.className).toBe('quality-hidden');
  expect(led.quality).toBe(0);
  led.setAttribute('quality', '960');
  await led.updateComplete;
  led.removeAttribute('quality');
  await led.updateComplete;
  expect(led.className).toBe('quality-hidden');
});

test('the quality overrules what is written to the element directly', async () => {
  led.quality = 0x2c0;
  Object.assign(led, { editable: true, valueStatus: 'bad' });
  await led.updateComplete;
  expect(led.className).toBe('quality-ok');
});

test('a copy of an element that has no quality shows what was written to it', async () => {
  Object.assign(led, { editable: true }).setAttribute('valuestatus', 'ok');
  await led.updateComplete;
  const copy = led.cloneNode() as typeof led;
  led.replaceWith(copy);
  await copy.updateComplete;
  expect(copy.className).toBe('quality-ok');
});
