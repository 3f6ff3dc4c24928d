import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { ComposerViewModelSelector } from '#pelori/content/ComposerViewModelSelector.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { TabularMenuViewModels } from './TabularMenuViewModels.ts';

let server: ServerDataDouble;
beforeEach(() => {
  vi.useFakeTimers();
  server = new ServerDataDouble();
  ComposerViewModelSelector.register();
  vi.spyOn(CellViewModelSelector, 'ensureViewModelsAvailable').mockImplementation((_columns, onReady) =>
    onReady?.(true),
  );
  vi.spyOn(CellViewModelSelector, 'createViewModel').mockImplementation(() => new PointParamViewModel());
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  bus.clear(Constants.TOPIC_MENU_LISTS);
});

const columnDefinition = ['icon', 'list', 'asset'].map((name) => ({ name, elementType: 'alphanumeric' }));
const menu = {
  type: 'tabular',
  visualization: 'menu',
  name: 'Menu',
  expanded: true,
  context: { type: 'List' },
  columnDefinition,
  configuredFilters: [{ name: 'Mine' }],
};
const cell = (point: string, data: string) => ({ source: { point, quality: 0x2c0, value: { data } } });
const published = () => {
  vi.runAllTimers();
  return bus.last(Constants.TOPIC_MENU_LISTS)?.map(({ source }) => source);
};

test('a menu tells its rows, whatever the operator looks at and filters', () => {
  const menus = new TabularMenuViewModels();
  const show = (pointName: string, pointType: string) =>
    menus.processViewDefinition({ pageParts: [{ ...menu }] }, null, {
      pointName,
      pointType,
      inputContext: { tagNames: ['Pump 1'] },
    });
  show('Pump 1', 'equipment');
  expect(published()).toBeUndefined();
  const cells = [cell('', ''), cell('$LIST1', 'My Day'), cell('', 'Area 1')];
  const update = { totalRows: 1, rows: [{ index: 0, completeData: true, cells }] };
  server.replyTo('createTableCursor')('Cursor', update);
  const rows = [{ point: '$LIST1', value1: 'My Day', value2: 'Area 1' }];
  expect(published()).toEqual(rows);

  server.takeRequests();
  bus.publish(Constants.TOPIC_FILTER_SHORTCUT, { command: { name: 'InAlarm', ownerName: 'Pumps' } });
  bus.publish(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, ['Pump 1']);
  expect(server.takeRequests()).toEqual([]);
  for (const [point, type] of [
    ['Pump 2', 'equipment'],
    ['Area 1', 'asset'],
  ] as const) {
    show(point, type);
    const reply = server.replyTo('updateTableCursor');
    const requests = server.takeRequests().map(([operation, , , filter]) => [operation, filter]);
    expect(requests).toEqual([['updateTableCursor', { assets: [point], namedFilters: [] }]]);
    reply(update);
  }
  expect(published()).toEqual(rows);
  expect(menus.menuViewModels).toHaveLength(1);
  expect(bus.last(Constants.TOPIC_FILTER_CONFIG)).toEqual([]);
});
