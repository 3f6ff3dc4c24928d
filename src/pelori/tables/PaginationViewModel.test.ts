import ko from 'knockout';
import { afterEach, expect, test } from 'vitest';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PaginationViewModel } from './PaginationViewModel.ts';

const offset = ko.observable(0);
const pageSize = ko.observable(10);
const total = ko.observable(100);

afterEach(() => {
  offset(0);
  pageSize(10);
  total(100);
});

/** The bar as an operator reads it: the current page in brackets, arrows where they work. */
function barOf(pager: PaginationViewModel): string {
  const pages = pager
    .pageButtons()
    .map((item) => (item.enabled() ? item.index() + 1 : `[${item.index() + 1}]`));
  const back = pager.firstViewModel.enabled() && pager.previousViewModel.enabled();
  const forth = pager.lastViewModel.enabled() && pager.nextViewModel.enabled();
  return [...(back ? ['<'] : []), ...pages, ...(forth ? ['>'] : [])].join(' ');
}

function makePager(): PaginationViewModel {
  const pager = new PaginationViewModel();
  pager.initialise(offset, pageSize, total);
  return pager;
}

test.each([
  { at: 0, items: 100, bar: '[1] 2 3 4 5 >' },
  { at: 10, items: 100, bar: '< 1 [2] 3 4 5 >' },
  { at: 40, items: 100, bar: '< 3 4 [5] 6 7 >' },
  { at: 80, items: 100, bar: '< 6 7 8 [9] 10 >' },
  { at: 90, items: 100, bar: '< 6 7 8 9 [10]' },
  { at: 20, items: 30, bar: '< 1 2 [3]' },
  { at: 0, items: 7, bar: '[1]' },
  { at: 0, items: 0, bar: '' },
  { at: 60, items: 30, bar: '< 1 2 3 >' },
])('$items items from $at on: $bar', ({ at, items, bar }) => {
  const pager = makePager();
  total(items);
  offset(at);
  expect(barOf(pager)).toBe(bar);
  expect(pager.hasMultiplePages()).toBe(items > 10);
});

test('asks for a page and stays where it is until its owner moves', () => {
  const pager = makePager();
  const asked: unknown[] = [];
  const subscription = bus.subscribe(
    Constants.EVENT_SELECTION_CHANGED,
    (message) => message.caller === pager && asked.push(message.offset),
  );
  pager.previousPage();
  pager.firstPage();
  pager.nextPage();
  pager.lastPage();
  const [current, second] = pager.pageButtons();
  if (current && second) [current, second].forEach((item) => void pager.changePage(item));
  expect(asked.splice(0)).toEqual([10, 90, 10]);
  expect(barOf(pager)).toBe('[1] 2 3 4 5 >');

  offset(20);
  pageSize(15);
  expect(barOf(pager)).toBe('< 1 [2] 3 4 5 >');
  pager.nextPage();
  offset(150);
  pager.nextPage();
  expect(asked).toEqual([30, 90]);
  subscription.dispose();
});

test('changes only the inputs that were given as numbers', () => {
  const pager = new PaginationViewModel();
  pager.initialise(offset, pageSize, 0);
  pager.update(50, 1, 30);
  expect(barOf(pager)).toBe('[1] 2 3 >');
});
