/*
 * Draws crosses over an element in a real page and measures them, with `cross.css` loaded for the
 * opacity and line colour that are read back. Before each test the page is rebuilt with a bar
 * inside a shape, and a cross is added beside the bar in that shape. The tests cover redrawing,
 * positioned and closed parents, and the renewal and removal of elements.
 */
import './cross.css';
import ko from 'knockout';
import { beforeEach, expect, test, vi } from 'vitest';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { QualityRendering } from './QualityRendering.ts';

/**
 * No indication is asked for, so BAD carries the red that a nonspecific bad value gets by itself,
 * while OFF_SCAN has a null colour and leaves the choice to the caller's default.
 */
const BAD = QualityRendering.getRenderInfo({ value: 1, quality: 0 });
const OFF_SCAN = QualityRendering.getRenderInfo({ value: 1, quality: 0x1c });
const GOOD = QualityRendering.getRenderInfo({ value: 1, quality: 0xc0 });

beforeEach(() => {
  // Runs the dispose callbacks of the last test's crosses; replacing the markup alone would leave
  // them subscribed to the bus.
  ko.cleanNode(document.body);
  document.body.innerHTML =
    '<div id="shape"><div id="bar" style="margin: 10px; width: 100px; height: 20px"></div></div>';
});

const element = (id: string) => document.getElementById(id) as HTMLElement;
const crosses = () => [...document.querySelectorAll<SVGSVGElement>('.kyvCross')];
const box = ({ left, top, width, height }: DOMRect) => ({ left, top, width, height });

function expectCrossOver(elem: HTMLElement) {
  const { left, top, width, height } = elem.getBoundingClientRect();
  // The cross is inset by 2 pixels at either side: over the bar of 100 by 20 it is 96 wide and 20
  // high.
  expect(crosses().map((cross) => box(cross.getBoundingClientRect()))).toEqual([
    { left: left + 2, top, width: width - 4, height },
  ]);
}

test('a bad value is dimmed under one cross until it is good again', () => {
  const bar = element('bar');
  expect(QualityRendering.applyCross(bar, BAD, '#808080')).toBe(true);
  expectCrossOver(bar);
  const strokes = () =>
    [...document.querySelectorAll('.kyvCross line')].map((line) => line.getAttribute('stroke'));
  expect(strokes()).toEqual(['#FF0000', '#FF0000']);
  expect(getComputedStyle(bar).opacity).toBe('0.4');
  // The style sheet's calm grey holds on a display; the attribute shows where there is none.
  expect(getComputedStyle(document.querySelector('line') as Element).stroke).toBe('rgb(128, 128, 128)');

  expect(QualityRendering.applyCross(bar, OFF_SCAN, '#123456')).toBe(true);
  expect(strokes()).toEqual(['#123456', '#123456']);

  expect(QualityRendering.applyCross(bar, GOOD, '#808080')).toBe(false);
  expect(crosses().map((cross) => getComputedStyle(cross).display)).toEqual(['none']);
  expect(getComputedStyle(bar).opacity).toBe('1');
});

test('a positioned shape stays in its place', () => {
  element('shape').style.cssText = 'position: absolute; left: 50px; top: 60px';
  const before = box(element('bar').getBoundingClientRect());
  QualityRendering.applyCross(element('bar'), BAD, '#808080');
  expect(box(element('bar').getBoundingClientRect())).toEqual(before);
  expectCrossOver(element('bar'));
});

test('a cross drawn in a closed section lies over its element once the section opens', async () => {
  element('shape').style.display = 'none';
  QualityRendering.applyCross(element('bar'), BAD, '#808080');
  element('shape').style.display = '';
  // The resize observer reports the opened shape only later, so the position has to be waited for.
  await vi.waitFor(() => expectCrossOver(element('bar')), 10_000);
});

test('however often it is drawn, a cross follows the content area with one subscription and ends with the element', () => {
  const subscribe = vi.spyOn(bus, 'subscribe');
  const position = vi.spyOn(QualityRendering, '_positionCross');
  const resize = () => {
    position.mockClear();
    bus.publish(Constants.EVENT_CONTENT_AREA_RESIZED);
    return position.mock.calls.length;
  };
  for (let i = 0; i < 3; i++) QualityRendering.applyCross(element('bar'), BAD, '#808080');
  expect(subscribe).toHaveBeenCalledTimes(1);

  // A template may renew the indicator beside its cross.
  const renewed = element('bar').cloneNode() as HTMLElement;
  // Only the bar goes; its cross stays in the shape and is found again through the renewed bar's
  // parent.
  element('bar').replaceWith(renewed);
  QualityRendering.applyCross(renewed, BAD, '#808080');
  renewed.style.width = '200px';
  expect(resize()).toBe(1);
  expectCrossOver(renewed);

  QualityRendering.applyCross(renewed, GOOD, '#808080');
  // A hidden cross keeps its subscription but isn't positioned.
  expect(resize()).toBe(0);
  QualityRendering.applyCross(renewed, BAD, '#808080');
  // Disposal reaches the visible cross inside the shape and ends its subscription.
  ko.removeNode(element('shape'));
  expect(resize()).toBe(0);
});
