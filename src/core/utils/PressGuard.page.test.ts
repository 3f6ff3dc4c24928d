import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PressGuard } from './PressGuard.ts';

const onPress = vi.fn();
afterEach(() => {
  document.body.replaceChildren();
  onPress.mockReset();
  // The next press isn't the second half of the last one.
  document.body.dispatchEvent(new MouseEvent('click', { detail: 1, clientX: -100 }));
});

const rest = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

const send = (type: string, target: Element, offset = 0) => {
  const { x, y } = target.getBoundingClientRect();
  target.dispatchEvent(new MouseEvent(type, { bubbles: true, detail: 1, clientX: x + offset, clientY: y }));
};

/** As a finger does, which comes from nowhere and never twice to the same spot. */
const press = (button: Element, offset = 0) => {
  send('mousedown', button, offset);
  send('click', button, offset);
};

const addBelow = (list: Element, height: number) => {
  const room = Object.assign(document.createElement('p'), { style: `height: ${height}px` });
  list.parentElement?.append(room);
  return room;
};

const scroll = (list: Element, options: ScrollToOptions) => {
  list.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
  list.closest('main')?.scrollBy(options);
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
      scroll(list, { top: 1000 });
      await rest(500);
      list.prepend(Object.assign(document.createElement('li'), { style: 'height: 40px' }));
    },
    count: 1,
  },
  {
    name: 'something has come above and gone below, both out of sight, which moves nothing on screen',
    move: async (list: Element) => {
      const room = addBelow(list, 400);
      scroll(list, { top: 700 });
      await rest(500);
      list.prepend(Object.assign(document.createElement('li'), { style: 'height: 40px' }));
      room.style.height = '360px';
    },
    count: 1,
  },
  {
    name: 'an alarm in sight above has gone up out of sight, which moves only what lies below',
    move: async (list: Element) => {
      addBelow(list, 400);
      scroll(list, { top: 700 });
      await rest(500);
      list.prepend(list.lastElementChild as Element);
    },
    count: 0,
  },
  {
    name: 'the operator has scrolled',
    move: (list: Element) => scroll(list, { top: 40, behavior: 'smooth' }),
    count: 1,
  },
  {
    name: 'the operator has scrolled in one step, after the page has become longer',
    move: async (list: Element) => {
      scroll(list, { top: 10 });
      await rest(50);
      addBelow(list, 400);
      await rest(150);
      scroll(list, { top: 200 });
    },
    count: 1,
  },
  {
    name: 'others have moved it while the operator scrolls',
    move: async (list: Element) => {
      scroll(list, { top: 200, behavior: 'smooth' });
      await rest(50);
      list.parentElement?.append(list.lastElementChild as Element);
    },
    count: 0,
  },
  {
    name: 'the page has become shorter where it ends',
    move: async (list: Element) => {
      const last = addBelow(list, 60);
      scroll(list, { top: 1000 });
      await rest(250);
      last.remove();
    },
    count: 0,
  },
  {
    name: 'a list above has become longer out of sight, and shorter in sight',
    move: async (list: Element) => {
      addBelow(list, 400);
      scroll(list, { top: 700 });
      await rest(250);
      for (const _ of [1, 2, 3]) list.prepend(list.lastElementChild?.cloneNode(true) as Element);
      for (const _ of [1, 2]) list.lastElementChild?.remove();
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

const place = 'position: fixed; top: 50px; left: 50px; width: 80px; height: 40px';

test.each([
  { name: 'a double click on a link', answerTime: 0, pause: 0 },
  { name: 'a double click, whose second half meets a moved switch,', answerTime: 0, pause: 0, before: '' },
  // A finger that chooses what the list shows already gives no click.
  { name: 'a double press on an open list', answerTime: 0, pause: 0, before: place, isOnlyBegun: true },
  { name: 'who presses a link again, since the answer is late,', answerTime: 500, pause: 100 },
])('$name presses no switch that is there in its place', async (row) => {
  document.body.innerHTML = `<button style="${place}">Well 0</button>`;
  const link = document.querySelector('button') as HTMLElement;
  const button = Object.assign(document.createElement('button'), { onclick: onPress });
  if (row.before != null) {
    button.style = row.before;
    document.body.prepend(button);
    PressGuard.guard(button);
    await rest(450);
  }
  if (row.isOnlyBegun) send('mousedown', link);
  else press(link);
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

test.each([
  { name: 'that closes late', closeTime: 450, last: 'mousedown' },
  { name: 'out of which the hand was dragged', closeTime: 0, last: 'mouseup' },
  { name: 'over which the pointer rests', closeTime: 450, last: 'mousemove' },
])('a press meets no switch that lay under something $name', async ({ closeTime, last }) => {
  document.body.innerHTML = `<button style="${place}">Start</button><div style="${place}">Session ends soon</div>`;
  const [button, cover] = document.body.children as unknown as [HTMLElement, HTMLElement];
  PressGuard.guard(button);
  button.onclick = onPress;
  await rest(450);
  send(last, cover);
  await rest(closeTime);
  cover.remove();
  press(button);
  expect(onPress).not.toHaveBeenCalled();
  await rest(450);
  press(button);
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

test('a switch that shows only under the pointer can be pressed at once', async () => {
  document.body.innerHTML = `<style>main:not(:hover) button { pointer-events: none }</style>
    <main style="${place}"><button>Start</button></main>`;
  const button = document.querySelector('button') as HTMLElement;
  PressGuard.guard(button);
  button.onclick = onPress;
  await rest(150);
  await userEvent.hover(button.parentElement as Element, { position: { x: 10, y: 10 } });
  press(button, 2);
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('who ticks one box after the other by their names ticks each', async () => {
  PressGuard.start();
  document.body.innerHTML = '<div><label><input type="checkbox"> Separator</label></div>'.repeat(3);
  // The browser passes such a press on to the box, at the place of the name.
  for (const name of document.querySelectorAll('label')) {
    await userEvent.click(name, { position: { x: 50, y: 8 } });
  }
  expect(document.querySelectorAll(':checked')).toHaveLength(3);
});

test('a press is judged from its beginning, and by what others change until its end', async () => {
  document.body.innerHTML = '<button>Start</button>';
  const button = document.querySelector('button') as HTMLElement;
  button.onclick = onPress;
  PressGuard.noteChange(button);
  send('mousedown', button);
  await rest(450);
  send('click', button);
  send('mousedown', button);
  await rest(50);
  PressGuard.noteChange(button);
  send('click', button);
  expect(onPress).not.toHaveBeenCalled();
  await rest(400);
  // A finger that stays down for long gives nothing else.
  send('click', button);
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('a key that is held down presses nothing that others have changed meanwhile', async () => {
  document.body.innerHTML = '<button>Start</button>';
  const button = document.querySelector('button') as HTMLElement;
  button.onclick = onPress;
  button.focus();
  const change = () => {
    PressGuard.noteChange(button);
    const end = performance.now() + 450;
    while (performance.now() < end);
  };
  button.addEventListener('keydown', change, { once: true });
  await userEvent.keyboard('{Enter>3/}');
  expect(onPress).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onPress).toHaveBeenCalledTimes(1);
});
