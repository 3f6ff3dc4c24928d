/*
 * Checks which messages reach the console or the station's log service, and how times,
 * enumerations and flags are turned into text. The console cases collect what is written in an
 * array; the station cases work on a double. Because the logger settles its destination in its
 * constructor, a double has to be installed before the logger is created.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { FunctionalLogGroup } from './FunctionalLogGroup.ts';
import { SorvikTsLogger } from './SorvikTsLogger.ts';

describe('on a console', () => {
  const written: string[] = [];

  beforeEach(() => {
    written.length = 0;
    for (const channel of ['error', 'warn', 'info', 'debug'] as const) {
      vi.spyOn(console, channel).mockImplementation((text) => void written.push(`${channel}: ${text}`));
    }
  });
  afterEach(() => vi.restoreAllMocks());

  // 'Binding' and 'constructor' are not known group names, so they get the bound for errors. The
  // latter would find an inherited member if the groups were looked up in a plain object.
  test.each([
    { group: 'Trend', bound: 90 },
    { group: 'SelectionContext', bound: 15 },
    { group: 'Binding', bound: 10 },
    { group: 'constructor', bound: 10 },
    { group: '', bound: 10 },
  ])('group "$group" is written up to level $bound', ({ group, bound }) => {
    const logger = new SorvikTsLogger();
    const levels = [10, 15, 35, 90, 100];
    expect(levels.filter((level) => logger.passesFilter(group, level))).toEqual(
      levels.filter((level) => level <= bound),
    );
    // What the filter answers and what is really written have to agree, so the same levels go
    // through both.
    for (const level of levels) logger.log(group, level, String(level));
    expect(written).toHaveLength(levels.filter((level) => level <= bound).length);
  });

  test('a measured step is written with three decimals', () => {
    const logger = new SorvikTsLogger();
    // The argument `measureStart()` is evaluated first and takes 100; `measureEnd` then takes
    // 102.5, which leaves 2.500.
    vi.spyOn(logger, 'now').mockReturnValueOnce(100).mockReturnValueOnce(102.5);
    logger.measureEnd('Trend', 'draw', logger.measureStart());
    expect(written).toEqual(['debug: PERF draw: 2.500ms.']);
  });
});

test.each([
  { environment: 0, inStation: true },
  { environment: 1, inStation: false },
  { environment: 3, inStation: true },
  { environment: null, inStation: false },
])('host environment $environment has a log service: $inStation', ({ environment, inStation }) => {
  const station = new StationDouble();
  // Set before the logger exists, since it reads the environment once. 0 is a station too, so a
  // check for truthiness would fail here.
  Object.assign(station.host.application as object, { environment });
  station.install();
  new SorvikTsLogger().debug('Trend', 'text');
  station.remove();
  expect(station.argumentsOf('log.LogMessageFunctional')).toEqual(
    inStation ? [[1, FunctionalLogGroup.LG_TREND, 100, 'Trend', 'text']] : [],
  );
});

test('whoever asks about a level goes on when the station refuses to answer', () => {
  const station = new StationDouble().install();
  const logger = new SorvikTsLogger();
  station.log.MessagePassesFilter2 = () => {
    throw new Error('Busy');
  };
  expect(logger.passesFilter('Trend', 100)).toBe(false);
  station.remove();
});

test('enumerations and flags are written with their names', () => {
  const logger = new SorvikTsLogger();
  const Kind = { Sample: 1, Average: 2, Limit: 4 };
  // The flags 5 hold the bits 1 and 4, so Sample and Limit are named and Average is not. Names
  // come in the order of their values, not in the order in which they are declared.
  expect([
    logger.enumToString(2, Kind),
    logger.enumToString(2, { 2: 'Average' }),
    logger.enumToString(2),
    logger.enumToString(null, Kind),
    logger.flagsToString(5, Kind),
    logger.flagsToString(3, { Both: 3, Second: 2, First: 1, None: 0 }),
    logger.flagsToString(0, Kind),
    logger.flagsToString(0x80000000, { High: 0x80000000 }),
    logger.flagsToString(10),
  ]).toEqual([
    '2(Average)',
    '2(Average)',
    '2(N/A)',
    'null',
    '0x5(Sample,Limit)',
    '0x3(None,First,Second,Both)',
    '0x0()',
    '0x80000000(High)',
    '0xa(N/A)',
  ]);
});
