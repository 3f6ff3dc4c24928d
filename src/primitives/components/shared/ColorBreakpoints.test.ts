import { expect, test } from 'vitest';
import { ColorBreakpoints } from './ColorBreakpoints.ts';

const STATES = '0:red,1:yellow,2:green,3:#0000ff';
const RANGES = '10-20:amber,-5:blue,:grey';

test.each([
  { format: STATES, value: 0, color: 'red' },
  { format: STATES, value: 3, color: '#0000ff' },
  { format: STATES, value: 4, color: null },
  { format: STATES, value: '1', color: null },
  { format: RANGES, value: 10, color: 'amber' },
  { format: RANGES, value: 20, color: 'amber' },
  { format: RANGES, value: 3, color: 'blue' },
  { format: RANGES, value: 25, color: 'grey' },
  { format: RANGES, value: Number.NaN, color: 'grey' },
  { format: '"on" : "green" ', value: 'on', color: 'green' },
  { format: '"b"-"d":red', value: 'c', color: 'red' },
  { format: 'null:grey', value: null, color: 'grey' },
  { format: 'null:grey', value: 0, color: null },
  { format: '', value: '', color: null },
  { format: '1:red:blue', value: 1, color: null },
  { format: '1-2-3:red', value: 2, color: null },
  { format: null, value: 1, color: null },
])('$format colours $value $color', ({ format, value, color }) => {
  expect(new ColorBreakpoints(format).getColor(value)).toBe(color);
});
