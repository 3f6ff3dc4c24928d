import { afterEach, expect, test, vi } from 'vitest';
import { PressGuard } from './PressGuard.ts';

const onPress = vi.fn();
afterEach(() => {
  document.body.replaceChildren();
  onPress.mockReset();
  // The next press isn't the second half of the last one.
  document.body.dispatchEvent(new MouseEvent('click', { detail: 1, clientX: -100 }));
});

const rest = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** As a finger does, which comes from nowhere and never twice to the same spot. */
const press = (button: Element, offset = 0) => {
  const { x, y } = button.getBoundingClientRect();
  button.dispatchEvent(
    new MouseEvent('click', { bubbles: true, detail: 1, clientX: x + offset, clientY: y }),
  );
};

test.each([
  {
    name: 'a list above has become shorter',
    move: (list: Element) => list.firstElementChild?.remove(),
    count: 0,
  },
  {
    name: 'a list above has become a little longer',
    move: (list: Element) =>
      list.append(Object.assign(document.createElement('li'), { style: 'height: 4px' })),
    count: 1,
  },
  {
    name: 'a list beside a taller one has become shorter',
    move: async (list: Element) => {
      list.parentElement?.setAttribute('style', 'height: 900px');
      await rest(50);
      list.firstElementChild?.remove();
    },
    count: 0,
  },
  {
    name: 'a list out of sight has become longer, which moves nothing on screen',
    move: async (list: Element) => {
      list.closest('main')?.scrollBy(0, 1000);
      await rest(50);
      list.prepend(Object.assign(document.createElement('li'), { style: 'height: 40px' }));
    },
    count: 1,
  },
  {
    name: 'the operator has scrolled',
    move: (list: Element) => list.closest('main')?.scrollBy(0, 40),
    count: 1,
  },
  {
    name: 'the page has become shorter where it ends',
    move: async (list: Element) => {
      const last = Object.assign(document.createElement('p'), { style: 'height: 60px' });
      list.parentElement?.append(last);
      list.closest('main')?.scrollBy(0, 1000);
      await rest(250);
      last.remove();
    },
    count: 0,
  },
  {
    name: 'what was closed is opened again',
    move: async ({ parentElement }: Element) => {
      parentElement?.toggleAttribute('hidden', true);
      await rest(50);
      parentElement?.toggleAttribute('hidden', false);
    },
    count: 1,
  },
])('presses of what has come under the hand: $name', async ({ move, count }) => {
  const list = `<ul>${'<li style="height: 40px">Well</li>'.repeat(20)}</ul>`;
  document.body.innerHTML = `<main style="height: 200px; overflow: auto"><div>${list}<button>Start</button></div></main>`;
  const button = document.querySelector('button') as HTMLElement;
  PressGuard.guard(button);
  button.onclick = onPress;
  await rest(150);
  await move(document.querySelector('ul') as Element);
  await rest(50);
  press(button);
  expect(onPress).toHaveBeenCalledTimes(count);
  await rest(400);
  // On a wide switch, the hand comes back to another spot.
  press(button, 30);
  expect(onPress).toHaveBeenCalledTimes(count + 1);
});

test.each([
  { name: 'a double click', answerTime: 0, pause: 0 },
  { name: 'a double click, whose second half meets a moved switch,', answerTime: 0, pause: 0, isMoved: true },
  { name: 'who presses again, since the answer is late,', answerTime: 500, pause: 100 },
])('$name on what opens a display presses no switch that stands there in its place', async (row) => {
  const place = 'position: fixed; top: 50px; left: 50px; width: 80px; height: 40px';
  document.body.innerHTML = `<button style="${place}">Well 0</button>`;
  const link = document.querySelector('button') as HTMLElement;
  const button = Object.assign(document.createElement('button'), { onclick: onPress });
  if (row.isMoved) {
    document.body.append(button);
    PressGuard.guard(button);
    await rest(150);
  }
  press(link);
  await rest(row.answerTime);
  button.style = place;
  link.replaceWith(button);
  PressGuard.guard(button);
  await rest(row.pause);
  press(button, 16);
  expect(onPress).not.toHaveBeenCalled();
  await rest(400);
  press(button, 16);
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('who has just missed a switch can press it at once', async () => {
  document.body.innerHTML = '<main style="padding: 8px"><button>Start</button></main>';
  const button = document.querySelector('button') as HTMLElement;
  PressGuard.guard(button);
  button.onclick = onPress;
  await rest(50);
  press(button.parentElement as Element, 10);
  press(button);
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('what others change while it is pressed does nothing, also when the press before was refused', async () => {
  document.body.innerHTML = '<button>Start</button>';
  const button = document.querySelector('button') as HTMLElement;
  button.onclick = onPress;
  PressGuard.noteChange(button);
  press(button);
  await rest(400);
  button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  await rest(50);
  PressGuard.noteChange(button);
  press(button);
  expect(onPress).not.toHaveBeenCalled();
  await rest(400);
  press(button);
  expect(onPress).toHaveBeenCalledTimes(1);
});
