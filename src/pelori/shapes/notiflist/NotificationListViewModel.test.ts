import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { NotificationListViewModel } from './NotificationListViewModel.ts';

const PART = {
  listItemTemplate: 'app-alarm-item-card',
  initialPageSize: '25',
  defaultSortDisplayElementBinding: 'time',
  defaultSortDirection: 'descending',
  columnDefinition: [{ name: 'time', label: 'Time', sortable: true }, { name: 'source' }],
};

const published = vi.fn();
const subscriptions: BusSubscription[] = [];
let list: NotificationListViewModel;
beforeEach(() => {
  list = new NotificationListViewModel();
  list.initialise({ definition: PART });
  for (const topic of [
    Constants.TOPIC_SHOW_NOTIFICATION,
    Constants.TOPIC_HIDE_NOTIFICATION,
    Constants.TOPIC_COMMAND_NAVIGATEINTERNAL,
  ] as const) {
    subscriptions.push(bus.subscribe(topic, (message) => published(topic, message)));
  }
});
afterEach(() => {
  list.destroy();
  for (const subscription of subscriptions.splice(0)) subscription.dispose();
  published.mockReset();
  vi.restoreAllMocks();
});

const tell = (detail: object) => ({ detail }) as Parameters<NotificationListViewModel['updatePagination']>[1];

test('the display’s part becomes the attributes; what it leaves out gives none', () => {
  expect(list.scrollWindowSizes).toEqual([5, 10, 15, 20, 25, 50]);
  expect(list.scrollWindowSizeDesired()).toBe(25);
  expect(JSON.parse(list.columns() ?? '')).toEqual(PART.columnDefinition);
  expect(list.pointData()).toBeUndefined();
  expect(list.equipmentFilters()).toBe('');
  expect(list.sortControl.currentSort()?.label()).toBe('Time');
});

test('the page follows the server, and the controls of this list alone', () => {
  list.updatePagination(null, tell({ itemOffset: 20, pageSize: 10, totalItems: 35 }));
  list.updatePagination(null, tell({ totalNotificationCount: 99 }));
  expect(list.requestedItemOffset()).toBe(20);
  expect(list.scrollWindowSizeDesired()).toBe(10);
  expect(list.paginationControl.totalItems()).toBe(35);
  list.paginationControl.nextPage();
  new NotificationListViewModel().sortControl.toggleSort('source');
  bus.publish(Constants.EVENT_SELECTION_CHANGED, { caller: {}, offset: 0 });
  expect(list.requestedItemOffset()).toBe(30);
  list.sortControl.toggleSort('source');
  expect(list.requestedSort()).toBe('source');
  expect(list.requestedSortDirection()).toBe('ascending');

  // The last page has emptied: the operator must not take that for an empty list.
  list.updatePagination(null, tell({ itemOffset: 30, pageSize: 10, totalItems: 30 }));
  expect(list.requestedItemOffset()).toBe(20);
  list.updatePagination(null, tell({ itemOffset: 20, pageSize: 10, totalItems: 0 }));
  expect(list.requestedItemOffset()).toBe(0);
});

test('a click on a card leads to its equipment', () => {
  list.navigateToEquipment(null, tell({}));
  list.navigateToEquipment(null, tell({ point: 'PUMP1' }));
  expect(published.mock.calls).toMatchObject([
    ['command.NavigateInternal', { command: { context: { point: 'PUMP1' } } }],
  ]);
});

test('every notice of a silent server goes when it is heard of again', () => {
  const titles = () => published.mock.calls.splice(0).map(([topic, { title }]) => [topic, title]);
  for (const errorType of ['other', 'failedtoconnect', 'disconnect', 'disconnect']) {
    list.showError(null, tell({ errorType, lastAnswerTime: Date.now() - 35_000 }));
  }
  expect(published.mock.lastCall?.[1].description()).toContain('35 seconds ago');
  const [noConnection, lost] = ['Cannot connect to server', 'Connection to the server has been lost'];
  expect(titles()).toEqual([noConnection, lost, lost].map((title) => ['showNotification', title]));
  list.updatePagination(null, tell({ itemOffset: 0, pageSize: 10, totalItems: 0 }));
  list.updatePagination(null, tell({ itemOffset: 0, pageSize: 10, totalItems: 0 }));
  expect(titles()).toEqual([noConnection, lost].map((title) => ['hideNotification', title]));
});
