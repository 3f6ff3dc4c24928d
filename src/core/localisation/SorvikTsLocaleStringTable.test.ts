/*
 * Checks which text a key yields: the station's translation where there is one, otherwise a
 * default in an I18N marker. Some tests install a station double, which afterEach removes if
 * present.
 */
import { afterEach, expect, test } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { SorvikTsLocaleStringTable } from './SorvikTsLocaleStringTable.ts';

let station: StationDouble | undefined;

afterEach(() => {
  station?.remove();
  station = undefined;
});

// An asterisk marks a key that the table doesn't know. "Over " fails by its trailing blank, and
// "constructor" must not be found through the object prototype.
test.each([
  ['Now', 'I18N(Now)'],
  ['SourceTagName', 'I18N(Source Tag Name)'],
  ['resetZoom', 'I18N(resetZoom)*'],
  ['Over ', 'I18N(Over )*'],
  ['constructor', 'I18N(constructor)*'],
])('marks %j, which nobody translates, as %j', (key, text) => {
  expect(new SorvikTsLocaleStringTable().translateString(key)).toBe(text);
});

test('asks the station until it has a translation, and never again', () => {
  station = new StationDouble().install();
  const table = new SorvikTsLocaleStringTable();
  expect(table.translateString('Confirm')).toBe('I18N(Confirm)');
  station.strings[1003] = 'Bestätigen';
  expect(table.translateString('Confirm')).toBe('Bestätigen');
  station.strings[1003] = 'Quittieren';
  expect(table.translateString('Confirm')).toBe('Bestätigen');
  table.translateString('over');
  table.translateString('Over');
  // Number 1003 appears twice for three lookups, since the third came from the table's memory.
  // "over" and "Over" have separate numbers, so case matters.
  expect(station.argumentsOf('TranslateString')).toEqual([[1003], [1003], [1227], [1228]]);
});

test('shows the default text when the station fails', () => {
  station = new StationDouble().install();
  station.host.TranslateString = () => {
    throw new Error('disconnected');
  };
  expect(new SorvikTsLocaleStringTable().translateString('BatchID')).toBe('I18N(Batch ID)');
});
