import ko from 'knockout';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { SortDefinition } from '#pelori/data/ViewDefinition.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PaginationViewModel } from './PaginationViewModel.ts';
import pagination from './pagination.html?raw';
import { SortControlViewModel } from './SortControlViewModel.ts';
import sortControl from './sortControl.html?raw';

let subscription: BusSubscription;

beforeEach(() => {
  BindingsRegistry.register();
  document.body.innerHTML = `${pagination}${sortControl}<div data-bind="template: { name, data: control }"></div>`;
});
afterEach(() => {
  subscription.dispose();
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

test('a page bar leads to its pages', async () => {
  const offset = ko.observable(0);
  const control = new PaginationViewModel();
  control.initialise(offset, 10, 100);
  subscription = bus.subscribe(Constants.EVENT_SELECTION_CHANGED, (message) => {
    offset(message.offset ?? -1);
  });
  ko.applyBindings({ name: 'kyvPaginationTemplate', control }, document.body);
  const current = () => document.querySelector('[aria-current]')?.textContent;

  for (const [name, expected] of [
    ['4', '4'],
    ['Next page', '5'],
    ['Last page', '10'],
    ['Previous page', '9'],
    ['First page', '1'],
  ] as const) {
    await page.getByRole('button', { name, exact: true }).click();
    expect(current()).toBe(expected);
  }
  expect(page.getByRole('button', { name: 'First page' }).element().ariaDisabled).toBe('true');
});

test('a sort control offers columns and directions, and closes after the choice', async () => {
  const sort = ko.observable<SortDefinition | null>(null);
  const control = new SortControlViewModel();
  control.initialise(
    ['Name', 'Flow'].map((name) => ({ name, label: name, sortable: true })),
    sort,
  );
  subscription = bus.subscribe(Constants.EVENT_SORT_CHANGED, ({ newSortName }) => {
    sort(new SortDefinition(newSortName ?? '', 'ascending'));
  });
  ko.applyBindings({ name: 'kyvSortControlTemplate', control }, document.body);
  const face = document.querySelector('.sortDropDown') as HTMLElement;
  expect(face.classList.contains('hidden')).toBe(true);

  sort(new SortDefinition('Name', 'descending'));
  expect(face.classList.contains('hidden')).toBe(false);
  await page.getByText('Sort by:').click();
  await page.getByRole('button', { name: 'Flow' }).click();
  expect(face.querySelector('.dropDown')?.checkVisibility()).toBe(false);
  expect(face.querySelector('.highlight')?.textContent).toBe('Flow');
  expect([...face.querySelectorAll('.selectedItem')].map(({ textContent }) => textContent)).toEqual([
    'Flow',
    'Ascending',
  ]);
});
