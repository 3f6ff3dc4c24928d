import { expect, test } from 'vitest';
import { HeaderTitles } from './HeaderTitles.ts';

test('every title but the first stands behind a separator', () => {
  const titles = new HeaderTitles();
  const shown = () => titles.items().map(({ title, separatorVisible }) => [title(), separatorVisible()]);
  titles.addToBack('Filter');
  const first = titles.addToFront('Pump');
  titles.addToBack('Asset');
  expect(shown()).toEqual([
    ['Pump', false],
    ['Filter', true],
    ['Asset', true],
  ]);
  titles.remove(first);
  expect(shown()).toEqual([
    ['Filter', false],
    ['Asset', true],
  ]);
});
