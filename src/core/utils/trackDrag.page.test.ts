import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { type Corner, trackDrag } from './trackDrag.ts';

afterEach(() => document.body.replaceChildren());

/** An element at (30, 40) in an area of twice the page's scale, which can go from 0 to 100 along each axis. */
function createElement(handle?: string) {
  document.body.innerHTML = `
    <div style="position: absolute; left: 0; top: 0; width: 200px; height: 200px; zoom: 2">
      <div id="moved" style="position: absolute; left: 30px; top: 40px"><b>handle</b><i>rest</i></div>
    </div>`;
  const element = document.querySelector('#moved') as HTMLElement;
  const drags: [string, Corner][] = [];
  trackDrag(element, {
    handle,
    bounds: () => ({ left: 0, top: 0, right: 100, bottom: 100 }),
    onDrag: (phase, corner) => void drags.push([phase, corner]),
  });
  return { element, drags, part: (name: string) => element.querySelector(name) as HTMLElement };
}

const mouse = (target: EventTarget, type: string, clientX: number, clientY: number, buttons = 1) =>
  target.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY, buttons }));

function touch(target: Element, type: string, ...places: [number, number][]): void {
  const touches = places.map(
    ([clientX, clientY], identifier) => new Touch({ identifier, target, clientX, clientY }),
  );
  target.dispatchEvent(new TouchEvent(type, { bubbles: true, touches, targetTouches: touches }));
}

test('the mouse takes the corner along within its bounds', () => {
  const { element, drags } = createElement();
  mouse(element, 'mousedown', 100, 100);
  mouse(document, 'mousemove', 103, 97);
  expect(drags).toEqual([]);
  mouse(document, 'mousemove', 120, 90);
  mouse(document, 'mousemove', 900, -900);
  mouse(document, 'mouseup', 900, -900, 0);
  mouse(document, 'mousemove', 100, 100);
  expect(drags).toEqual([
    ['start', { left: 30, top: 40 }],
    ['move', { left: 40, top: 35 }],
    ['move', { left: 100, top: 0 }],
    ['stop', { left: 100, top: 0 }],
  ]);
});

test('so does a finger, until a second one joins it', () => {
  const { drags, part } = createElement('b');
  touch(part('i'), 'touchstart', [100, 100]);
  touch(part('i'), 'touchmove', [120, 100]);
  expect(drags).toEqual([]);
  touch(part('b'), 'touchstart', [100, 100]);
  touch(part('b'), 'touchmove', [120, 100]);
  touch(part('b'), 'touchmove', [120, 100], [150, 100]);
  touch(part('b'), 'touchmove', [140, 100]);
  expect(drags.map(([phase]) => phase)).toEqual(['start', 'move', 'stop']);
});

test('a second finger or button that is pressed ends a drag as a release does', () => {
  const { element, drags, part } = createElement();
  const phases = () => drags.splice(0).map(([phase]) => phase);
  touch(part('b'), 'touchstart', [100, 100]);
  touch(part('b'), 'touchmove', [120, 100]);
  touch(part('b'), 'touchstart', [120, 100], [150, 100]);
  touch(part('b'), 'touchend', [120, 100]);
  expect(phases()).toEqual(['start', 'move', 'stop']);
  touch(part('b'), 'touchstart', [100, 100]);
  touch(part('b'), 'touchmove', [120, 100]);
  touch(part('i'), 'touchstart', [100, 100]);
  expect(phases(), 'on another part').toEqual(['start', 'move', 'stop']);
  touch(part('i'), 'touchmove', [120, 100]);
  touch(part('i'), 'touchend');
  expect(phases(), 'and leads the next one').toEqual(['start', 'move', 'stop']);
  touch(part('b'), 'touchstart', [100, 100]);
  touch(part('b'), 'touchmove', [120, 100]);
  touch(document.body, 'touchstart', [300, 300]);
  touch(part('b'), 'touchmove', [140, 100]);
  expect(phases(), 'elsewhere on the page').toEqual(['start', 'move', 'stop']);
  mouse(element, 'mousedown', 100, 100);
  mouse(document, 'mousemove', 120, 100);
  mouse(element, 'mousedown', 120, 100, 3);
  expect(phases()).toEqual(['start', 'move', 'stop']);
});

test('no drag ends with a click, whichever button ends it', async () => {
  const { element, drags } = createElement();
  const clicks: Event[] = [];
  element.addEventListener('click', (event) => clicks.push(event));
  const frame = (window.frameElement as HTMLElement).getBoundingClientRect();
  const scale = frame.width / window.innerWidth;
  const { x, y } = element.getBoundingClientRect();
  const act = (type: string, button: string, buttons: number, moved = 0) =>
    cdp().send('Input.dispatchMouseEvent', {
      ...{ type: `mouse${type}`, button, buttons, clickCount: 1 },
      ...{ x: frame.x + (x + 5 + moved) * scale, y: frame.y + (y + 5) * scale },
    } as never);
  await act('Pressed', 'left', 1);
  await act('Moved', 'left', 1, 10);
  await act('Pressed', 'right', 3, 10);
  await act('Released', 'left', 2, 10);
  await act('Released', 'right', 0, 10);
  expect(drags.map(([phase]) => phase)).toEqual(['start', 'move', 'stop']);
  expect(clicks).toEqual([]);
  // Drags whose release was lost, the second one to the menu of the other button
  for (const buttons of [1, 3]) {
    mouse(element, 'mousedown', 100, 100);
    mouse(document, 'mousemove', 120, 100);
    mouse(document, 'mousemove', 120, 100, buttons);
    await act('Pressed', 'left', 1, 10);
    await act('Released', 'left', 0, 10);
    expect(clicks.splice(0)).toHaveLength(1);
  }
});

test.each([
  { name: 'another button', act: (element: Element) => mouse(element, 'mousedown', 100, 100, 2) },
  {
    name: 'an element that is gone',
    act: (element: Element) => {
      mouse(element, 'mousedown', 100, 100);
      element.remove();
    },
  },
  {
    name: 'a button released outside the window',
    act: (element: Element) => {
      mouse(element, 'mousedown', 100, 100);
      mouse(document, 'mousemove', 100, 100, 0);
    },
  },
])('$name drags nothing', ({ act }) => {
  const { element, drags } = createElement();
  act(element);
  mouse(document, 'mousemove', 150, 100);
  expect(drags).toEqual([]);
});
