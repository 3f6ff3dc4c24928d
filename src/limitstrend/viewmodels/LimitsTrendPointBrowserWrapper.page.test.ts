/*
 * Runs the point browser wrapper against a station double and a plain element that stands in for
 * the station's page. Wrappers register their listeners in one shared set, and `pick` plays the
 * host by calling all of them with a fake event.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { LimitsTrendLoggerDouble } from '#hosts/trend/limitsTrendFixture.ts';
import { PointBrowserIdEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import { LimitsTrendPointBrowserWrapper } from './LimitsTrendPointBrowserWrapper.ts';

const { TagName, AreaNumber } = PointBrowserIdEnum;

let station: StationDouble;
const dialog = { visible: false };
const page = document.createElement('div');
const listeners = new Set<(event: object) => void>();

beforeEach(() => {
  // The wrapper passes a pick on from a timeout, so `pick` has to run the timers before anything
  // can be checked.
  vi.useFakeTimers();
  station = new StationDouble().install();
  station.applicationDictionary.Add('BrowserDialog', dialog);
  page.id = 'Page';
  Object.assign(page, {
    attachEvent: (_name: string, listener: () => void) => listeners.add(listener),
    detachEvent: (_name: string, listener: () => void) => listeners.delete(listener),
  });
  document.body.append(page);
});

afterEach(() => {
  vi.useRealTimers();
  station.remove();
  page.remove();
});

function pick(id: unknown, name: string): void {
  // Answers for both attributes the wrapper reads: the kind of thing picked, and its name.
  const getAttribute = (attribute: string) => (attribute.endsWith('_ID') ? id : name);
  for (const listener of listeners) listener({ getAttribute });
  vi.runAllTimers();
}

test('hands what is picked to whoever opened the dialog last', () => {
  const logger = new LimitsTrendLoggerDouble();
  const [first, second] = [1, 2].map(() => new LimitsTrendPointBrowserWrapper(logger)) as [
    LimitsTrendPointBrowserWrapper,
    LimitsTrendPointBrowserWrapper,
  ];
  const picks: unknown[] = [];
  // Nobody has opened the dialog yet, so this pick must vanish.
  pick(TagName, 'FI1');
  first.show((name) => picks.push(['first', name]));
  expect(dialog.visible).toBe(true);
  pick(TagName, 'FI2');
  // Something other than a tag name arrives as null, not as '7'.
  pick(AreaNumber, '7');
  second.show((name) => picks.push(['second', name]));
  // Both wrappers hear this, but only the second is the opener now.
  pick(TagName, 'FI3');
  second.hide();
  expect(dialog.visible).toBe(false);
  // Hiding dropped the callback, so FI4 reaches no one.
  pick(TagName, 'FI4');
  expect(picks).toEqual([
    ['first', 'FI2'],
    ['first', null],
    ['second', 'FI3'],
  ]);

  first.dispose();
  second.dispose();
  // Each wrapper must detach the very listener it attached.
  expect(listeners.size).toBe(0);
  expect(logger.takeProblems()).toEqual([]);
});

test('only logs without a station', () => {
  // Removed before the wrapper is built, so its constructor already fails and leaves no dialog for
  // `show` and `hide`.
  station.remove();
  const logger = new LimitsTrendLoggerDouble();
  const browser = new LimitsTrendPointBrowserWrapper(logger);
  browser.show(() => {});
  browser.hide();
  expect(logger.takeProblems()).toEqual([
    expect.stringContaining('::constructor .. error resolving PointBrowserDialog. Error: '),
    expect.stringContaining('::show .. error showing PointBrowserDialog. Error: '),
    expect.stringContaining('::hide .. error hiding PointBrowserDialog. Error: '),
  ]);
});
