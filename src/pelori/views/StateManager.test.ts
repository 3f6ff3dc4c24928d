/*
 * Checks two things: the addresses that displayUrl builds, and what StateManager keeps in the
 * station and tells it. The first part is a table of plain inputs and needs no station. The second
 * installs a new StationDouble before each test and removes it afterwards, with location and
 * document stubbed, so states stored in one double do not reach the next test. StateManager itself
 * holds static fields, such as the refused entry and the retry timer, that outlive a test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { PageAddress } from '#pelori/page/PageAddress.ts';
import { displayUrl, type SavedDisplay, StateManager } from './StateManager.ts';

const KEY = '0a1b2c3d-0000-4000-8000-00000000000f';
/**
 * A function, because saveState stamps the object it is given; each call yields a fresh, unstamped
 * one to compare with.
 */
const state = (): SavedDisplay => ({
  documentTitle: 'Pump',
  composerViewModel: { context: { point: 'P1' }, viewContext: null },
});

// The page's own text ends in lower case, so AB becomes ab, while names from the contexts are
// added after that and keep their case, as Plant does. A parameter that has to change moves to the
// end of the query.
test.each([
  {
    name: 'the top of the plant is known by the point that the server shows for it',
    context: { point: '$ASSETMODEL' },
    viewContext: { pointName: 'Plant', viewName: 'Home' },
    query: '?kyvpageloadid=ab&kyvequippoint=Plant&view=Home',
  },
  {
    name: 'a point is written again when only its case differs, and encoded so that it reads the same',
    page: '?kyvEquipPoint=p%201&view=trend',
    context: { point: 'P 1', view: 'trend' },
    query: '?view=trend&kyvequippoint=P%201',
  },
  {
    name: 'what the address says already stays where it is',
    page: '?kyvequippoint=50%20%&view=trend&x=Y',
    context: { point: '50 %', view: 'trend' },
    query: '?kyvequippoint=50%20%&view=trend&x=y',
  },
  {
    name: 'without a point and a view both go, the older parameter as well',
    page: '?kyvpoint=P1&kyvequippoint=P2&view=v',
    context: undefined,
    query: '',
  },
  {
    name: 'the key of the display',
    page: '?kyvhistoryentryid=old',
    storageKey: KEY,
    context: {},
    query: `?kyvhistoryentryid=${KEY}`,
  },
])('$name', ({ page = '?kyvPageLoadId=AB', storageKey, context, viewContext, query }) => {
  expect(displayUrl(`http://Site/SysEquipment.htm${page}`, storageKey, context, viewContext)).toBe(
    `http://site/sysequipment.htm${query}`,
  );
});

// No double is installed here, so saveState returns before it reaches the stamp.
test('outside the station nothing is kept or stamped', () => {
  const display = state();
  StateManager.saveState(KEY, display);
  expect(display).toEqual(state());
  expect(StateManager.retrieveState(KEY)).toBeNull();
});

describe('in the station', () => {
  let station: StationDouble;
  beforeEach(() => {
    station = new StationDouble().install();
    vi.stubGlobal('location', { href: 'http://site/sysEquipment.htm' });
    vi.stubGlobal('document', { getElementById: () => null });
  });
  afterEach(() => {
    station.remove();
    vi.unstubAllGlobals();
  });

  test('a display is found under its key until it is forgotten', () => {
    StateManager.saveState(KEY, state());
    expect(StateManager.retrieveState(KEY)).toEqual({ ...state(), stateType: 'EquipmentState' });
    StateManager.forgetState(KEY);
    expect(StateManager.retrieveState(KEY)).toBeNull();
  });

  test('a station in a call of its own takes the state once that is over', async () => {
    station.applicationDictionary.isBusy = true;
    StateManager.saveState(KEY, state());
    station.applicationDictionary.isBusy = false;
    // The second attempt waits in a timer, which cannot have run yet at this point.
    expect(StateManager.retrieveState(KEY)).toBeNull();
    await vi.waitFor(() => expect(StateManager.retrieveState(KEY)).toMatchObject(state()));
  });

  // The first text fails to parse, the second parses to null, and the third is an object of
  // another stateType.
  test.each(['{', 'null', '{"stateType":"Other"}'])('the text %s is no display', (text) => {
    station.applicationDictionary.Add(KEY, text);
    expect(StateManager.retrieveState(KEY)).toBeNull();
  });

  test.each([
    { pointType: 'equipment', visualization: 'detail', alarmGroup: 'P1' },
    { pointType: 'equipment', visualization: 'summary', alarmGroup: '' },
    { pointType: 'asset', visualization: 'detail', alarmGroup: '' },
  ])('$pointType $visualization has the alarm group "$alarmGroup"', ({ alarmGroup, ...viewContext }) => {
    StateManager.updateDisplayState(null, { point: 'P1' }, { pointName: 'P1', ...viewContext }, 'Pump', true);
    const url = 'http://site/sysequipment.htm?kyvequippoint=P1';
    expect(station.argumentsOf('UpdateDisplayState')).toEqual([[url, 'Pump', alarmGroup, true]]);
  });

  // The refused entry is remembered by address, so renaming B with isNew false still has to push
  // it.
  test('what the station refuses is told again until it knows the display on screen', () => {
    vi.useFakeTimers();
    const tell = vi.spyOn(station.host, 'UpdateDisplayState').mockImplementation(() => {
      throw new Error('Busy');
    });
    // The first letter serves as the storage key, so all titles that begin with B share one
    // address.
    const show = (title: string, isNew: boolean) =>
      StateManager.updateDisplayState(title[0], {}, null, title, isNew);
    show('A', true);
    show('B', true);
    show('B, renamed', false);
    vi.advanceTimersByTime(10_000);
    // Drops the recorded calls as well, so the list below begins with the retry that gets through.
    tell.mockReset();
    vi.advanceTimersByTime(10_000);
    tell.mockImplementationOnce(() => {
      throw new Error('Busy');
    });
    // This refusal is of an entry that the station already has, so the next call must not turn
    // into a push; it also replaces the waiting retry, which is why B is told once.
    show('B', false);
    show('B, again', false);
    vi.useRealTimers();
    expect(tell.mock.calls.map(([, title, , isNew]) => [title, isNew])).toEqual([
      ['B, renamed', true],
      ['B', false],
      ['B, again', false],
    ]);
  });

  test('a page that has to load again shows what it told last, not what it was opened with', () => {
    const replace = vi.fn();
    const href = 'http://site/SysEquipment.htm?kyvEquipPoint=P0';
    vi.stubGlobal('location', { href, pathname: '/SysEquipment.htm', replace });
    StateManager.updateDisplayState(KEY, { point: 'P1' }, { pointName: 'P1' }, 'Pump', true);
    PageAddress.reload();
    // The path keeps its capitals because it comes from pathname, while P1 replaces the P0 in
    // href.
    expect(replace).toHaveBeenCalledWith(`/SysEquipment.htm?kyvhistoryentryid=${KEY}&kyvequippoint=P1`);
  });
});
