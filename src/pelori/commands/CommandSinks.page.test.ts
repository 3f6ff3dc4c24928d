/*
 * Publishes commands for external navigation and checks where they lead: to an address in a
 * browser, to an operator command in the station. Navigation inside the page is called directly
 * and judged by the path it leaves. The sinks are connected before each test and disconnected
 * after it, and the address is put back, because the tests change the location of the very page
 * they run in.
 */
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { CommandConfig } from './CommandConfig.ts';
import { CommandSinks } from './CommandSinks.ts';
import { NavigationProvider } from './NavigationProvider.ts';
import { publishCommand } from './publishCommand.ts';

const start = location.href;
beforeEach(() => CommandSinks.initialise());
afterEach(() => {
  CommandSinks.uninitialise();
  vi.restoreAllMocks();
  // Replacing the history entry restores the address without a reload, which would end the test
  // run.
  history.replaceState(null, '', start);
});

function navigate(url: unknown, parameters?: Record<string, unknown>): void {
  // `Object.assign` lets `url` take values that the field's type rules out, such as the number 5
  // below.
  const command = Object.assign(new CommandConfig(), { action: 'command.NavigateExternal', url });
  publishCommand({ command, parameters });
}

// Placeholders match in any case, their values are unwrapped and percent-encoded, and an unknown
// name stays as written. Script and data addresses lead nowhere, even with a blank or tab inside,
// whereas the same text from a parameter arrives encoded, without a scheme.
test.each([
  { url: '#plain', target: '#plain' },
  { url: '#a={%point%}&b={%POINT%}&c={%other%}', target: '#a=A%20B%2F%26%25&b=A%20B%2F%26%25&c={%other%}' },
  { url: 'javascript:top.hacked=1', target: null },
  { url: ' java\tscript:top.hacked=1', target: null },
  { url: 'data:text/html,{%point%}', target: null },
  { url: '{%script%}', target: 'javascript%3Atop.hacked%3D1' },
  { url: '', target: null },
  { url: 5, target: null },
])('a browser goes from $url to $target', ({ url, target }) => {
  const leave = vi.spyOn(NavigationProvider, 'onExternalNavigation').mockReturnValue();
  navigate(url, { point: ko.observable('A B/&%'), script: 'javascript:top.hacked=1' });
  expect(leave.mock.calls).toEqual(target ? [[target]] : []);
});

test('the page leaves by its location, in the station by an operator command that stays as it is', () => {
  navigate('#{%point%}', { point: 'A B' });
  expect(location.hash).toBe('#A%20B');
  const station = new StationDouble().install();
  try {
    navigate('detail {%point%}', { point: 'A B/C' });
    NavigationProvider.onIntervalNavigation({ point: 'PUMP' });
  } finally {
    // Removed even after a failure, since a station left behind would change how later tests
    // navigate.
    station.remove();
  }
  expect(station.argumentsOf('application.ExecuteOperatorCommand')).toEqual([['detail A B/C']]);
  expect(location.hash).toBe('#A%20B');
});

test('a view reached inside the page gets an address that gives its point back', () => {
  NavigationProvider.onIntervalNavigation({ view: 'trend' });
  // Without a point there is nothing to address, so the location stays.
  expect(location.hash + location.pathname).toBe(new URL(start).hash + new URL(start).pathname);
  NavigationProvider.onIntervalNavigation({ point: 'A B/C 50%', view: 'trend' });
  // The slash in the point is encoded too; otherwise it would split the point into two path
  // segments.
  expect(location.pathname + location.search).toBe('/station/point/A%20B%2FC%2050%25?view=trend');
  NavigationProvider.onIntervalNavigation({ point: 'PUMP', view: '' });
  expect(location.pathname + location.search).toBe('/station/point/PUMP');
});
