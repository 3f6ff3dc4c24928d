import { expect, test } from 'vitest';
import { GeometryUtils } from './GeometryUtils.ts';
import { SVGUtils } from './SVGUtils.ts';
import { easeInOut, interpolate } from './Transition.ts';

test('a null breaks a line', () => {
  const points = [{ x: 0, y: 0 }, { x: 1, y: 2 }, null, { x: 3, y: 4 }];
  expect(SVGUtils.getPathString(points)).toBe('M0 0 L1 2 M3 4 ');
  expect(SVGUtils.getPathString([null, null])).toBe('');
  expect(SVGUtils.getTransformString(0, 52, 0, 1, 1)).toBe('translate(0, 52) rotate(0) scale(1, 1)');
});

test('angles grow clockwise from the top', () => {
  const right = GeometryUtils.convertPolarToCartesianCoordinates(10, Math.PI / 2);
  expect(right).toEqual({ x: expect.closeTo(10), y: expect.closeTo(0) });
  const down = GeometryUtils.convertPolarToCartesianCoordinates(10, Math.PI);
  expect(down).toEqual({ x: expect.closeTo(0), y: expect.closeTo(10) });
});

test('lines meet at a place on the first one', () => {
  const meet = (q1x: number, q2x: number, between?: boolean) =>
    GeometryUtils.getLineLineIntersection(0, 0, 4, 0, q1x, -1, q2x, 1, between);
  expect(meet(1, 1, true)).toEqual({ x: 1, y: 0, relativeOffset: 0.25 });
  expect(meet(8, 8)).toEqual({ x: 8, y: 0, relativeOffset: 2 });
  expect(meet(8, 8, true)).toBeNull();
  expect(GeometryUtils.getLineLineIntersection(0, 0, 4, 0, 0, 1, 4, 1)).toBeNull();
});

test('a transition ends exactly at its end, also from and to what is no number', () => {
  expect([easeInOut(0), easeInOut(0.5), easeInOut(1), easeInOut(1.2)]).toEqual([0, 0.5, 1, 1]);
  expect(interpolate(10, 20, 0.5)).toBe(15);
  expect(interpolate(Number.NaN, 20, 0.5)).toBe(20);
  expect(interpolate(Number.POSITIVE_INFINITY, 20, 0.5)).toBe(20);
});
