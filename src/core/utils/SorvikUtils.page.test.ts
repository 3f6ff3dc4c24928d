/*
 * Exercises the helpers that work on the display's page element, which is added before each test
 * and removed after it. Zoom and bounds are read from its inline style, so the tests set that
 * style directly and compare the results.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Point } from '#core/geometry/Point.ts';
import { Rectangle } from '#core/geometry/Rectangle.ts';
import { addStationPageElements } from '#hosts/station/pageElements.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { SorvikUtils, type StationPage } from './SorvikUtils.ts';
import { ZoomState } from './ZoomState.ts';

let page: StationPage;

beforeEach(() => {
  page = addStationPageElements().page as StationPage;
});

afterEach(() => document.body.replaceChildren());

test.each([
  ['150%', 1.5],
  ['1.25', 1.25],
  ['', 1],
  ['normal', 1],
])('zoom style "%s" is level %d', (style, level) => {
  page.style.zoom = style;
  expect(SorvikUtils.getZoomState()).toEqual(new ZoomState(level, undefined));
});

test('a page that zooms to fit keeps its level until it stops fitting', () => {
  page.ZoomToFit = true;
  // A state without zoomToFit leaves the page's flag up, so level 3 is never written and the level
  // still reads as 1.
  SorvikUtils.setZoomState(new ZoomState(3));
  expect(SorvikUtils.getZoomState()).toEqual(new ZoomState(1, true));
  SorvikUtils.setZoomState(new ZoomState(2, false));
  expect(SorvikUtils.getZoomState()).toEqual(new ZoomState(2, false));
});

test('an element is in view while its zoomed box touches the viewport', () => {
  page.style.zoom = '200%';
  const element = { offsetLeft: 50, offsetTop: 10, offsetWidth: 20, offsetHeight: 5 } as HTMLElement;
  const inView = (x: number, y: number) => SorvikUtils.isElementInView(element, new Rectangle(x, y, 30, 30));
  // At 200% the box spans 100 to 140 across and 20 to 30 down. A viewport 30 wide at x = 70 ends
  // at 100 and just touches it; one at 69 ends at 99 and misses.
  expect([69, 70, 140, 141].filter((x) => inView(x, 0))).toEqual([70, 140]);
  expect([30, 31].filter((y) => inView(100, y))).toEqual([30]);
  // Without a viewport argument the page's own is used, here starting one pixel below the box.
  page.getViewport = () => new Rectangle(100, 31, 30, 30);
  expect(SorvikUtils.isElementInView(element)).toBe(false);
});

test('the display bounds are those of the page element, corners included', () => {
  page.style.cssText = 'left: 10px; top: 20px; width: 100px; height: 50px';
  const bounds = SorvikUtils.getDisplayBounds();
  expect(bounds.isEqual(new Rectangle(10, 20, 100, 50))).toBe(true);
  expect(bounds.getCenterPoint()).toEqual({ left: 60, top: 45 });
  // The far corner is 10 + 100 and 20 + 50, and still counts as inside.
  expect(SorvikUtils.isPointInRectangle(new Point(110, 70), bounds)).toBe(true);
  expect(SorvikUtils.isPointInRectangle(new Point(110, 71), bounds)).toBe(false);
});

test('the selection goes to the station, whatever comes of it', () => {
  const update = vi.fn(() => {
    throw new Error('Host failure');
  });
  page.UpdateSelectionContext = update;
  // Outside the station the call returns before it reaches the page, so the mock records only the
  // later 'inside' call, whose error is swallowed.
  SorvikUtils.selectionContextUpdate('outside');
  const station = new StationDouble().install();
  SorvikUtils.selectionContextUpdate('inside');
  page.remove();
  SorvikUtils.selectionContextUpdate('without a page');
  station.remove();
  expect(update.mock.calls).toEqual([['inside']]);
});
