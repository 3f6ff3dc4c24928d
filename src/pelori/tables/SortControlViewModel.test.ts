import ko from 'knockout';
import { afterEach, expect, test } from 'vitest';
import { SortDefinition } from '#pelori/data/ViewDefinition.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { SortControlViewModel } from './SortControlViewModel.ts';

const COLUMNS = [
  { name: 'Name', label: 'Name', sortable: true },
  { name: 'Icon', label: '' },
  { name: 'Flow', label: 'Flow rate', sortable: true },
  { name: 'Alarm', label: 'Alarm', sortable: true, elementType: 'alarmicon' },
];
const TOPICS = [
  Constants.EVENT_SORT_CHANGED,
  Constants.EVENT_DIRECTION_CHANGED,
  Constants.EVENT_SORT_AND_DIRECTION_CHANGED,
] as const;

const subscriptions: BusSubscription[] = [];
afterEach(() => {
  for (const subscription of subscriptions.splice(0)) subscription.dispose();
});

function makeControl(sort: SortDefinition | null) {
  const owned = ko.observable(sort);
  const control = new SortControlViewModel();
  control.initialise(COLUMNS, owned);
  const requests: unknown[] = [];
  for (const topic of TOPICS) {
    subscriptions.push(
      bus.subscribe(topic, ({ caller, ...choice }) => {
        if (caller === control) requests.push([topic, choice]);
      }),
    );
  }
  const look = () => ({
    column: control.currentSort()?.name,
    direction: control.currentDirection()?.name,
    marked: [...control.sortItems(), ...control.directionItems()]
      .filter((item) => item.active())
      .map(({ name }) => name),
  });
  return { control, owned, requests, look };
}

test('follows the sort of its owner', () => {
  const { control, owned, look } = makeControl(null);
  expect(control.sortItems().map(({ name, label }) => [name, label()])).toEqual([
    ['Name', 'Name'],
    ['Flow', 'Flow rate'],
    ['Alarm', 'Alarm'],
  ]);
  expect(look()).toEqual({ column: undefined, direction: undefined, marked: [] });
  owned(new SortDefinition('Flow', 'Ascending'));
  expect(look()).toEqual({ column: 'Flow', direction: 'ascending', marked: ['Flow', 'ascending'] });
  owned(new SortDefinition('Icon', 'DESC'));
  expect(look()).toEqual({ column: 'Flow', direction: 'descending', marked: ['descending'] });
  owned(null);
  expect(look()).toEqual({ column: 'Flow', direction: 'descending', marked: [] });
});

test('asks for another sort without taking it on', () => {
  const { control, requests, look } = makeControl(new SortDefinition('Name', 'descending'));
  control.toggleSort('Name');
  control.toggleSort('Flow');
  control.toggleSort('Alarm');
  const [name] = control.sortItems();
  const [, descending] = control.directionItems();
  if (name) control.setSort(name);
  if (descending) control.setDirection(descending);
  expect(requests).toEqual([
    ['directionchanged', { newDirectionName: 'ascending' }],
    ['sortanddirectionchanged', { newSortName: 'Flow', newDirectionName: 'ascending' }],
    ['sortanddirectionchanged', { newSortName: 'Alarm', newDirectionName: 'descending' }],
    ['sortchanged', { newSortName: 'Name' }],
    ['directionchanged', { newDirectionName: 'descending' }],
  ]);
  expect(look()).toMatchObject({ column: 'Name', direction: 'descending' });
});

test('a heading does nothing while there is no sort', () => {
  const { control, requests } = makeControl(null);
  control.toggleSort('Name');
  expect(requests).toEqual([]);
});
