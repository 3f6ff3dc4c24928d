import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { keepPlace } from './keepPlace.ts';

afterEach(() => document.body.replaceChildren());

test('a phone that is turned shows the same card at the top, both ways', async () => {
  await page.viewport(390, 800);
  keepPlace();
  const cards = Array.from({ length: 60 }, (_, card) => `<p>${card}</p>`).join('');
  document.body.innerHTML = `<style>main { height: 100vh; overflow: auto } p { float: left; width: 190px; height: 100px; margin: 0 }</style>
    <main><b style="position: sticky; top: 0">Not live</b><section style="overflow: hidden">${cards}</section></main>`;
  const area = document.querySelector('main') as HTMLElement;
  const atTop = () =>
    [...area.querySelectorAll('p')].find((card) => card.getBoundingClientRect().bottom > 50)?.textContent;
  const isScrolled = new Promise((resolve) => area.addEventListener('scroll', resolve, { once: true }));
  area.scrollTop = 2000;
  await isScrolled;
  expect(atTop()).toBe('40');
  for (const [width, height] of [
    [800, 390],
    [390, 800],
  ] as const) {
    await page.viewport(width, height);
    await expect.poll(atTop).toBe('40');
  }
});
