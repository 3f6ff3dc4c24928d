/*
 * Runs the whole equipment application in a real page against a scripted server, first as a plain
 * browser page and then with a double of the station installed. Navigations go in through the bus,
 * the browser's history or the station's event; the checks look at the title, the address, the
 * requests that reached the server and the state that was saved. Application, history and storage
 * key carry over from one test to the next, so the order matters: the station tests begin with the
 * display that the context menu test left. A test that is moved or run alone meets a different
 * starting point.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { DomUtils } from '#core/utils/DomUtils.ts';
import { PageStation } from '#hosts/server/PageStation.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { CommandConfig } from '#pelori/commands/CommandConfig.ts';
import { NavigationProvider } from '#pelori/commands/NavigationProvider.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import type { EquipmentView } from '#pelori/views/EquipmentView.ts';
import { StateManager } from '#pelori/views/StateManager.ts';
import { AlarmIconElement } from '#primitives/components/alarmicon/AlarmIconElement.ts';
import { EquipmentApp } from './EquipmentApp.ts';

/**
 * The topic serves in both directions: answers are scripted under it, and the recorded requests
 * are filtered by it.
 */
const VIEW = 'EquipmentManager::GetViewDefinition::ViewDefOptions';
/**
 * Accepts lower case only. The station hands addresses back in lower case, and a key with capitals
 * would no longer match the one its state was saved under.
 */
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;

// One page, one application: the tests are the stations of its life.
let server: PageStation;
let app: EquipmentApp;
/**
 * Counts how many channels the page constructs, not the messages that pass through them.
 */
const channels = vi.fn();
const blinks: unknown[] = [];

beforeAll(async () => {
  server = await PageStation.start();
  // Points the service addresses at the test server by putting its URL before each option whose
  // name ends in Url. This has to come before the application is built and run, or its requests
  // would go elsewhere. baseUrl keeps its own value.
  for (const [option, value] of Object.entries(EquipmentAppOptions)) {
    if (/Url$/.test(option) && option !== 'baseUrl')
      Object.assign(EquipmentAppOptions, { [option]: server.url + value });
  }
  // A subclass and not an empty mock, so that the channel still works while its construction is
  // counted.
  vi.stubGlobal(
    'BroadcastChannel',
    class extends BroadcastChannel {
      constructor(name: string) {
        super(name);
        channels();
      }
    },
  );
  // An external navigation would ask for another page. Here it leaves just a recorded call, whose
  // argument the station tests read.
  vi.spyOn(NavigationProvider, 'onExternalNavigation').mockReturnValue();
  document.addEventListener('BlinkEvent', (event) => blinks.push((event as CustomEvent).detail));
  app = new EquipmentApp();
});
afterAll(async () => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  await server.stop();
});

/** What the page asked the server to show, oldest first. */
async function requestedViews(): Promise<unknown[]> {
  const requests = await server.play();
  // The server's record goes on growing over the whole run, which is why later tests compare just
  // its tail. The context travels as JSON text inside the fields and is parsed back here.
  return requests.flatMap(({ topic, fields }) => (topic === VIEW ? [JSON.parse(`${fields.context}`)] : []));
}

/** Lets the server show an equipment, and waits until the page has it. */
async function shows(pointName: string, navigate: () => void): Promise<void> {
  const def = { viewContext: { pointName, pointType: 'Equipment', viewName: 'detail' }, pageParts: [] };
  // The answer has to be in place before the navigation starts, since the request may reach the
  // server at once.
  await server.play({
    answers: { [VIEW]: [{ type: 'ViewDefinition', fields: { id: `View ${pointName}`, def } }] },
  });
  navigate();
  // The title alone proves too little: on the way back to a saved display it is set before the
  // view arrives. The view context and hasNavigated show that the view itself is there.
  await vi.waitFor(() => {
    expect(document.title).toBe(pointName);
    expect(app.rootViewModel.viewContext?.pointName).toBe(pointName);
    expect(app.rootViewModel.hasNavigated()).toBe(true);
  }, 10_000);
}

const navigateTo = (point: string, parentContext?: object, state?: object) =>
  bus.publish(Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, {
    command: Object.assign(new CommandConfig(), { context: { point }, parentContext, state }),
  });

test('starts on the server’s first view, with one channel to the other pages', async () => {
  app.run();
  await vi.waitFor(() => expect(app.rootViewModel.hasNavigated()).toBe(true), 10_000);
  // Exactly one request, so starting up doesn't ask for the first view twice.
  expect(await requestedViews()).toEqual([{ point: '$ASSETMODEL' }]);
  expect(document.title).toContain('Assets');
  expect(channels).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(blinks.slice(0, 2)).toEqual([true, false]), 10_000);
});

test('a new alarm finds its icon in the page, and asks no server for it', async () => {
  AlarmIconElement.register();
  const icon = Object.assign(document.createElement('zk-alarmicon'), { alarmState: 0x520 });
  document.body.append(icon);
  await vi.waitFor(() => expect(icon.querySelector('use')?.href.baseVal).toBe('#alarm-high'));
  // A reference to a symbol that isn't in the page would still have the right href but would draw
  // nothing, and its box would have no width.
  expect(icon.querySelector('use')?.getBBox().width).toBeGreaterThan(0);
  icon.remove();
});

test('ten clicks refresh the session once, even on a button that keeps them to itself', async () => {
  // The click listener looks the method up on the application at each call, so a spy set after the
  // start still catches it. The cast is there because the method is private.
  const refresh = vi.spyOn(app, '_doRefreshSession' as never);
  const button = document.body.appendChild(document.createElement('button'));
  button.onclick = (event) => event.stopPropagation();
  // The ten clicks fall well within the interval of 2000 ms: the first one refreshes and the other
  // nine are dropped.
  for (let click = 0; click < 10; click++) button.click();
  button.remove();
  expect(refresh).toHaveBeenCalledOnce();
});

test('a double click on a page bar that moves away hits nothing else', () => {
  document.body.insertAdjacentHTML('beforeend', '<nav class="paginationControl"></nav><button>Stop</button>');
  const [bar, stop] = [document.querySelector('nav'), document.querySelector('body > button')];
  const onStop = vi.fn();
  stop?.addEventListener('click', onStop);
  // Both presses carry a detail of 1, as two separate first clicks would, so the click count
  // doesn't tell the second one apart.
  const press = (element?: Element | null) =>
    element?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 }));
  press(bar);
  press(stop);
  expect(onStop).not.toHaveBeenCalled();
  bar?.remove();
  stop?.remove();
});

test('the browser finds all that a display was asked for', async () => {
  await shows('A B/C', () => navigateTo('A B/C'));
  expect(location.pathname).toBe('/station/point/A%20B%2FC');
  await shows('50 %', () => navigateTo('50 %'));
  expect(location.pathname).toBe('/station/point/50%20%25');
  // The name itself contains what looks like an escape, so decoding it once too often would ask
  // for "A B" instead.
  await shows('A%20B', () => navigateTo('A%20B'));

  await shows('50 %', () => history.back());
  await shows('A B/C', () => history.back());
  // The entries are now A B/C, 50 % and A%20B, and the page is on the first of them; two steps
  // forward lead to the last.
  await shows('A%20B', () => history.go(2));
  // As when the page is loaded anew from an address without more.
  history.replaceState(null, '');
  const command = Object.assign(new CommandConfig(), {
    context: { point: 'P1', view: 'trend', param: 'PV' },
  });
  await shows('P1', () => bus.publish(Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, { command }));
  await shows('A%20B', () => history.back());
  await shows('P1', () => history.forward());
  expect((await requestedViews()).slice(-6)).toEqual([
    { point: '50 %' },
    { point: 'A B/C' },
    { point: 'A%20B' },
    { point: 'P1', view: 'trend', param: 'PV' },
    { point: 'a%20b' },
    { point: 'P1', view: 'trend', param: 'PV' },
  ]);
});

test('a view that comes too late or fails leaves the display as it is', async () => {
  const { notifications } = app.rootViewModel.globalViewModels.notificationZoneViewModel;
  const fields = { id: 'Late', def: { viewContext: { pointName: 'Late' }, pageParts: [] } };
  await server.play({ answers: { [VIEW]: [{ type: 'ViewDefinition', fields, delay: 300 }] } });
  navigateTo('Late');
  // Waits until the request is out. Otherwise the answer scripted for Fast could replace the late
  // one before the server had used it.
  await vi.waitFor(async () => expect((await requestedViews()).at(-1)).toEqual({ point: 'Late' }), 10_000);
  await shows('Fast', () => navigateTo('Fast'));
  // This delay is longer than the 300 ms of Late, so when the failure is reported both delays have
  // run out, and the checks on Fast cover the two cases together.
  await server.play({ answers: { [VIEW]: [{ alert: 'There is no such point', delay: 500 }] } });
  navigateTo('Nowhere');
  await vi.waitFor(() => expect(notifications().at(-1)?.title).toContain('Nowhere'), 10_000);
  expect(document.title).toBe('Fast');
  expect(app.rootViewModel.viewContext?.pointName).toBe('Fast');
  await shows('P0', () => navigateTo('P0'));
  // The next display that succeeds also takes the message about the failed one away.
  expect(notifications().filter(({ title }) => title.includes('Nowhere'))).toEqual([]);
});

test('the context menus act on the point that was pressed last', async () => {
  const page = globalThis as unknown as Record<string, () => void>;
  bus.publish(Constants.EVENT_CURRENT_EQUIPPOINT_CHANGED, {
    equippoint: 'P1',
    param: 'PV',
    paramViewName: 'values',
  });
  // Names just the point. The parameter and its view name stay as the first message set them,
  // which is why the second request below still has PV and values.
  bus.publish(Constants.EVENT_CURRENT_EQUIPPOINT_CHANGED, { equippoint: 'P2' });
  await shows('P2', () => page.navigateToEquipmentTrend?.());
  // The server calls this view P2 values merely to let the wait tell it from the trend before it,
  // whose title is already P2. The request still asks for the point P2.
  await shows('P2 values', () => page.navigateToParameterViewCommand?.());
  expect((await requestedViews()).slice(-2)).toEqual([
    { point: 'P2', view: 'trend' },
    { point: 'P2', view: 'values', param: 'PV' },
  ]);
});

describe('in the station', () => {
  let station: StationDouble;
  beforeAll(() => {
    station = new StationDouble().install();
  });
  afterAll(() => station.remove());
  beforeEach(() => {
    // Empties the existing array in place, so whoever holds a reference to it sees it empty too.
    station.calls.length = 0;
  });

  const saved = (key: string | null) => JSON.parse(station.applicationDictionary.Item(`${key}`).Value);
  // In capitals on purpose: the page has to recognise its own file name whatever the case.
  const fileName = () => location.pathname.slice(location.pathname.lastIndexOf('/') + 1).toUpperCase();
  /** The station moves in its history. True when the page takes over. */
  const goTo = (address: string) => {
    // Without cancelable, preventDefault would have no effect and defaultPrevented would stay
    // false. Dispatching is synchronous, so the result can be read directly afterwards.
    const event = new CustomEvent('OnNvqBeforeNavigate', { detail: address, cancelable: true });
    document.dispatchEvent(event);
    return event.defaultPrevented;
  };

  test('the display that is left is saved under its own key before the next gets one', async () => {
    const firstKey = '0a1b2c3d-0000-4000-8000-00000000000f';
    StateManager.storageKey = firstKey;
    await shows('Pump 1', () => navigateTo('Pump 1'));
    expect(saved(firstKey)).toMatchObject({
      documentTitle: 'P2 values',
      composerViewModel: { context: { point: 'P2' } },
    });
    expect(StateManager.storageKey).toMatch(UUID);
    const [[url, ...entry] = []] = station.argumentsOf('UpdateDisplayState');
    expect(url).toContain(`?kyvhistoryentryid=${StateManager.storageKey}&kyvequippoint=Pump%201`);
    expect(entry).toEqual(['Pump 1', 'Pump 1', true]);
    const steps = station.calls.map(({ member }) => member);
    // The state has to be stored before the station learns of the new entry, and under the old
    // key, which is replaced between the two steps.
    expect(steps.indexOf('application.Dictionary.Add')).toBeLessThan(steps.indexOf('UpdateDisplayState'));

    // Back in the station's history: this page takes over, and adds no entry.
    const leftKey = StateManager.storageKey;
    // Three addresses that the page must leave to the station: another file, a load id that this
    // page doesn't have, and a key without saved state.
    expect(goTo(`C:\\Displays\\Other.htm?kyvHistoryEntryId=${firstKey}`)).toBe(false);
    expect(goTo(`C:\\Displays\\${fileName()}?kyvPageLoadId=2&kyvHistoryEntryId=${firstKey}`)).toBe(false);
    expect(goTo(`C:\\Displays\\${fileName()}?kyvHistoryEntryId=unknown`)).toBe(false);
    station.calls.length = 0;
    const getUrl = vi.spyOn(DomUtils, 'getUrl');
    getUrl.mockReturnValue(`${location.origin}${location.pathname}?kyvPageLoadId=A1`);
    await shows('P2', () => {
      // The station got this address from the page, in lower case.
      expect(goTo(`C:\\Displays\\${fileName()}?kyvpageloadid=a1&kyvhistoryentryid=${firstKey}`)).toBe(true);
      // The saved title appears at once, while the view is still to be requested. When the server
      // answers, its own title, P2, takes over.
      expect(document.title).toBe('P2 values');
    });
    getUrl.mockRestore();
    expect(saved(leftKey).documentTitle).toBe('Pump 1');
    expect(StateManager.storageKey).toBe(firstKey);
    // The last argument is false because the station has already moved to this entry; true would
    // add a second one for the same display.
    expect(station.argumentsOf('UpdateDisplayState').map(([, ...update]) => update)).toEqual([
      ['P2', 'P2', false],
    ]);
  });

  test('leaves a navigation to another page when the station wants it so', async () => {
    station.host.FrameworkServices = {
      ...(station.host.FrameworkServices as NonNullable<typeof station.host.FrameworkServices>),
      CanPerformInternalNavigation: () => false,
    };
    const external = vi.mocked(NavigationProvider.onExternalNavigation);
    external.mockClear();
    // A home link is one of the kinds of navigation that may leave the page, so the station is
    // asked, and its refusal sends the navigation out with its state saved under a new key.
    navigateTo('Pump 3', { type: Constants.NAV_CONTEXT_HOME_LINK });
    const [page, key = ''] = `${external.mock.lastCall?.[0]}`.split('=');
    expect(page).toBe('sysEquipment?kyvhistoryentryid');
    expect(key).toMatch(UUID);
    expect(saved(key)).toMatchObject({ context: { point: 'Pump 3' }, metaData: { persistent: false } });
    expect(document.title).toBe('P2');

    // The page that the station opens, which has shown nothing yet.
    app.rootViewModel.clearView();
    StateManager.storageKey = key;
    await shows('Pump 3', () => app['_loadView']());
    // The saved navigation was marked as not persistent, so it is used up by the first load.
    expect(StateManager.retrieveState(key)).toBeNull();
    // From a table row the page goes on by itself.
    await shows('Pump 4', () => navigateTo('Pump 4', { type: Constants.NAV_CONTEXT_TABULAR_SUMMARY }));
    expect(external).toHaveBeenCalledOnce();
    (app.rootViewModel.view as EquipmentView).navigationList.listId = 'List 1';
    navigateTo('Pump 5', { type: Constants.NAV_CONTEXT_NAVIGATION_LIST, listId: 'List 1', rowIndex: 5 });
    const nextKey = `${external.mock.lastCall?.[0]}`.split('=')[1] ?? '';
    // The view name comes from the display on screen, whose definition says detail; the navigation
    // itself named just the point.
    expect(saved(nextKey).context, 'in the same view').toEqual({ point: 'Pump 5', view: 'detail' });
  });

  test('a command of an inner document needs the operator’s level only if it names one', () => {
    const { invokeCommand } = globalThis as unknown as { invokeCommand(command: object): void };
    const invoked = vi.fn();
    bus.subscribe('command.Test', invoked);
    // The command without a level is published unchecked, and of the two with a level one gets
    // through, which makes the two calls expected below.
    for (const command of [{}, { securityLevel: 6 }, { securityLevel: 7 }]) {
      invokeCommand({ ...command, action: 'command.Test' });
    }
    // Has no action, so there is no topic to publish it on and it is dropped.
    invokeCommand({});
    expect(invoked).toHaveBeenCalledTimes(2);
  });

  test('whoever goes on before an earlier display is back finds it there later', async () => {
    const earlier = `${fileName()}?kyvHistoryEntryId=${StateManager.storageKey}`;
    await shows('Pump 5', () => navigateTo('Pump 5'));
    // The delay keeps the way back to Pump 4 open long enough for the operator to go on to Pump 6.
    await server.play({ answers: { [VIEW]: [{ alert: 'Too late', delay: 500 }] } });
    goTo(earlier);
    await vi.waitFor(
      async () => expect((await requestedViews()).at(-1)).toEqual({ point: 'Pump 4' }),
      10_000,
    );
    await shows('Pump 6', () => navigateTo('Pump 6'));
    // Although a restoration was under way, Pump 6 counts as a new entry, because it is a later
    // navigation than the one that was restoring.
    expect(station.argumentsOf('UpdateDisplayState').at(-1)?.slice(1)).toEqual(['Pump 6', 'Pump 6', true]);
    await server.play({ answers: { [VIEW]: [{ alert: 'Not now', delay: 100 }] } });
    goTo(earlier);
    // The title runs ahead to Pump 4, then returns to Pump 6 once the wait ends without a view.
    expect(document.title).toBe('Pump 4');
    await vi.waitFor(() => expect(document.title, 'what is still shown').toBe('Pump 6'), 10_000);
    // Works because Pump 6 didn't save its predecessor while the restoration was pending, so the
    // state under the key of Pump 4 wasn't overwritten.
    await shows('Pump 4', () => goTo(earlier));
  });

  test('a lost server clears the display, and its return brings it back', async () => {
    const connect = (connected: boolean) =>
      bus.publish(ServerDataProvider.EVENT_CONNECTIONCHANGED, {
        connected,
        caller: ServerDataProvider.proxy(),
      });
    connect(false);
    // Checked without waiting: the display is cleared while the message is being delivered.
    expect(app.rootViewModel.hasNavigated()).toBe(false);
    await shows('Pump 4', () => connect(true));
    expect((await requestedViews()).at(-1)).toMatchObject({ point: 'Pump 4' });
  });

  test('at the end: saves the display, gives the view back and disconnects', async () => {
    window.dispatchEvent(new Event('pagehide'));
    // Also without waiting, since a page that is going away gets no later turn in which to save.
    expect(saved(StateManager.storageKey).documentTitle).toBe('Pump 4');
    await vi.waitFor(async () => {
      // The cursor of the page's menu ends last.
      // Requests of an ending page may arrive in any order.
      const topics = (await server.play())
        .sort((one, other) => Number(one.reqno) - Number(other.reqno))
        .map(({ topic }) => topic)
        .filter((topic) => !topic.includes('Cursor'));
      // The view is given back before the connection ends, in the order in which shutdown takes
      // these steps.
      expect(topics.slice(-2)).toEqual(['EquipmentManager::DestroyView::ViewId', 'Lumeo::Disconnect::Empty']);
    }, 10_000);
  });
});
