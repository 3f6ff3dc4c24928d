import { afterEach, expect, test } from 'vitest';
import { type DraggableOptions, draggableElement } from './draggableElement.ts';

afterEach(() => document.body.replaceChildren());

function mouse(type: string, target: Element, x: number, y: number, { button = 0, buttons = 1 } = {}) {
  const event = new MouseEvent(type, {
    bubbles: true,
    cancelable: true,
    clientX: x,
    clientY: y,
    button,
    buttons,
  });
  target.dispatchEvent(event);
  return event;
}

function scrollable(options?: DraggableOptions) {
  document.body.innerHTML = `
    <div id="box" style="width: 100px; height: 100px; overflow: hidden">
      <div id="handle" style="width: 500px; height: 500px"><b id="inner">drag</b></div>
    </div>`;
  const [box, handle, inner] = ['#box', '#handle', '#inner'].map((id) => document.querySelector(id)) as [
    HTMLElement,
    HTMLElement,
    HTMLElement,
  ];
  const set = [box];
  expect(draggableElement(set, options)).toBe(set);
  box.scrollTo(100, 100);
  return { box, handle, inner, scroll: () => [box.scrollLeft, box.scrollTop] };
}

test('the content follows the pointer until the button is released', () => {
  const { handle, inner, scroll } = scrollable();
  expect(mouse('mousedown', inner, 50, 50).defaultPrevented).toBe(true);
  mouse('mousemove', handle, 60, 55);
  expect(scroll()).toEqual([90, 95]);
  mouse('mousemove', inner, 50, 55);
  expect(scroll()).toEqual([100, 95]);
  expect(handle.style.cursor).toBe('');
  expect(inner.style.cursor).toBe('move');
  mouse('mouseup', inner, 50, 55, { buttons: 0 });
  mouse('mousemove', inner, 0, 0);
  expect(scroll()).toEqual([100, 95]);
  expect(inner.style.cursor).toBe('');
});

test('a button released outside the window ends the drag', () => {
  const { handle, scroll } = scrollable({ dragSelector: '>:first' });
  mouse('mousedown', handle, 50, 50);
  mouse('mousemove', handle, 80, 80, { buttons: 0 });
  mouse('mousemove', handle, 90, 90);
  expect(scroll()).toEqual([100, 100]);
});

test('other buttons and, if asked, presses inside the handle are swallowed', () => {
  const { handle, inner, scroll } = scrollable({ acceptPropagatedEvent: false, preventDefault: false });
  for (const press of [
    mouse('mousedown', handle, 50, 50, { button: 2, buttons: 2 }),
    mouse('mousedown', inner, 50, 50),
  ]) {
    expect(press.defaultPrevented).toBe(true);
    mouse('mousemove', handle, 60, 60);
    expect(scroll()).toEqual([100, 100]);
  }
  expect(mouse('mousedown', handle, 50, 50).defaultPrevented).toBe(false);
  mouse('mousemove', handle, 60, 60);
  expect(scroll()).toEqual([90, 90]);
  mouse('mouseup', handle, 60, 60);
});

test('a moved element stays in its region on a zoomed page', () => {
  document.body.innerHTML = `
    <div id="Page" style="zoom: 200%; position: absolute; left: 0; top: 0">
      <div id="region" style="position: absolute; left: 50px; top: 25px; width: 400px; height: 300px"></div>
      <div id="box" style="position: absolute; left: 100px; top: 100px; width: 50px">
        <div id="handle" style="width: 50px; height: 20px"></div>
      </div>
    </div>`;
  const box = document.querySelector('#box') as HTMLElement;
  const handle = document.querySelector('#handle') as HTMLElement;
  draggableElement([box], { doScroll: false, dragRegionSelector: '#region' });
  mouse('mousedown', handle, 210, 210);
  const positions = [
    [230, 250],
    [0, 0],
    [2000, 2000],
  ].map(([x = 0, y = 0]) => {
    mouse('mousemove', handle, x, y);
    return [box.style.left, box.style.top];
  });
  mouse('mouseup', handle, 0, 0);
  expect(positions).toEqual([
    ['110px', '120px'],
    ['50px', '25px'],
    ['401px', '306px'],
  ]);
});
