import { afterEach, beforeEach, expect, test } from 'vitest';
import { createChart } from '#hosts/trend/chartFixture.ts';
import type { Chart } from './Chart.ts';
import { clickIfStill, endTouch, movePan, moveTouch, startPan, startTouch } from './gestures.ts';
import type { InteractionModel } from './InteractionModel.ts';

const model: InteractionModel = {
  willDestroyContextMyself: true,
  mousedown(event, chart, context) {
    context.press(event, chart);
    startPan(event, chart, context);
  },
  touchstart: startTouch,
  touchmove: moveTouch,
  touchend: endTouch,
};

let chart: Chart;
let clicks: [number, number][];

beforeEach(() => {
  clicks = [];
  const hearsClicks = {
    activate: () => ({
      click: (event: { canvasx: number; canvasy: number }) =>
        void clicks.push([event.canvasx, event.canvasy]),
    }),
  };
  chart = createChart({
    data: [
      [0, 1],
      [200, 1],
    ],
    interactionModel: model,
    plugins: [hearsClicks],
  });
});

afterEach(() => {
  document.body.replaceChildren();
});

const mouse = (type: string, x: number, y: number) =>
  new MouseEvent(type, { clientX: x, clientY: y, cancelable: true });

/** Fingers on the chart, while one more rests on another part of the page. */
function touch(type: string, ...places: [number, number][]): void {
  const elsewhere = new Touch({ identifier: 9, target: document.body, clientX: 1, clientY: 1 });
  const touches = places.map(
    ([clientX, clientY], identifier) =>
      new Touch({
        identifier,
        target: chart.mouseEventElement,
        clientX,
        clientY,
        pageX: clientX,
        pageY: clientY,
      }),
  );
  const event = new TouchEvent(type, {
    touches: [elsewhere, ...touches],
    targetTouches: touches,
    changedTouches: touches,
    cancelable: true,
  });
  chart.mouseEventElement.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(type !== 'touchend');
}

test('a pan keeps the time under the pointer; value axes that follow their data stay', () => {
  const { gestureContext } = chart;
  chart.updateOptions({ valueRange: null });
  chart.mouseEventElement.dispatchEvent(mouse('mousedown', 100, 50));
  movePan(mouse('mousemove', 130, 80), chart, gestureContext);
  expect(chart.xRange.map(Math.round)).toEqual([-30, 170]);
  expect(chart.valueAxes[0]?.valueWindow).toBeNull();

  // Live data comes in the middle of the pan.
  const live = { dateWindow: [5, 205] as const, isZoomedIgnoreProgrammaticZoom: true };
  chart.updateOptions(live);
  expect(chart.xRange.map(Math.round)).toEqual([-30, 170]);

  gestureContext.is2DPan = true;
  movePan(mouse('mousemove', 90, 40), chart, gestureContext);
  expect(chart.toTime(90)).toBeCloseTo(100);
  expect(chart.toValue(40)).toBeCloseTo(1);
  gestureContext.destroy();
  chart.updateOptions(live);
  expect(chart.xRange).toEqual([5, 205]);
});

test('a press is a click while it stays within three pixels', () => {
  const { gestureContext } = chart;
  chart.mouseEventElement.dispatchEvent(mouse('mousedown', 100, 50));
  clickIfStill(mouse('mouseup', 104, 50), chart, gestureContext);
  clickIfStill(mouse('mouseup', 103, 47), chart, gestureContext);
  gestureContext.destroy();
  clickIfStill(mouse('mouseup', 100, 50), chart, gestureContext);
  expect(clicks).toEqual([[103, 47]]);
});

test('two fingers zoom the axis along which they part, and times stay under them', () => {
  touch('touchstart', [50, 50], [150, 54]);
  touch('touchmove', [25, 40], [175, 64]);
  const underFingers = { left: Math.round(chart.toTime(25)), right: Math.round(chart.toTime(175)) };
  expect(underFingers).toEqual({ left: 50, right: 150 });
  // In height, the fingers are too close together to tell a zoom from chance.
  const [low, high] = chart.yRanges[0] as [number, number];
  expect(high - low).toBeCloseTo(100);

  // One finger is lifted before the other, which then moves nothing.
  const view = chart.xRange;
  touch('touchend', [25, 40]);
  touch('touchmove', [90, 90]);
  expect(chart.xRange).toEqual(view);
});

test('one finger moves the view along the directions that are left to it', () => {
  touch('touchstart', [50, 50]);
  chart.gestureContext.touchDirections.y = false;
  touch('touchmove', [70, 90]);
  expect(chart.xRange.map(Math.round)).toEqual([-20, 180]);
  expect(chart.valueAxes[0]?.valueWindow).toBeNull();
});
