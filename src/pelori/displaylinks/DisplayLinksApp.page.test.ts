/*
 * Drives the display links application through the page's own events, with doubles for the
 * station, the server and the view. The view double writes each call it gets into steps, which the
 * tests compare in order. The station's links are read from a variable, so a test can change them
 * between two polls. Time is faked, so a minute of polling passes at once.
 */
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { raiseStationEvent } from '#hosts/station/pageElements.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { DisplayLinksApp, type DisplayLinksView } from './DisplayLinksApp.ts';

let steps: unknown[][];
let links: string | undefined;
let station: StationDouble;

/** Notes what its own application asks; those of earlier tests still listen to the page. */
function viewDouble(): DisplayLinksView {
  // Holds on to the array of this test. Later code must therefore empty steps in place, since a
  // new array would no longer receive the calls.
  const asked = steps;
  const operations = [
    'initialise',
    'loadFavourites',
    'setDisplayLinks',
    'setDefaultPlantTitle',
    'clearView',
    'switchAsset',
    'operatorChanged',
    'transitionComplete',
  ];
  const entries = operations.map((name) => [name, (...args: unknown[]) => void asked.push([name, ...args])]);
  // The optional switchView and setUnit are left out, so the application has to manage without
  // them.
  return { ...Object.fromEntries(entries), isInDegradedMode: ko.observable(false) };
}

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="Page"></div>';
  steps = [];
  links = '';
  station = new StationDouble();
  Object.defineProperty(station.host.parent.TouchPanel?.DisplayLinks, 'DisplayLinkGroups', {
    get: () => links,
  });
  station.install();
  new ServerDataDouble({ isLoaded: () => false });
  // Answers at once, so the view is initialised before run returns, as start expects.
  vi.spyOn(ShapeRegistry, 'loadShapes').mockImplementation((_names, onLoaded) => onLoaded?.(false));
});
afterEach(() => {
  // Makes the application shut down and stop its polling while the fake timers and the station are
  // still there.
  window.dispatchEvent(new Event('pagehide'));
  vi.restoreAllMocks();
  vi.useRealTimers();
  station.remove();
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

function start(): DisplayLinksApp {
  const app = new DisplayLinksApp(viewDouble());
  app.run();
  expect(steps.splice(0)).toEqual([['initialise'], ['loadFavourites']]);
  return app;
}

// Polls come every 100 ms. After 100 empty ones the next may still find links; the 101st empty one
// sets the default title and ends the polling, so links that appear after it go unread. The
// unchanged count after a further minute shows that the polling has stopped.
test.each([
  { name: 'at once', emptyPolls: 0, steps: [['setDisplayLinks', '{}']] },
  { name: 'at the last moment', emptyPolls: 100, steps: [['setDisplayLinks', '{}']] },
  { name: 'too late', emptyPolls: 101, steps: [['setDefaultPlantTitle']] },
])('shows links that the station offers $name, and stops asking', (row) => {
  const app = start();
  vi.advanceTimersByTime(row.emptyPolls * 100);
  links = '{}';
  vi.advanceTimersByTime(60_000);
  expect(steps).toEqual(row.steps);
  expect(app.timeOutCount).toBe(row.emptyPolls);
});

test('new links that the station refuses to tell are asked for until it does', () => {
  start();
  vi.advanceTimersByTime(60_000);
  // The first minute ran out with an empty answer, which ended the polling; its default title is
  // of no interest here.
  steps.length = 0;
  const tell = vi.fn((): string => {
    throw new Error('Busy');
  });
  Object.defineProperty(station.host.parent.TouchPanel?.DisplayLinks, 'DisplayLinkGroups', { get: tell });
  raiseStationEvent('OnNvqDisplayLinksLoaded');
  vi.advanceTimersByTime(60_000);
  tell.mockReturnValue('{}');
  vi.advanceTimersByTime(60_000);
  // A refusal, unlike an empty answer, keeps the polling alive beyond the 101st poll. The title is
  // still set just once, and the links are shown when the station gives in.
  expect(steps).toEqual([['clearView'], ['setDefaultPlantTitle'], ['setDisplayLinks', '{}']]);
});

test('outside the station the page still works', () => {
  station.remove();
  start();
  vi.advanceTimersByTime(60_000);
  expect(steps).toEqual([['setDefaultPlantTitle']]);
});

// The target is compared with its case, so TouchPanel doesn't count as touchpanel, and just the
// value 1 disallows the transition. An address without dest isn't passed on. Backslashes don't
// hinder the reading of the query, and the view gets the address as it came.
test.each([
  { address: 'a.htm?dest=touchpanel&transition-dissallowed=1', flags: [true, true] },
  { address: 'C:\\Displays\\a.htm?dest=TouchPanel&transition-dissallowed=0', flags: [false, false] },
  { address: 'a.htm?view=A', flags: null },
])('follows the main window to $address', ({ address, flags }) => {
  start();
  raiseStationEvent('OnNvqTransitionComplete', address);
  expect(steps).toEqual(flags ? [['transitionComplete', address, ...flags]] : []);
});

test.each([
  { name: 'late', answer: (onLoaded: () => void) => void setTimeout(onLoaded, 3000) },
  { name: 'never', answer: () => {} },
])('the links are there when what draws them comes $name, whatever the station says before', ({ answer }) => {
  vi.mocked(ShapeRegistry.loadShapes).mockImplementation((_names, onLoaded) =>
    answer(() => onLoaded?.(false)),
  );
  // The helper start can't be used, as it expects the view to be initialised at once.
  new DisplayLinksApp(viewDouble()).run();
  links = '{}';
  raiseStationEvent('OnNvqDisplayLinksLoaded');
  raiseStationEvent('OnNvqTransitionComplete', 'a.htm?dest=touchpanel');
  expect(steps).toEqual([]);
  vi.advanceTimersByTime(60_000);
  // The late answer shows the links after 3 s, the missing one after the 5 s limit; the limit that
  // follows a late answer changes nothing. The events held back are handled in their order of
  // arrival. The second setDisplayLinks comes from the first poll, as polling starts whether or
  // not an event has already brought links.
  expect(steps).toEqual([
    ['initialise'],
    ['loadFavourites'],
    ['clearView'],
    ['setDisplayLinks', '{}'],
    ['transitionComplete', 'a.htm?dest=touchpanel', true, false],
    ['setDisplayLinks', '{}'],
  ]);
});

test("passes on the station's events, and leaves those without content", () => {
  start();
  for (const name of ['OnNvqSwitchAsset', 'OnNvqOperatorChanged', 'OnNvqTransitionComplete'])
    raiseStationEvent(name);
  expect(steps).toEqual([]);
  raiseStationEvent('OnNvqSwitchAsset', 'Boiler');
  raiseStationEvent('OnNvqOperatorChanged', 'mary');
  // The station has no links yet, so the view is cleared and gets nothing new.
  raiseStationEvent('OnNvqDisplayLinksLoaded');
  links = '{"Title":"Plant"}';
  raiseStationEvent('OnNvqDisplayLinksLoaded');
  expect(steps.splice(0)).toEqual([
    ['switchAsset', 'Boiler'],
    ['operatorChanged', 'mary'],
    ['clearView'],
    ['clearView'],
    ['setDisplayLinks', links],
  ]);
  window.dispatchEvent(new Event('pagehide'));
  expect(steps).toEqual([['clearView']]);
  expect(GenericDataProvider.wrapper).toBeNull();
});

test('claims every navigation, with or without a view to switch to', () => {
  // Gives false when a listener has prevented the default, which is how the page claims a
  // navigation.
  const navigate = (detail: string | null) =>
    document.dispatchEvent(new CustomEvent('OnNvqBeforeNavigate', { detail, cancelable: true }));
  const app = start();
  expect(navigate('a.htm?view=Trend')).toBe(false);
  app.setUnit('U1');

  const switchView = vi.fn();
  // The view is asked for switchView at the time of the event, so one that is added after the
  // start is found.
  Object.assign(app.rootViewModel, { switchView });
  expect(navigate('x\\a.htm?view=Trend')).toBe(false);
  expect(navigate('a.htm')).toBe(false);
  expect(navigate(null), 'nowhere to go').toBe(true);
  expect(switchView.mock.calls).toEqual([['Trend']]);
});
