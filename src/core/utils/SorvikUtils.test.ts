/*
 * Covers the helpers that depend on the page's address and on the station rather than on page
 * elements. The address is replaced by stubbing location, and a station double is installed where
 * a test needs a host.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { SorvikUtils } from './SorvikUtils.ts';

const station = new StationDouble();

function openPage(href: string) {
  vi.stubGlobal('location', { href });
}

beforeEach(() => {
  // Both touch-panel answers are cached in static fields, so without this reset the first test's
  // answers would hold for all later ones.
  SorvikUtils['_onOTPCached'] = null;
  SorvikUtils['_onOTPNavPaneCached'] = null;
});

afterEach(() => {
  station.remove();
  vi.unstubAllGlobals();
});

test.each([
  {
    href: 'file:///C:/Displays/Pump%20One.HTM?a=b.c#d',
    name: 'pump%20one.htm',
    path: 'c:/displays/pump one.htm',
    folder: 'c:/displays/pump one_files',
  },
  {
    href: 'https://host/v1.2/pump.htm/pump.htm',
    name: 'pump.htm',
    path: '/v1.2/pump.htm/pump.htm',
    folder: '/v1.2/pump.htm/pump_files',
  },
])('paths of $href', ({ href, name, path, folder }) => {
  openPage(href);
  expect(SorvikUtils.getFileName()).toBe(name);
  expect(SorvikUtils.getFileNameWithoutExtension()).toBe(name.replace('.htm', ''));
  expect(SorvikUtils.getFullPath()).toBe(path);
  expect(SorvikUtils.getUnderscoreFilesPath()).toBe(folder);
});

describe('on the operator touch panel', () => {
  const place = () => ({ panel: SorvikUtils.onOTP(), navigation: SorvikUtils.onOTPNavPane() });

  // The parameter's name is case-sensitive, its value is not. A missing or empty value means no
  // panel, whatever the station says. Only a repeated parameter leaves the decision to the
  // station, where true counts and 1 does not.
  test.each([
    { query: '?dest=TouchPanel', host: false, panel: true, navigation: false },
    { query: '?dest=touchpanel-navigation', host: false, panel: true, navigation: true },
    { query: '?Dest=touchpanel', host: true, panel: false, navigation: false },
    { query: '?dest', host: true, panel: false, navigation: false },
    { query: '', host: true, panel: false, navigation: false },
    { query: '?dest=touchpanel&dest=touchpanel', host: true, panel: true, navigation: false },
    { query: '?dest=touchpanel&dest=touchpanel', host: 1, panel: false, navigation: false },
  ])('"$query" with $host from the station', ({ query, host, panel, navigation }) => {
    if (station.host.application) station.host.application.IsOnTouchPanel = host;
    station.install();
    openPage(`https://host/pump.htm${query}`);
    expect(place()).toEqual({ panel, navigation });
    // A new address changes nothing, because the first answers are cached.
    openPage('https://host/?dest=elsewhere');
    expect(place()).toEqual({ panel, navigation });
  });

  test('an unreadable address outside the station', () => {
    openPage('');
    expect(SorvikUtils.onOTP()).toBe(false);
  });
});

test("the theme is the station's, and classic elsewhere", () => {
  expect(SorvikUtils.colorTheme()).toBe(0);
  station.install();
  expect(SorvikUtils.colorTheme()).toBe(1);
});
