import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import type { FilterConfigEntry } from '#pelori/content/MainContentViewModelBase.ts';
import { FilterDefinition } from '#pelori/data/ViewDefinition.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { FilterControlViewModel, type FilterItemViewModel } from './FilterControlViewModel.ts';

let pane: FilterControlViewModel;
beforeAll(() => {
  pane = new FilterControlViewModel();
});
beforeEach(() => {
  vi.spyOn(PeloriFunctionalLogger, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

const table = (id: string, filters: object[], more = {}) => ({
  id,
  title: `${id}s`,
  context: { type: id },
  filters: filters.map((filter) => new FilterDefinition(filter)),
  ...more,
});
const inAlarm = { name: 'InAlarm', label: 'In Alarm', defaultSortColumn: 'Time' };
const stopped = { name: 'Stopped', label: 'Stopped' };

const configure = (...tables: object[]) =>
  bus.publish(Constants.TOPIC_FILTER_CONFIG, tables as FilterConfigEntry[]);

const entries = (): FilterItemViewModel[] =>
  pane.typeFilters.filters().flatMap((entry) => [entry, ...entry.children.filters()]);
const marked = () =>
  entries()
    .filter(({ state }) => state())
    .map(({ label }) => label());

/** Clicks an entry as its template does; true when nothing happens. */
const choose = (label: string) =>
  publishCommand({ command: entries().find((entry) => entry.label() === label)?.command });

describe('a choice', () => {
  beforeEach(() => configure(table('Pump', [inAlarm, stopped]), table('Well', [])));

  test.each([
    { label: 'In Alarm', marks: ['Pumps', 'In Alarm'], text: 'In Alarm' },
    { label: 'All Pumps', marks: ['Pumps', 'All Pumps'], text: 'Pumps' },
    { label: 'Wells', marks: ['Wells'], text: 'Wells' },
    { label: 'All Equipment', marks: ['All Equipment'], text: 'All Equipment' },
  ])('$label is marked and told', ({ label, marks, text }) => {
    choose('Stopped');
    expect(choose(label)).toBe(false);
    expect(marked()).toEqual(marks);
    expect(pane.currentFilterText()).toBe(text);
    expect(PeloriFunctionalLogger.error).not.toHaveBeenCalled();
  });

  test('of a table goes by its filters', () => {
    expect(entries().map(({ label }) => label())).toEqual([
      'All Equipment',
      'Pumps',
      'All Pumps',
      'In Alarm',
      'Stopped',
      'Wells',
    ]);
    expect(choose('Pumps')).toBe(true);
    choose('In Alarm');
    expect(bus.last(Constants.TOPIC_FILTER_SHORTCUT)).toMatchObject({
      command: { name: 'InAlarm', ownerName: 'Pump', isReset: false, sort: 'Time' },
    });
    expect(pane.getFilterState({ type: 'Pump' })).toEqual({
      Key_Pump: { state: true, activeChildren: ['InAlarm'] },
    });
  });
});

test("all equipment has the station's name for it, before and after the tables are there", () => {
  const station = new StationDouble().install();
  station.strings[317] = 'Alle Anlagen';
  const { typeFilters, currentFilterText } = new FilterControlViewModel();
  expect(currentFilterText()).toBe('Alle Anlagen');
  configure(table('Pump', [stopped]));
  expect([currentFilterText(), typeFilters.filters()[0]?.label()]).toEqual(['Alle Anlagen', 'Alle Anlagen']);
  station.remove();
});

test.each([
  { name: 'nothing chosen', tables: [table('Pump', [stopped]), table('Well', [])], text: 'All Equipment' },
  {
    name: 'a filter on',
    tables: [
      table('Well', [stopped]),
      table('Pump', [inAlarm, { ...stopped, state: true }], { isChosen: true }),
    ],
    text: 'Stopped',
  },
  {
    name: 'one table alone',
    tables: [table('Well', [stopped]), table('Pump', [inAlarm], { isChosen: true })],
    text: 'Pumps',
  },
  { name: 'no tables', tables: [], text: 'All Equipment' },
])('a display that is found again with $name says so', ({ tables, text }) => {
  configure(...tables);
  expect(pane.currentFilterText()).toBe(text);
});
