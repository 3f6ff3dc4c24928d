import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PressGuard } from './PressGuard.ts';

const onPress = vi.fn();
afterEach(() => {
  document.body.replaceChildren();
  onPress.mockReset();
  // The next press isn't the second half of the last one.
  document.body.dispatchEvent(new MouseEvent('click', { detail: 1, clientX: -100 }));
});

test.each([
  {
    name: 'a list above has become shorter',
    move: (list: Element) => list.firstElementChild?.remove(),
    count: 0,
  },
  {
    name: 'the operator has scrolled',
    move: (list: Element) => list.parentElement?.scrollBy(0, 40),
    count: 1,
  },
])('presses of what has come under the pointer: $name', async ({ move, count }) => {
  const row = '<li style="height: 40px"><button>Start</button></li>';
  document.body.innerHTML = `<main style="height: 200px; overflow: auto"><ul>${row.repeat(20)}</ul></main>`;
  const buttons = [...document.querySelectorAll('button')];
  for (const button of buttons) {
    PressGuard.guard(button);
    button.onclick = onPress;
  }
  await userEvent.hover(page.getByRole('button').nth(1));
  move(document.querySelector('ul') as Element);
  await new Promise((resolve) => setTimeout(resolve, 50));
  await userEvent.click(buttons[2] as Element);
  expect(onPress).toHaveBeenCalledTimes(count);
});

test('a double click on what opens a display presses no switch that stands there in its place', async () => {
  const place = 'style="position: fixed; top: 50px; left: 50px; width: 80px; height: 40px"';
  document.body.innerHTML = `<button ${place}>Well 0</button>`;
  const link = document.querySelector('button') as HTMLElement;
  link.onclick = () => {
    document.body.innerHTML = `<button ${place}>Start</button>`;
    const button = document.querySelector('button') as HTMLElement;
    PressGuard.guard(button);
    button.onclick = onPress;
  };
  await userEvent.dblClick(link);
  expect(document.body.textContent).toBe('Start');
  expect(onPress).not.toHaveBeenCalled();
});
