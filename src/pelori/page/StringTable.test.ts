/*
 * Checks where a text comes from: the station, the mobile host or the English default. The table
 * that StringTable keeps is static, so it is read afresh before each test, and again wherever a
 * test puts a plugin in place.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';
import { StringTable } from './StringTable.ts';

/**
 * 326 is left out, so "save" has to fall back to its default.
 */
const german = { 300: 'Anlage', 327: '', 349: 'Nichts gefunden' };

beforeEach(() => {
  StringTable.loadPluginStringTable();
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

// One key has no number, one has no default, one is unknown, and the last exists only as an
// inherited member.
test.each([
  { key: 'title', text: 'Equipment' },
  { key: 'creatingList', text: 'Creating ' },
  { key: 'noItemsFound', text: undefined },
  { key: 'titel', text: undefined },
  { key: 'toString', text: undefined },
])('a plain browser shows $text for $key', ({ key, text }) => {
  expect(StringTable.translateString(key)).toBe(text);
});

test.each([
  { form: 'a record', plugin: { stringTable: german } },
  { form: 'JSON', plugin: { stringTable: JSON.stringify(german) } },
  {
    form: 'a function',
    plugin: {
      german,
      // Reads its table through `this`, so it works only when called as a method of the plugin.
      getStringTable: function () {
        return JSON.stringify(this.german);
      },
    },
  },
])("takes the mobile host's texts from $form", ({ plugin }) => {
  vi.stubGlobal('equipmentPlugin', plugin);
  // Without this the table read before the test, when no plugin was there, would still be used.
  StringTable.loadPluginStringTable();
  expect(['title', 'delete', 'noItemsFound', 'save'].map((key) => StringTable.translateString(key))).toEqual([
    'Anlage',
    'delete',
    'Nichts gefunden',
    'Save',
  ]);
});

test("goes on with the defaults when the mobile host's table cannot be read", () => {
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  vi.stubGlobal('equipmentPlugin', { stringTable: '{300: Anlage' });
  expect(StringTable.loadPluginStringTable()).toEqual({});
  expect(StringTable.translateString('title')).toBe('Equipment');
  // Once, although a translation followed: the empty table is kept and the plugin isn't read
  // again.
  expect(exception).toHaveBeenCalledOnce();
});

test('asks the station first, by number', () => {
  vi.stubGlobal('equipmentPlugin', { stringTable: german });
  StringTable.loadPluginStringTable();
  const station = new StationDouble().install();
  try {
    station.strings[326] = 'Speichern';
    expect(StringTable.translateString('save')).toBe('Speichern');
    expect(StringTable.translateString('title')).toBe('Anlage');
    expect(StringTable.translateString('savedList')).toBe(' saved');
    // "savedList" has no number, so the station was never asked for it.
    expect(station.argumentsOf('TranslateString')).toEqual([[326], [300]]);
  } finally {
    station.remove();
  }
});
