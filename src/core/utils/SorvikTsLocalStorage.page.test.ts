/*
 * Runs the storage class against both places it can keep values: the browser's localStorage and,
 * with that stubbed to undefined, the dictionary of a station double. Each test starts with a new
 * instance and an emptied log. The class logs storage failures instead of raising them, so the
 * tests count log lines by the level written at their start.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
import { hostFailure } from '#hosts/station/HostDictionaryDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { SorvikTsLocalStorage } from './SorvikTsLocalStorage.ts';

const logged: string[] = [];
const log = (level: string) => (_group: string, text: unknown) => logged.push(`${level} ${text}`);
const logger = { info: log('info'), warn: log('warn'), error: log('error') } as unknown as SorvikTsLogger;
const withLevel = (level: string) => logged.filter((line) => line.startsWith(level));

let storage: SorvikTsLocalStorage;

beforeEach(() => {
  // Takes effect only while the static flag is down, so later calls return early and the first
  // logger stays in use.
  SorvikTsLocalStorage.register(logger);
  storage = new SorvikTsLocalStorage();
  logged.length = 0;
});

afterEach(() => {
  // Must come before the clearing: while the stub is in place, localStorage is undefined and
  // clear() would throw.
  vi.unstubAllGlobals();
  localStorage.clear();
});

test('registers one instance for the page and announces it', () => {
  // The hook before each test has already registered, so the flag is lowered to let the next call
  // act. The second call below then returns early, hence a single event.
  SorvikTsLocalStorage.registered = false;
  const announced = vi.fn();
  document.addEventListener('sorvik-local-storage-registered', announced);
  SorvikTsLocalStorage.register(logger);
  const { SorvikTsLocalStorage: instance } = globalThis as unknown as Record<string, unknown>;
  SorvikTsLocalStorage.register(logger);
  expect(instance).toBeInstanceOf(SorvikTsLocalStorage);
  expect(globalThis).toHaveProperty('SorvikTsLocalStorage', instance);
  expect(announced).toHaveBeenCalledTimes(1);
});

test('keys name the further parts, the user and the server', () => {
  expect(storage.getSpecificKey('trend')).toBe('sorvik_local_storage_trend');
  storage.setAdditionalKeyParts('x', null, 3);
  storage.setUser('op1');
  storage.setServer('srv');
  // The null part is dropped with the one warning. User and server come last, in upper case.
  expect(storage.getSpecificKey('trend')).toBe('sorvik_local_storage_trend_x_3_OP1_SRV');
  expect(withLevel('warn')).toHaveLength(1);
});

// Names longer than two characters lose a digit along with the final A or B, so SRV1B gives SRV.
// Shorter ones lose only the letter, so 1B gives 1.
test.each([
  ['srv1a', 'SRV'],
  ['SRV1B', 'SRV'],
  ['hosta', 'HOST'],
  ['AB', 'A'],
  ['1b', '1'],
  ['B', ''],
  ['server', 'SERVER'],
  ['', ''],
])('server "%s" counts as "%s"', (name, part) => {
  storage.setServer(name);
  expect(storage['_server']).toBe(part);
});

describe.each(['browser', 'station'])('in the %s', (place) => {
  const station = new StationDouble();
  const dictionary = station.applicationDictionary;

  beforeEach(() => {
    if (place === 'browser') return;
    vi.stubGlobal('localStorage', undefined);
    station.install();
  });

  afterEach(() => station.remove());

  test('keeps a value for its user until it is removed', () => {
    storage.set('trend', 1);
    storage.set('trend', { pens: [1, 'two', null] });
    expect(storage.get('trend', null)).toEqual({ pens: [1, 'two', null] });
    storage.setUser('other');
    expect(storage.get('trend', 'default')).toBe('default');
    // An empty user brings back the key without a user part, so the removal hits the value stored
    // first.
    storage.setUser('');
    storage.remove('trend');
    expect(storage.get('trend', 'default')).toBe('default');
    expect(withLevel('error')).toEqual([]);
  });

  test('answers with the default for a text that is not JSON', () => {
    const key = storage.getSpecificKey('trend');
    if (place === 'browser') localStorage.setItem(key, '{');
    else dictionary.Add(key, '{');
    expect(storage.get('trend', 5)).toBe(5);
    // In the browser the parse error reaches the outer catch and is logged. In the station an
    // inner catch treats it like a missing entry.
    expect(withLevel('error')).toHaveLength(place === 'browser' ? 1 : 0);
  });
});

test('a refusing storage is logged, not raised', () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementationOnce(() => {
    throw new Error('Quota exceeded');
  });
  storage.set('trend', 1);
  expect(withLevel('error')).toEqual([
    'error SorvikTsLocalStorage::set .. error storing value for key "sorvik_local_storage_trend". Error: Error: Quota exceeded',
  ]);
});

test('cleaning removes every entry of its own from the station and goes on after a failure', () => {
  SorvikTsLocalStorage.cleanStorage();
  // No station is installed yet, so cleaning stops at its one warning.
  expect(withLevel('warn')).toHaveLength(1);

  const station = new StationDouble();
  const dictionary = station.applicationDictionary;
  for (const name of [
    'sorvik_local_storage_a',
    'other',
    'sorvik_local_storage_b',
    'sorvik_local_storage_c',
  ]) {
    dictionary.Add(name, '1');
  }
  vi.spyOn(dictionary, 'Remove').mockImplementationOnce(() => {
    throw hostFailure(-2147467259);
  });
  station.install();
  SorvikTsLocalStorage.cleanStorage();
  station.remove();
  // Only the first removal fails, so entry a stays while b and c still go; the name without the
  // prefix is never a candidate.
  expect(dictionary.entries.map((entry) => entry.Name)).toEqual(['sorvik_local_storage_a', 'other']);
  expect(withLevel('error')).toHaveLength(1);
});
