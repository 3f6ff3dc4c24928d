import './panes.css';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DisplayLinksLayoutManager } from './DisplayLinksLayoutManager.ts';
import { LayoutManager } from './LayoutManager.ts';

test('a page has a fixed header and footer, and panes beside its centre that open, close and resize', async () => {
  await page.viewport(1000, 400);
  document.body.style.margin = '0';
  document.body.innerHTML = `<div id="Page" style="height: 400px">${[
    'north',
    'west',
    'center',
    'east',
    'south',
  ]
    .map((pane) => `<div class="ui-layout-${pane}"><p style="margin: 0; height: 50px">${pane}</p></div>`)
    .join('')}</div>`;
  const box = (pane: string) => {
    const { x, y, width, height } =
      document.querySelector(`.ui-layout-${pane}`)?.getBoundingClientRect() ?? {};
    return [x, y, width, height];
  };
  LayoutManager.initialise({ eastClosed: false, eastSize: 350, westClosed: null, westSize: null });
  LayoutManager.initialise({ eastClosed: true });
  expect(box('center')).toEqual([6, 50, 638, 300]);
  expect(box('east')).toEqual([650, 50, 350, 300]);
  expect(LayoutManager.getState()).toEqual({
    eastClosed: false,
    eastSize: 350,
    westClosed: true,
    westSize: 280,
  });

  await userEvent.click(document.querySelector('.ui-layout-resizer-west') as Element);
  expect(box('center')).toEqual([286, 50, 358, 300]);
  await userEvent.dragAndDrop(
    document.querySelector('.ui-layout-resizer-east') as Element,
    document.querySelector('.ui-layout-south') as Element,
    { sourcePosition: { x: 3, y: 10 }, targetPosition: { x: 547, y: 10 } },
  );
  expect(box('east')).toEqual([550, 50, 450, 300]);
  await userEvent.keyboard('{ArrowRight}{Enter}');
  expect(LayoutManager.getState()).toEqual({
    eastClosed: true,
    eastSize: 434,
    westClosed: false,
    westSize: 280,
  });

  DisplayLinksLayoutManager.initialise();
  DisplayLinksLayoutManager.hideFooter();
  expect(box('center')[3]).toBe(350);
  DisplayLinksLayoutManager.showFooter();
  expect(DisplayLinksLayoutManager.getState()).toEqual({ southHidden: false });
  expect(box('center')[3]).toBe(300);
});
