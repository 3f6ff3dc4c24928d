/*
 * Checks the polygon markers by recording each corner they draw on a stub context, as a rounded
 * offset from the centre.
 */
import { expect, test } from 'vitest';
import { TrazelsMarkerStyles } from './TrazelsMarkerStyles.ts';

test.each([
  { name: 'triangle', draw: TrazelsMarkerStyles.triangle, corners: ['0,-10', '9,5', '-9,5'] },
  {
    name: 'down triangle',
    draw: TrazelsMarkerStyles.shapeFunction(3, Math.PI),
    corners: ['0,10', '-9,-5', '9,-5'],
  },
  { name: 'square', draw: TrazelsMarkerStyles.square, corners: ['7,-7', '7,7', '-7,7', '-7,-7'] },
  { name: 'star', draw: TrazelsMarkerStyles.star, corners: ['0,-10', '6,8', '-10,-3', '10,-3', '-6,8'] },
])('a $name around its point', ({ draw, corners }) => {
  const drawn: string[] = [];
  const context = {
    beginPath() {},
    // Canvas y grows downwards, so '0,-10' is straight up; the triangle's second corner, at 120°,
    // is 8.66 right and 5 down, hence '9,5'.
    lineTo: (x: number, y: number) => drawn.push(`${Math.round(x - 100)},${Math.round(y - 100)}`),
    closePath() {},
    fill() {},
    stroke() {},
  };
  draw({} as never, 'Trace0000', context as never, 100, 100, 'red', 10);
  expect(drawn).toEqual(corners);
});
