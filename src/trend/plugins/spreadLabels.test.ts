import { expect, test } from 'vitest';
import { spreadLabels } from './spreadLabels.ts';

test.each([
  { name: 'equal ones end one height apart', tops: [50, 50], spread: [40, 60] },
  { name: 'those with room stay', tops: [90, 10, 50], spread: [90, 10, 50] },
  { name: 'each keeps its order', tops: [52, 50, 10], spread: [61, 41, 10] },
  { name: 'none goes under the flag', tops: [5, 5, 90], highest: 30, spread: [30, 50, 90] },
  { name: 'none leaves the trend', tops: [95, 95, 10], lowest: 100, spread: [80, 100, 10] },
])('of labels 20 high, $name', ({ tops, highest, lowest, spread }) => {
  expect(spreadLabels(tops, 20, highest, lowest)).toEqual(spread);
});
