import ko from 'knockout';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import type { LinkViewModel } from '#pelori/header/LinkViewModel.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import type { NavigationRecord } from '#pelori/page/PostboxMessages.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { FooterViewModel } from '#pelori/tables/BannerViewModel.ts';
import type { TabularViewModel } from '#pelori/tables/TabularViewModel.ts';
import { AssetView } from './AssetView.ts';
import { ComposerViewModel } from './ComposerViewModel.ts';
import { EquipmentView } from './EquipmentView.ts';

let server: ServerDataDouble;
let composer: ComposerViewModel;
const chrome = () => composer.globalViewModels;

beforeAll(() => {
  composer = new ComposerViewModel();
});
beforeEach(() => {
  server = new ServerDataDouble();
});
afterEach(() => {
  composer.clearView();
  vi.restoreAllMocks();
});

const TABLE = { type: 'tabular', name: 'Pumps', label: 'Pumps', expanded: true, context: { type: 'Pump' } };

const asset = (pointName: string, ...pageParts: object[]) => ({
  viewContext: { pointName, pointType: 'Asset', viewLabel: 'Summary' },
  pageParts,
});
const equipment = (pointName: string, viewName = 'detail', ...pageParts: object[]) => ({
  viewContext: { pointName, pointType: 'EQUIPMENT', viewName },
  pageParts,
});

let viewCount = 0;
/** Navigates there, and lets the server answer at once. */
function show(definition: { viewContext: ViewContext }, type?: string, state?: object | null, row?: object) {
  const { pointName, viewName } = definition.viewContext;
  const context = { point: pointName ?? undefined, ...(viewName && { view: viewName }) };
  composer.navigateTo(context, null, type ? { type, ...row } : null, state);
  server.replyTo('getViewDefinition')(`View${++viewCount}`, structuredClone(definition));
}
const shown = () => composer.viewContext?.pointName;
const lastNavigation = () => bus.last(Constants.TOPIC_ONNAVIGATE);

describe('replies', () => {
  test('only the one to the newest request is shown, and the server’s other views are released', () => {
    composer.navigateTo({ point: 'A' });
    const toFirst = server.replyTo('getViewDefinition');
    composer.navigateTo({ point: 'B' });
    const toSecond = server.replyTo('getViewDefinition');
    composer.navigateTo({ point: 'C' });
    const toThird = server.replyTo('getViewDefinition');
    toFirst('View A', asset('A'));
    expect(composer.hasNavigated()).toBe(false);
    toThird('View C', asset('C'));
    toSecond('View B', asset('B'));
    expect(shown()).toBe('C');
    expect(composer.viewClass()).toBe('');
    const released = () =>
      server
        .takeRequests()
        .filter(([operation]) => operation === 'destroyView')
        .map(([, viewId]) => viewId);
    released();
    show(asset('D'));
    expect(released()).toEqual(['View C', 'View B']);
    composer.navigateTo({ point: 'E' });
    server.replyTo('getViewDefinition')(composer.viewId, asset('E'));
    expect(released(), 'named like the one on show').toEqual([]);
  });

  test('a view that a host shows overtakes what was asked for', () => {
    composer.navigateTo({ point: 'A' });
    bus.publish(Constants.TOPIC_VIEW_DEFINITION, {
      viewId: 'Host',
      viewDef: equipment('B', 'AppAlarmSummary') as ViewDefinitionRecord,
    });
    server.replyTo('getViewDefinition')('View A', asset('A'));
    expect(shown()).toBe('B');
    expect(composer.viewClass()).toBe('view--appalarmsummary');
  });

  test('without a definition everything stays as it was', () => {
    show(asset('A', TABLE));
    const before = { ...composer };
    bus.clear(Constants.TOPIC_ONNAVIGATE);
    composer.navigateTo({ point: 'B' });
    server.replyTo('getViewDefinition')('View B', null);
    expect({ ...composer }).toEqual(before);
    expect(lastNavigation()).toBeUndefined();
    show(asset('C'));
    expect(shown()).toBe('C');
    expect(server.takeRequests()).toContainEqual(['destroyView', 'View B']);
  });
});

describe('what the operator learns when no display comes', () => {
  const notices = () =>
    chrome()
      .notificationZoneViewModel.notifications()
      .map(({ title, description }) => [title, ko.unwrap(description)]);

  test('a failed request differs from an unknown point, and nobody hears of what no longer matters', () => {
    composer.navigateTo({ point: 'Slow' });
    const toSlow = server.replyTo('getViewDefinition');
    composer.navigateTo({ point: 'P9' });
    toSlow(null, null);
    expect(notices()).toEqual([]);
    server.replyTo('getViewDefinition')('', null);
    expect(notices()).toEqual([['P9 cannot be shown', 'The server has no such display']]);
    expect(composer.feedback.isWaiting()).toBe(false);
    composer.navigateTo({ point: 'P1' });
    expect(notices()).toEqual([]);
    server.replyTo('getViewDefinition')(null, null);
    expect(notices()).toEqual([['P1 cannot be shown', expect.stringContaining('issues connecting')]]);
  });

  test('a mobile app that refuses a navigation leaves no sign that a display is on its way', () => {
    server = new ServerDataDouble({ publishesUpdates: true });
    composer.navigateTo({ point: 'P1' });
    expect(composer.feedback.isWaiting()).toBe(false);
    expect(bus.last(Constants.TOPIC_NAVIGATING)).toBeNull();
  });

  test('a page without a display asks again by itself, another keeps what it shows', () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const asked = () => server.calls.filter(([operation]) => operation === 'getViewDefinition').length;
    const fail = () => {
      server.replyTo('getViewDefinition')(null, null);
      vi.advanceTimersByTime(90_000);
    };
    composer.navigateTo({ point: 'A' });
    fail();
    fail();
    expect(asked()).toBe(3);
    server.replyTo('getViewDefinition')('View', asset('A'));
    expect([shown(), notices()]).toEqual(['A', []]);
    composer.navigateTo({ point: 'B' });
    fail();
    expect([shown(), asked()]).toEqual(['A', 4]);
    composer.clearView();
    composer.navigateTo({ point: 'A' });
    server.replyTo('getViewDefinition')(null, null);
    composer.clearView();
    vi.advanceTimersByTime(90_000);
    expect(asked(), 'not once the page goes').toBe(5);
    vi.useRealTimers();
  });

  test('a view that fails halfway leaves nothing of the one before it', () => {
    show(asset('A', TABLE));
    vi.spyOn(tableOnShow(), 'updateDefinition').mockImplementation(() => {
      throw new Error('Not readable');
    });
    show(asset('B', TABLE));
    expect(shown()).toBe('B');
    expect(tableOnShow()).toBeUndefined();
    expect(notices()[0]?.[0]).toBe('B: Summary cannot be shown');
  });
});

test('what was pressed is busy until the display comes, where the keyboard goes on at the heading', async () => {
  document.body.innerHTML =
    '<h1 tabindex="-1">A</h1><div><button><span>Next</span></button></div><div id="pinPane"><input></div>';
  const button = document.querySelector('button') as HTMLButtonElement;
  button.addEventListener('click', () => composer.navigateTo({ point: 'A' }));
  const reply = () => server.replyTo('getViewDefinition')(`View${++viewCount}`, asset('A'));
  await userEvent.click(page.getByText('Next'));
  expect(button.ariaBusy).toBe('true');
  expect(composer.feedback.isWaiting()).toBe(true);
  reply();
  expect(button.ariaBusy).toBeNull();
  expect(composer.feedback.isWaiting()).toBe(false);
  expect(document.activeElement).toBe(button);
  const pressKey = async () => {
    button.focus();
    await userEvent.keyboard('{Enter}');
  };
  await pressKey();
  reply();
  expect(document.activeElement?.tagName).toBe('H1');

  // Whoever types beside the display by then isn't interrupted.
  await pressKey();
  document.querySelector('input')?.focus();
  reply();
  expect(document.activeElement?.tagName).toBe('INPUT');

  // From neighbour to neighbour it goes on from the same arrow, while there is one.
  button.parentElement?.classList.add('nextPrev');
  await pressKey();
  reply();
  expect(document.activeElement).toBe(button);
  await pressKey();
  button.disabled = true;
  reply();
  expect(document.activeElement?.tagName).toBe('H1');
  document.body.replaceChildren();
});

test('what can’t be read in a view is left out, and the rest is shown', () => {
  const link = { content: { label: 'Trend' }, command: { action: 'NavigateInternal' } };
  show({
    viewContext: { pointName: 7, pointType: 'Asset', pointLabel: 12, viewName: 3, viewLabel: { en: 'x' } },
    pageParts: [
      null,
      { ...TABLE, columnDefinition: [null, { name: 'Flow' }], configuredFilters: [null] },
      'x',
    ],
    contentLinks: [null, { content: null, items: [null, link] }],
  } as unknown as Parameters<typeof show>[0]);
  expect(composer.viewContext).toMatchObject({ pointName: '7', viewName: '3', viewLabel: null });
  expect(composer.viewClass()).toBe('view--3');
  expect(lastNavigation()?.title).toBe('12');
  // The rows have a cell for each column.
  expect(tableOnShow().columnDefinition.map(({ name, visible }) => [name, visible])).toEqual([
    ['', false],
    ['Flow', true],
  ]);
  expect(
    chrome()
      .contentLinksViewModel.contentGroups()[0]
      ?.items.map(({ label }) => label()),
  ).toEqual(['Trend']);
});

test.each([
  { name: 'another view of an asset', from: asset('A'), to: asset('A'), pushes: [false, false] },
  { name: 'asset to asset', from: asset('A'), to: asset('B'), pushes: [false, true] },
  { name: 'asset to equipment', from: asset('A'), to: equipment('E'), pushes: [true, true] },
  { name: 'a refresh of an equipment', from: equipment('E'), to: equipment('E'), pushes: [false, false] },
  {
    name: 'another view of an equipment',
    from: equipment('E'),
    to: equipment('E', 'trend'),
    pushes: [true, false],
  },
  { name: 'equipment to equipment', from: equipment('E'), to: equipment('F'), pushes: [true, true] },
  { name: 'equipment to asset', from: equipment('E'), to: asset('A'), pushes: [true, true] },
  {
    name: 'the browser’s history',
    from: asset('A'),
    to: equipment('E'),
    type: Constants.NAV_CONTEXT_BROWSER,
    pushes: [false, false],
  },
  {
    name: 'the home link',
    from: asset('A'),
    to: asset('A'),
    type: Constants.NAV_CONTEXT_HOME_LINK,
    pushes: [true, true],
  },
])('history entries: $name', ({ from, to, type, pushes }) => {
  const pushed = [false, true].map((pushAssetsToHistory) => {
    composer.pushAssetsToHistory = pushAssetsToHistory;
    composer.clearView();
    show(from);
    expect(lastNavigation()?.pushState).toBe(false);
    show(to, type);
    const { pushState, composerVMState } = lastNavigation() as NavigationRecord;
    expect((composerVMState as { viewContext: ViewContext } | null)?.viewContext.pointName).toBe(
      pushState ? from.viewContext.pointName : undefined,
    );
    return pushState;
  });
  expect(pushed).toEqual(pushes);
});

const tableOnShow = () => composer.view?.mainContent?.mainContentViewModels()[0] as TabularViewModel;
const row = { tableCursorId: 'Cursor', tableUpdateId: 0, rowIndex: 0, tableTitle: 'Related Pumps' };

function follow({ command }: LinkViewModel, definition: { viewContext: ViewContext }) {
  composer.navigateTo(command.context, command.options, command.parentContext, command.state);
  server.replyTo('getViewDefinition')(`View${++viewCount}`, structuredClone(definition));
}
/** Follows the link back to where the equipment was opened. */
const goUp = (definition: { viewContext: ViewContext }) =>
  follow((composer.view as EquipmentView).upLink, definition);

const titles = () =>
  chrome()
    .headerTitles.items()
    .map(({ title }) => title());
const header = () => ({ titles: titles(), asset: chrome().treeViewModel.assetName() });

test('from an asset’s table to an equipment, on to a related one, and all the way back', () => {
  const area = asset('Area1', TABLE);
  show(area);
  tableOnShow().scrollWindowSizeDesired(50);
  show(equipment('P1'), Constants.NAV_CONTEXT_TABULAR_SUMMARY, null, row);
  const view = composer.view as EquipmentView;
  expect(view).toBeInstanceOf(EquipmentView);
  expect(view.upLink.description()).toBe('Return to [Area1: Summary]');
  expect(header()).toEqual({ titles: ['P1', 'All Equipment'], asset: 'Area1' });

  show(equipment('P1', 'trend'));
  expect(titles()).toEqual(['P1', 'All Equipment']);
  show(equipment('P2'), Constants.NAV_CONTEXT_TABULAR_SUMMARY, null, row);
  expect(composer.view).toBe(view);
  expect(header()).toEqual({ titles: ['P2', 'Related Pumps'], asset: 'P1' });
  expect(chrome().headerItems.items()).toEqual([view.headerButtons, chrome().contentLinksViewModel]);

  goUp(equipment('P1', 'trend'));
  expect(shown()).toBe('P1');
  expect(view.previousContext?.pointName).toBe('Area1');
  expect(titles()).toEqual(['P1', 'All Equipment']);
  goUp(area);
  expect(composer.view).toBeInstanceOf(AssetView);
  expect(shown()).toBe('Area1');
  expect(titles()).toEqual([]);
  expect(chrome().headerItems.items()).toHaveLength(1);
});

test('the next row of a table is shown like the one before it, and any other equipment has no way back', () => {
  show(asset('Area1', TABLE));
  show(equipment('P1'), Constants.NAV_CONTEXT_TABULAR_SUMMARY, null, row);
  const { navigationList, upLink } = composer.view as EquipmentView;
  const entries = ['P1', 'P2'].map((point) => ({
    content: { label: point },
    command: { action: 'NavigateInternal', context: { point } },
  }));
  server.replyTo('createNavigationList')('List', { offset: 0, totalRows: 2, entries });
  composer.navigateTo({ point: 'P1', view: 'trend', period: '8h' });
  server.replyTo('getViewDefinition')('Trend', equipment('P1', 'trend'));

  follow(navigationList.next, equipment('P2', 'trend'));
  expect(composer.context, 'what the server was asked').toEqual({ point: 'P2', view: 'trend' });
  expect(composer.viewContext?.inputContext).toMatchObject({ point: 'P2', period: '8h' });
  expect(navigationList.items[1]?.command.context, 'what the link remembers').toEqual({ point: 'P2' });
  expect(navigationList.previous.label()).toBe('P1');
  expect(upLink.description()).toBe('Return to [Area1: Summary]');

  show(equipment('P9'));
  expect([upLink.visible(), navigationList.visible()]).toEqual([false, false]);
  expect(titles()).toEqual(['P9']);
  const summary = equipment('P8', 'summary');
  show({ ...summary, viewContext: { ...summary.viewContext, visualization: 'summary' } });
  expect(header()).toEqual({ titles: [], asset: 'P8' });
});

test('an asset is found again as it was left', () => {
  const area = asset('Area1', { ...TABLE, footer: { type: 'footer', context: TABLE.context } });
  show(area);
  tableOnShow().scrollWindowSizeDesired(50);
  const state = JSON.parse(JSON.stringify(composer.getState()));
  show(equipment('P1'), Constants.NAV_CONTEXT_TABULAR_SUMMARY, null, row);
  goUp(area);
  expect(tableOnShow().scrollWindowSizeDesired()).toBe(50);

  composer.clearView();
  expect(composer.hasNavigated()).toBe(false);
  expect(tableOnShow()).toBeUndefined();
  composer.restoreState(state);
  server.replyTo('getViewDefinition')('Restored', area);
  expect(tableOnShow().scrollWindowSizeDesired()).toBe(50);
  const totals = tableOnShow().footerViewModel() as FooterViewModel;
  expect(totals.scrollWindowSizeDesired(), 'whatever its table has').toBe(1);
  expect(lastNavigation()?.pushState).toBe(false);
});

test('a display whose saved state can’t be read is shown without it', () => {
  const unreadable = {
    pinPane: { equipmentLists: 'x', selectedListItemFullNames: 1 },
    mainContentState: 'x',
  };
  show(asset('A', TABLE), undefined, unreadable);
  show(equipment('E', 'detail', TABLE), undefined, {
    ...unreadable,
    navigationList: 7,
    previousContext: { pointName: 'A', pointLabel: 1 },
  });
  expect(shown()).toBe('E');
  expect(tableOnShow().title()).toBe('Pumps');
  expect(chrome().notificationZoneViewModel.notifications()).toEqual([]);
});

test('from asset to asset an open table goes on with the rows of the next one', () => {
  show(asset('Area1', TABLE, { ...TABLE, name: 'Wells', context: { type: 'Well' } }));
  const [pumps, wells] = composer.view?.mainContent?.mainContentViewModels() ?? [];
  server.replyTo('createTableCursor')('Cursor1', null);
  server.takeRequests();
  show(
    asset('Area2', { ...TABLE, type: 'banner', name: 'Key', context: {} }, { ...TABLE, label: 'Pumps 2' }),
  );
  expect(composer.view?.mainContent?.mainContentViewModels()).toEqual([pumps]);
  expect((pumps as TabularViewModel).title()).toBe('Pumps 2');
  expect((wells as TabularViewModel).tableCursorProvider.cursorState).toBe('uninitialised');
});

test('what the operator has chosen in the header holds for the next asset as long as its table is there', () => {
  const configuredFilters = [{ name: 'InAlarm', label: 'In Alarm' }];
  const summary = (pointName: string, ...types: string[]) =>
    asset(
      pointName,
      ...types.map((type) => ({ ...TABLE, configuredFilters, name: type, label: type, context: { type } })),
      { ...TABLE, type: 'banner', name: 'Key', context: {} },
    );
  const look = () => {
    vi.advanceTimersByTime(5);
    const { mainContent } = composer.view ?? {};
    const sections = [mainContent?.mainContentViewModels(), mainContent?.bannerViewModels()].flat();
    const open = (sections as TabularViewModel[]).filter(({ isVisible }) => isVisible());
    return [chrome().filterViewModel.currentFilterText(), ...open.map(({ tableId }) => tableId)].join(' ');
  };
  vi.useFakeTimers();
  show(summary('Plant', 'Wells', 'Pumps'));
  const before = JSON.parse(JSON.stringify(composer.getState().viewState));
  expect(look()).toBe('All Equipment Wells Pumps Key');
  bus.publish(Constants.TOPIC_FILTER_SHORTCUT, { command: { ownerName: 'Wells', name: 'InAlarm' } } as never);
  show(summary('Oil', 'Wells', 'Pumps'));
  expect(look()).toBe('In Alarm Wells Key');
  const limited = JSON.parse(JSON.stringify(composer.getState().viewState));

  show(summary('Plant', 'Wells', 'Pumps'), undefined, before);
  expect(look()).toBe('All Equipment Wells Pumps Key');
  show(summary('Oil', 'Wells', 'Pumps'), undefined, limited);
  expect(look()).toBe('In Alarm Wells Key');
  show(summary('Plant', 'Wells', 'Pumps'));
  expect(look()).toBe('In Alarm Wells Key');
  show(summary('Ovens', 'Ovens', 'Pumps'));
  expect(look()).toBe('All Equipment Ovens Pumps Key');

  const mixed = summary('Oil', 'Wells', 'Pumps');
  Object.assign(mixed.pageParts[1] ?? {}, { configuredFilters: undefined });
  show(mixed);
  bus.publish(Constants.TOPIC_FILTER_SHORTCUT, { command: { ownerName: 'Wells', isReset: true } } as never);
  const withoutPumps = JSON.parse(JSON.stringify(composer.getState().viewState));
  show(equipment('Well 1'));
  show(mixed, undefined, withoutPumps);
  expect(look(), 'pumps have no filters here').toBe('Wells Wells Key');
  vi.useRealTimers();
});

test('a kept table shows the equipment of its display, not what was ticked on the one before', () => {
  show(asset('All', TABLE));
  bus.publish(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, ['P1']);
  const ticked = JSON.parse(JSON.stringify(composer.getState().viewState));
  show(asset('My Week', TABLE));
  expect(tableOnShow().activeTagNames()).toEqual([]);
  show(asset('All', TABLE), undefined, ticked);
  expect(tableOnShow().activeTagNames()).toEqual(['P1']);
});

describe('in the station', () => {
  let station: StationDouble;
  beforeEach(() => {
    station = new StationDouble().install();
  });
  afterEach(() => station.remove());

  test('the pinned pane stays as the operator left it where it is offered', () => {
    const { pinPane, treeViewModel } = chrome();
    const saved = () => station.applicationDictionary.Item(Constants.PINPANE_DICTIONARY_VISIBLE).Value;
    show(asset('A'));
    pinPane.visible(true);
    show(equipment('E'));
    expect(saved()).toBe('true');
    expect(pinPane.visible()).toBe(false);
    show(asset('A'));
    expect(saved()).toBe('true');
    expect(pinPane.visible()).toBe(true);
    expect(treeViewModel.visible()).toBe(false);
  });
});
