/*
 * Drives a simulated plant through the client services, over the message bus that connectPage
 * returns, and checks what a page gets to see. Each test starts with a plant and a page of its own
 * on a fake clock, so values, timers and pushed updates move only when the test advances the time.
 * Tables are first looked up by label in a view definition, then opened as cursors whose JSON
 * updates are collected in an array. Lists of points lie outside the plant, so the test that makes
 * one also deletes it.
 */
import { firstValueFrom, type Observable } from 'rxjs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { EventManagerService } from '#services/services/EventManagerService.ts';
import { ListService } from '#services/services/ListService.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { NotificationService } from '#services/services/NotificationService.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import { TableCursorService } from '#services/services/TableCursorService.ts';
import { ViewDefinitionService } from '#services/services/ViewDefinitionService.ts';
import {
  NotifActionType,
  NotifCountType,
  type NotifSubscribeResponse,
  NotifSubscribeType,
  SubscribeStatusType,
} from '#services/wire/generated/Notification.js';
import { ErrorState, PointValueType } from '#services/wire/generated/PointData.js';
import { connectPage } from './connectPage.ts';
import { Plant } from './Plant.ts';

const PUMP = 'pumpwg030sup001';
const FLOW = { pointName: PUMP, parameterName: 'PV' };

interface Row {
  index: number;
  completeData: boolean;
  cells: { source?: { point: string; value: { data: number; text?: string } } }[];
}

interface Update {
  totalRows: number;
  /**
   * Names a state of the rows that a later lock or navigation list can go back to.
   */
  updateId: number;
  sequenceNo: number;
  isTableLocked: boolean;
  rows: Row[];
}

let plant: Plant;
let page: MessageBus;
let pointData: PointDataService;
let tables: TableCursorService;
beforeEach(() => {
  // Half a second past 07:08:09: the plant counts whole seconds, so the few 1 ms steps below don't
  // reach the next value.
  vi.useFakeTimers({ now: new Date('2024-05-06T07:08:09.5Z') });
  plant = new Plant();
  page = connectPage(plant);
  pointData = new PointDataService(page);
  tables = new TableCursorService(page);
});
afterEach(() => {
  vi.useRealTimers();
});

/** The tables of a display, by their labels. */
async function tableIds(point?: string, view?: string): Promise<Map<string, string>> {
  const { def } = await firstValueFrom(
    new ViewDefinitionService(page).getViewDefinition(JSON.stringify({ point, view }), '{}'),
  );
  const { pageParts } = JSON.parse(def) as { pageParts: { label: string; name: string }[] };
  return new Map(pageParts.map(({ label, name }) => [label, name]));
}

/**
 * The first update is sent from a timer, hence the 1 ms after subscribing. The stream stays
 * subscribed, so the returned array goes on filling as the test advances the clock.
 */
function updates(stream: Observable<{ updateInfo: string }>): Update[] {
  const received: Update[] = [];
  stream.subscribe(({ updateInfo }) => received.push(JSON.parse(updateInfo)));
  vi.advanceTimersByTime(1);
  return received;
}

test('a display is found whatever the case of its point', async () => {
  const views = new ViewDefinitionService(page);
  const { def } = await firstValueFrom(views.getViewDefinition('{"point":"well01"}', '{}'));
  expect(JSON.parse(def).viewContext).toMatchObject({ pointName: 'Well01', pointType: 'Equipment' });
});

test('a press on a value leads to its trend', async () => {
  const context = { point: PUMP, param: 'StaticPressure', view: 'ParameterTrend' };
  const views = new ViewDefinitionService(page);
  const { def } = await firstValueFrom(views.getViewDefinition(JSON.stringify(context), '{}'));
  const { pageParts, viewContext } = JSON.parse(def);
  const [plot, ...others] = pageParts[0].trendDefinition.table.columnDefinition;
  // The label keeps its space while the parameter's name loses it, as Plant strips all but word
  // characters; no second curve may come along.
  expect([viewContext.viewLabel, plot.param, others]).toEqual(['Static Pressure', 'StaticPressure', []]);
});

// Sorts and filters that parse but have the wrong shape, one that isn't JSON, and "constructor", a
// name that plain objects inherit and a careless lookup would find.
test.each([
  { sort: '{}', filter: '{"namedFilters":5}' },
  { sort: '{"orderedSorts":[{}]}', filter: '{"namedFilters":["constructor"]}' },
  { sort: '{"orderedSorts":5}', filter: '{"assets":{}}' },
  { sort: 'no JSON', filter: '{}' },
])(
  'a table asked for with the sort $sort and the filter $filter harms nobody else',
  async ({ sort, filter }) => {
    const [table = ''] = (await tableIds()).values();
    // RxJS throws an error that has no handler from a timer, which would fail the test, so the
    // empty handlers take it.
    tables.createTableCursor(table, '{}', '{}', 0, 20).subscribe({ error: () => {} });
    vi.advanceTimersByTime(1);
    tables.updateTableCursor(table, sort, filter, 0, 20).subscribe({ error: () => {} });
    // Lets the interval tick for 10 s: a throw that failStream didn't catch would come out of this
    // call.
    vi.advanceTimersByTime(10_000);
    // tableIds reads the shared variable, so the second page has to take the place of the first.
    page = connectPage(new Plant());
    const [other = ''] = (await tableIds()).values();
    const [update] = updates(new TableCursorService(page).createTableCursor(other, '{}', '{}', 0, 5));
    expect(update?.rows).toHaveLength(5);
  },
);

const names = ({ rows }: Update): unknown[] => rows.map(({ cells }) => cells[1]?.source?.value.data);

describe('points', () => {
  test('a value is the same live, in the history, in a table and in a list', async () => {
    const [read] = await firstValueFrom(pointData.readPointData([FLOW]));
    // End 0 means now, and 1000 ms make a step of 1 s: the samples lie at now - 2, now - 1 and
    // now.
    const history = await firstValueFrom(pointData.getPointHistory(0, 3, 1000, 0, [FLOW]));
    expect(history.times?.time.at(-1)).toBe(Math.floor(Date.now() / 1000));
    expect(history.values[0]?.value.at(-1)?.dble).toBe(read?.value);
    // A minute ahead is cut back to now, so both replies are equal as long as the clock stands
    // still.
    const future = Date.now() / 1000 + 60;
    expect(await firstValueFrom(pointData.getPointHistory(future, 3, 1000, 0, [FLOW]))).toEqual(history);

    const table = (await tableIds(PUMP)).get('Key Parameters') ?? '';
    const [update] = updates(tables.createTableCursor(table, '{}', '{}', 0, 1));
    expect(update?.rows[0]?.cells[0]?.source?.value.data).toBe(read?.value);

    const list = new SubscriptionService(page).createSubscription([FLOW], {
      includeUnits: true,
      includeRange: true,
    });
    expect(list?.items?.[0]).toMatchObject({
      value: read?.value,
      units: 'E3M3/D',
      rangeLo: 300,
      rangeHi: 400,
    });
    // The same list object is read again afterwards, so its items have to follow the plant without
    // a new subscription.
    vi.advanceTimersByTime(60_000);
    const [later] = await firstValueFrom(pointData.readPointData([FLOW]));
    expect(later?.value).not.toBe(read?.value);
    expect(list?.items?.[0]).toMatchObject({ value: later?.value, units: 'E3M3/D' });
  });

  // Each refusal has its own state: a number beyond the setting's range, a text for a real number,
  // a measured value, an unknown name.
  test.each([
    { parameterName: 'SP', value: 75.5, type: PointValueType.DT_REAL, status: ErrorState.VALID_STATE },
    { parameterName: 'SP', value: 101, type: PointValueType.DT_REAL, status: ErrorState.RANGE_ERROR },
    {
      parameterName: 'SP',
      value: 'full',
      type: PointValueType.DT_CHAR,
      status: ErrorState.DATA_NOT_CONVERTIBLE,
    },
    { parameterName: 'MODE', value: 2, type: PointValueType.DT_INT2, status: ErrorState.VALID_STATE },
    { parameterName: 'PV', value: 1, type: PointValueType.DT_REAL, status: ErrorState.READ_ONLY },
    { parameterName: 'XX', value: 1, type: PointValueType.DT_REAL, status: ErrorState.INVALID_PARAM_NAME },
  ])('writing $value to $parameterName gives $status', async ({ parameterName, value, type, status }) => {
    const point = { pointName: PUMP, parameterName };
    expect(await firstValueFrom(pointData.writePointData(point, value, type))).toMatchObject({ status });
    vi.advanceTimersByTime(2000);
    const [read] = await firstValueFrom(pointData.readPointData([point]));
    expect(read?.value === value).toBe(status === ErrorState.VALID_STATE);
  });

  test('lists of points show in the asset model and as displays of their own', async () => {
    const lists = new ListService(page);
    // Without a tag a new list is made and its tag returned; renaming changes the description,
    // while the tag stays its name.
    const tag = await firstValueFrom(lists.updatePointList(null, '$OIL', 'Night', ['Well01', PUMP]));
    await firstValueFrom(lists.renamePointList(tag, 'Night shift'));
    const shown = async () => (await firstValueFrom(pointData.getAssetModel())).lists?.children;
    expect(await shown()).toContainEqual({
      name: tag,
      description: 'Night shift',
      children: [expect.objectContaining({ name: 'Well01' }), expect.objectContaining({ name: PUMP })],
    });
    const ids = await tableIds(tag);
    expect([...ids.keys()]).toEqual(['Wells', 'Pumps', 'List']);
    const [menu] = updates(tables.createTableCursor(ids.get('List') ?? '', '{}', '{}', 0, 10));
    expect(menu?.rows.at(-1)?.cells[1]?.source).toMatchObject({ point: tag, value: { data: 'Night shift' } });
    expect(await firstValueFrom(lists.deletePointList(tag))).toBe(true);
    expect(await shown()).not.toContainEqual(expect.objectContaining({ name: tag }));
  });
});

describe('tables', () => {
  let wells: string;
  beforeEach(async () => {
    wells = (await tableIds()).get('Wells') ?? '';
  });

  test('push what changed, and never stay silent for long', () => {
    const received = updates(tables.createTableCursor(wells, '{}', '{}', 5, 3));
    expect(received[0]).toMatchObject({
      totalRows: 63,
      sequenceNo: 0,
      rows: [{ index: 5, completeData: true }, {}, {}],
    });
    // Four times the longest silence, so even a table without changes has to send complete updates
    // in between.
    vi.advanceTimersByTime(20_000);
    expect(received.length).toBeGreaterThan(3);
    expect(received.map(({ sequenceNo }) => sequenceNo)).toEqual(received.map((_, index) => index));
    // In a partial update the window keeps its three rows, and a cell without a change is an empty
    // object.
    const partial = received.find(({ rows }) => !rows[0]?.completeData);
    expect(partial?.rows).toHaveLength(3);
    expect(partial?.rows.flatMap(({ cells }) => cells)).toContainEqual({});
  });

  test('hold only faulty equipment in the view that is about faults, also for another asset', async () => {
    const faulty = (await tableIds('$OIL', 'faults')).get('Wells') ?? '';
    const filter = JSON.stringify({ assets: ['$ASSETMODEL'] });
    // The filter swaps the asset but must not lift the restriction to faults that comes with the
    // view.
    for (const assets of ['{}', filter]) {
      const [update] = updates(tables.createTableCursor(faulty, '{}', assets, 0, 5));
      expect(update && names(update)).toEqual(['Well 3', 'Well 7', 'Well 11']);
    }
  });

  test('sort, filter, lock, and give the order of an update as a navigation list', async () => {
    const sort = JSON.stringify({ orderedSorts: [{ column: 'column1', direction: 'descending' }] });
    const received = updates(tables.createTableCursor(wells, sort, '{}', 0, 2));
    const [first] = received;
    // Numbers in names count as numbers: sorted as plain text, Well 9 would lead.
    expect(first && names(first)).toEqual(['Well 62', 'Well 61']);
    const change = (order: string, filter: object): Update | undefined =>
      updates(tables.updateTableCursor(wells, order, JSON.stringify(filter), 0, 2))[0];
    const chosen = change('{}', { tagNames: ['Well01', 'Well09', 'Well010'] });
    expect(chosen).toMatchObject({ totalRows: 3 });
    // The empty sort kept the descending order: of the wells 10, 9 and 1 the window of two shows
    // the first two.
    expect(chosen && names(chosen)).toEqual(['Well 10', 'Well 9']);

    const { cursorId } = await firstValueFrom(tables.updateTableCursor(wells, '{}', '{}', 0, 2));
    const locked = updates(
      tables.setTableLockedState(cursorId, first?.updateId ?? 0, tables.tableLockState_locked),
    )[0];
    // Locking goes back to the rows of the first update, all 63; unlocking returns to the filter
    // with its 3.
    expect(locked).toMatchObject({ isTableLocked: true, totalRows: 63 });
    const unlocked = updates(tables.setTableLockedState(cursorId, 0, tables.tableLockState_unlocked))[0];
    expect(unlocked).toMatchObject({ isTableLocked: false, totalRows: 3 });

    // In descending order index 0 is Well 62, so index 60 is Well 2 and 61 is Well 1; of the 60
    // rows asked for, 3 are left.
    const list = await firstValueFrom(tables.createNavigationList(cursorId, first?.updateId ?? 0, 60, 60));
    expect(JSON.parse(list.updateInfo)).toMatchObject({
      offset: 60,
      totalRows: 63,
      entries: [{ content: { label: 'Well 2' } }, { content: { label: 'Well 1' } }, {}],
    });
    // A new page on the same plant knows no cursors, but finds the list, which the plant keeps.
    const reloaded = new TableCursorService(connectPage(plant));
    expect(await firstValueFrom(reloaded.getNavigationListData(list.listId, 60, 60))).toEqual(list);
  });
});

describe('notifications', () => {
  const count = (
    { notifCounts }: NotifSubscribeResponse | undefined = {} as NotifSubscribeResponse,
    kind: number,
  ) => notifCounts?.find(({ type }) => type === kind)?.totalFilteredCount ?? Number.NaN;

  test('come in sorted pages, whose changes arrive on the first request', () => {
    const service = new NotificationService(page);
    const pages: NotifSubscribeResponse[] = [];
    service
      .createNotifSubscription(
        ['Time', 'priority', 'constructor'],
        NotifSubscribeType.NOTIFSUBSCRIBETYPE_ALARMS,
        { position: 0, size: 5 },
        { value: 'priority DESC' },
        { baseFilter: { filter: "priority >= 48 and conditionname <> 'PVLOW'" } },
      )
      .subscribe((reply) => pages.push(reply));
    // Field values come in the order asked for, so index 1 is the priority.
    expect(pages[0]?.notifications.map(({ fields }) => fields[1]?.value?.dbl)).toEqual([64, 64, 64, 64, 64]);

    // The reply to this call isn't looked at: the moved window arrives on the stream of the
    // subscription, with the size of 5 kept.
    service.updateNotifSubscription(pages[0]?.subscriptionId, { position: 5 }, null, null).subscribe();
    vi.advanceTimersByTime(1);
    expect(pages[1]?.view).toEqual({ position: 5, size: 5 });

    const unacked = pages[1]?.notifications.find(({ state }) => !(state & 0x200));
    service.actionNotifications([unacked?.cookie ?? ''], NotifActionType.NOTIFACTIONTYPE_ACK).subscribe();
    const kind = NotifCountType.NOTIFCOUNTTYPE_UNACKED;
    // No time passes before this, so the acknowledgement itself has to push the new counts.
    expect(count(pages[2], kind)).toBe(count(pages[1], kind) - 1);
  });

  test('refuse a filter that nobody understands; events come from the event manager', () => {
    const received: NotifSubscribeResponse[] = [];
    const type = NotifSubscribeType.NOTIFSUBSCRIBETYPE_LOCALEVENTS;
    for (const filter of ['priority is high', '']) {
      new EventManagerService(page)
        .createNotifSubscription([], type, { size: 0 }, null, { baseFilter: { filter } })
        .subscribe((reply) => received.push(reply));
    }
    // A refused filter is answered with a status, not with a stream error, so both replies land in
    // one array in order.
    expect(received[0]?.status?.status).toBe(SubscribeStatusType.NOTIFSUBSTATUS_FAILED);
    expect(count(received[1], NotifCountType.NOTIFCOUNTTYPE_EVENT)).toBe(20);
  });
});
