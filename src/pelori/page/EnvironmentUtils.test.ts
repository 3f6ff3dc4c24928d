import { afterEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { EnvironmentUtils } from './EnvironmentUtils.ts';

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0) Mobile/15E148 Safari', 'mobile'],
  ['mozilla (linux; android 14) chrome mobile safari', 'mobile'],
  ['Mozilla/5.0 (Linux; Android 14) Chrome Safari', 'desktop'],
  ['Mozilla/5.0 (iPad; CPU OS 12_0) Mobile/15E148 Safari', 'desktop'],
  [undefined, 'desktop'],
])('%s is a %s device', (userAgent, device) => {
  vi.stubGlobal('navigator', { userAgent });
  expect(EnvironmentUtils.getDeviceClass()).toBe(device);
});

test('the station comes before an app, an app before a browser', () => {
  expect(EnvironmentUtils.getHostingEnvironment()).toBe('browser');
  vi.stubGlobal('pageReady', () => {});
  expect(EnvironmentUtils.getHostingEnvironment()).toBe('app');
  const station = new StationDouble().install();
  expect(EnvironmentUtils.getHostingEnvironment()).toBe('station');
  station.remove();
});

test.each([
  [0, 'portrait'],
  [90, 'landscape'],
  [-90, 'landscape'],
  [180, 'landscape'],
  [undefined, 'landscape'],
])('an angle of %s is %s', (angle, orientation) => {
  vi.stubGlobal('orientation', angle);
  expect(EnvironmentUtils.getOrientation()).toBe(orientation);
});
