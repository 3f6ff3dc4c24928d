import { expect, test } from 'vitest';
import { chooseDirection, markBand, ZoomDirection } from './zoomBand.ts';

const { Free, Horizontal, Vertical } = ZoomDirection;
const ALL = { horizontal: true, vertical: true, free: true };
const STRAIGHT = { ...ALL, free: false };

test.each([
  { name: 'a flat drag', to: [100, 46], direction: Horizontal },
  { name: 'a slanted drag', to: [100, 47], direction: Free },
  { name: 'a steep drag', to: [2, 7], direction: Vertical },
  { name: 'a flat band that grew', to: [200, 1], present: Horizontal, direction: Horizontal },
  { name: 'a free band that grew, or a fast first move', to: [100, 10], present: Free, direction: Free },
  { name: 'a free band that is short still', to: [8, 1], present: Free, direction: Horizontal },
  {
    name: 'twice as high as wide, straight bands only',
    to: [30, 60],
    modes: STRAIGHT,
    direction: Horizontal,
  },
  { name: 'higher still, straight bands only', to: [30, 61], modes: STRAIGHT, direction: Vertical },
  {
    name: 'a steep drag while the values are locked',
    to: [2, 70],
    modes: { ...STRAIGHT, vertical: false },
    direction: Horizontal,
  },
])('$name', ({ to: [x = 0, y = 0], present = null, modes = ALL, direction }) => {
  expect(chooseDirection({ x: 0, y: 0 }, { x, y: -y }, present, modes)).toBe(direction);
});

const PLOT = { x: 50, y: 0, w: 400, h: 300 };

test.each([
  { name: 'the pressed end snaps', from: [55, 100], to: [135, 100], x: [50, 135] },
  { name: 'the other end snaps', from: [300, 100], to: [431, 100], x: [300, 450] },
  { name: 'neither end snaps', from: [70, 100], to: [430, 100], x: [70, 430] },
  { name: 'a drag towards the near edge keeps its length', from: [440, 100], to: [449, 100], x: [440, 450] },
  { name: 'the plot bounds the band', from: [300, 100], to: [600, 100], x: [300, 450] },
  { name: 'too short, although an end would snap', from: [71, 100], to: [69, 100], x: null },
  { name: 'out of the plot over the near edge', from: [65, 100], to: [30, 100], x: null },
  { name: 'both ends', from: [100, 290], to: [200, 200], direction: Free, x: [100, 200], y: [200, 300] },
  { name: 'free without a height', from: [100, 100], to: [200, 101], direction: Free, x: null },
  { name: 'a low plot snaps less', from: [65, 10], to: [200, 10], plot: { ...PLOT, h: 60 }, x: [65, 200] },
])('$name', ({ from, to, direction = Horizontal, plot = PLOT, x, y = null }) => {
  const [press, pointer] = [from, to].map(([px = 0, py = 0]) => ({ x: px, y: py })) as [never, never];
  expect(markBand(press, pointer, direction, plot, true)).toEqual(x && { x, y });
});
