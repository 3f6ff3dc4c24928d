import { expect, test } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { PathUtils } from './PathUtils.ts';
import { ThemeUtil } from './ThemeUtil.ts';

test('a browser has scripts, but no station files, and is dark', () => {
  expect(PathUtils.resolveStationPath('shapes/pump.svg')).toBeNull();
  const url = new URL('pelori/res/dark/a%20b.svg', document.baseURI).href;
  expect(PathUtils.resolveSorvikJsPath('pelori\\res/dark/a b.svg')).toBe(url);
  expect(PathUtils.resolveSorvikJsPath('pelori/res/dark/a b.svg', '\\')).toBe(url.replaceAll('/', '\\'));
  expect(ThemeUtil.getColorThemeName()).toBe('dark');
});

test('the station finds files and knows its theme', () => {
  const station = new StationDouble().install();
  try {
    station.files['shapes\\pump.svg'] = 'C:\\Displays\\shapes\\pump.svg';
    expect(PathUtils.resolveStationPath('shapes/pump.svg')).toBe('C:/Displays/shapes/pump.svg');
    expect(PathUtils.resolveStationPath('shapes/pump.svg', '\\')).toBe('C:\\Displays\\shapes\\pump.svg');
    expect(PathUtils.resolveStationPath('shapes/valve.svg')).toBeNull();
    expect(ThemeUtil.getColorThemeName()).toBe('dark');
    if (station.host.application) station.host.application.ColorTheme = 0;
    expect(ThemeUtil.getColorThemeName()).toBe('light');
  } finally {
    station.remove();
  }
});
