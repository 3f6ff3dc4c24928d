import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FunctionalLoggerBase } from '#core/logging/FunctionalLoggerBase.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { EquipmentAppOptions } from './EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

const LEVELS = ['error', 'warn', 'range', 'param', 'info', 'loop', 'debug'] as const;
let written: string[];

beforeEach(() => {
  written = [];
  for (const channel of ['error', 'warn', 'info', 'debug'] as const) {
    vi.spyOn(console, channel).mockImplementation((text) => void written.push(text));
  }
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  PeloriFunctionalLogger.logger = undefined;
  PeloriFunctionalLogger.logToPlugin = false;
  PeloriFunctionalLogger.logLevelFilter = PeloriFunctionalLogger.Levels.warn;
});

test('before it is initialised, a message is neither written nor built', () => {
  const message = vi.fn(() => 'text');
  PeloriFunctionalLogger.error(message);
  expect(message).not.toHaveBeenCalled();
});

test.each([
  { filter: Number.NaN, expected: ['error', 'warn'] },
  { filter: 0, expected: [] },
  { filter: 100, expected: [...LEVELS] },
])('filter $filter writes $expected', ({ filter, expected }) => {
  PeloriFunctionalLogger.initialise(filter);
  const built: string[] = [];
  for (const level of LEVELS) {
    PeloriFunctionalLogger[level](() => {
      built.push(level);
      return level;
    });
  }
  expect(written).toEqual(expected);
  expect(built).toEqual(expected);
});

test('in the station its configuration decides, and defaults fill an empty group and source', () => {
  const station = new StationDouble().install();
  PeloriFunctionalLogger.initialise(0);
  PeloriFunctionalLogger.debug('text', 0, '');
  PeloriFunctionalLogger.debug('text', 4, 'Shell');
  station.remove();
  const { LG_PELORI } = PeloriFunctionalLogger.Groups;
  expect(station.argumentsOf('log.LogMessageFunctional')).toEqual([
    [1, LG_PELORI, 100, PeloriFunctionalLogger.defaultSource, 'text'],
    [1, 4, 100, 'Shell', 'text'],
  ]);
});

test('the mobile app gets every message, records as JSON', () => {
  const plugin = {
    received: [] as unknown[],
    logMessage(level: number, text: string) {
      this.received.push([level, text]);
    },
  };
  vi.stubGlobal(EquipmentAppOptions.pluginName, plugin);
  PeloriFunctionalLogger.initialise(null, false, true);
  PeloriFunctionalLogger.debug(() => ({ point: 'FIC101' }));
  PeloriFunctionalLogger.warn('text');
  expect(plugin.received).toEqual([
    [100, '{"point":"FIC101"}'],
    [15, 'text'],
  ]);
  expect(written).toEqual(['text']);
});

test('an entry that the station or the app refuses is lost, and nothing else', () => {
  const refuse = () => {
    throw new Error('The log is full');
  };
  const station = new StationDouble().install();
  PeloriFunctionalLogger.initialise();
  vi.spyOn(PeloriFunctionalLogger.logger as FunctionalLoggerBase, 'logMessageFunctional').mockImplementation(
    refuse,
  );
  PeloriFunctionalLogger.error('text');
  station.remove();
  for (const logMessage of [refuse, 'none']) {
    vi.stubGlobal(EquipmentAppOptions.pluginName, { logMessage });
    PeloriFunctionalLogger.initialise(null, false, true);
    PeloriFunctionalLogger.error('text');
  }
  expect(written).toEqual(['text', 'text']);
});

test('an error is written with its context, then its stack trace', () => {
  PeloriFunctionalLogger.initialise();
  const error = new RangeError('too far');
  PeloriFunctionalLogger.exception(error, 'Table::scroll');
  PeloriFunctionalLogger.exception('no reply', 'Session::open');
  PeloriFunctionalLogger.ifNull(0, 'zero is a value');
  expect(written).toEqual(['Table::scroll | RangeError: too far', error.stack, 'Session::open | no reply']);
});

test('as the console of a page without one, it never writes back into itself', () => {
  vi.stubGlobal('console', undefined);
  PeloriFunctionalLogger.initialise(100, true);
  expect(globalThis.console).toBe(PeloriFunctionalLogger);
  console.log('text');
  PeloriFunctionalLogger.initialise(100);
  expect(globalThis.console).toBe(PeloriFunctionalLogger);
  console.log('text');
});
