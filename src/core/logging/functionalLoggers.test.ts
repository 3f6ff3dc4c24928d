/*
 * Checks the console logger, the two station loggers and the call-up diagnostics: which level goes
 * where, who decides whether a message passes, and what arrives in the end. The console cases
 * watch or replace the global console. The station cases install a fresh double for each test and
 * read the recorded calls back from it by name.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { CallupDiagnosticsLogger } from './CallupDiagnosticsLogger.ts';
import { ConsoleFunctionalLogger } from './ConsoleFunctionalLogger.ts';
import { FunctionalLogGroup } from './FunctionalLogGroup.ts';
import { LoggerFactory } from './LoggerFactory.ts';
import { LogLevel } from './LogLevel.ts';
import { DEFAULT_LOGGING_APP_GUID, SorvikFunctionalLogger } from './SorvikFunctionalLogger.ts';

const GROUP = FunctionalLogGroup.LG_TREND;

// Restoring the mocks doesn't bring back a stubbed global. Without the second call, the tests that
// follow would run without a console.
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

describe('on a console', () => {
  // Level 12 goes to `warn` and 101 to `log`, so levels between and above the named ones need a
  // channel as well.
  test.each([
    { level: 0, channel: 'error' },
    { level: 10, channel: 'error' },
    { level: 12, channel: 'warn' },
    { level: 35, channel: 'info' },
    { level: 90, channel: 'debug' },
    { level: 101, channel: 'log' },
  ] as const)('level $level goes to $channel', ({ level, channel }) => {
    const write = vi.spyOn(console, channel).mockImplementation(() => {});
    // The bound of 1000 lets every level of the table pass, so the choice of the channel is tested
    // apart from the filter.
    new ConsoleFunctionalLogger(1000).logMessageFunctional(level, GROUP, 'source', () => 'text');
    expect(write.mock.calls).toEqual([['text']]);
  });

  test('the filter drops a message without building its text', () => {
    const info = vi.spyOn(console, 'info').mockImplementation(() => {});
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // The text is given as a function so that the test can count how often it is built: not at all
    // for the dropped message, once for the written one.
    const message = vi.fn(() => 'text');
    const logger = new ConsoleFunctionalLogger(LogLevel.warn);
    logger.info(GROUP, message);
    expect(message).not.toHaveBeenCalled();
    logger.warn(GROUP, message);
    expect(message).toHaveBeenCalledOnce();
    expect(info).not.toHaveBeenCalled();
    expect(warn).toHaveBeenCalledOnce();
  });

  test('a missing channel passes the message on, a missing console drops it', () => {
    const warn = vi.fn();
    // This console has no `error`, and the message is expected at `warn`, although `log` is there
    // as well.
    vi.stubGlobal('console', { warn, log: vi.fn() });
    new ConsoleFunctionalLogger().error(GROUP, 'text');
    expect(warn).toHaveBeenCalledWith('text');
    vi.stubGlobal('console', undefined);
    expect(new ConsoleFunctionalLogger().passesFilter(LogLevel.error, GROUP)).toBe(false);
  });

  test('a record that contains itself is logged all the same', () => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    const record: Record<string, unknown> = {};
    // JSON has no form for a record that refers to itself, so its plain string form is expected
    // instead. The second record has no such loop and is written as JSON.
    record.self = record;
    const logger = new ConsoleFunctionalLogger();
    logger.error(GROUP, record);
    logger.error(GROUP, { point: 'FIC101' });
    expect(error.mock.calls).toEqual([['[object Object]'], ['{"point":"FIC101"}']]);
  });
});

describe('in the operator station', () => {
  let station: StationDouble;

  beforeEach(() => {
    station = new StationDouble().install();
  });
  afterEach(() => station.remove());

  // 1601 units make two full pieces of 800 and one of 1. A text without any units makes no piece,
  // so the station gets no entry for it.
  test.each([
    { length: 0, pieces: [] },
    { length: 800, pieces: [800] },
    { length: 801, pieces: [800, 1] },
    { length: 1601, pieces: [800, 800, 1] },
  ])('a text of $length units is cut into $pieces', ({ length, pieces }) => {
    // Taken off its object on purpose: the method works alone because the constructor binds it.
    const { logMessageFunctional } = new SorvikFunctionalLogger();
    // Of the two source names, the first one arrives at the station.
    logMessageFunctional(LogLevel.info, GROUP, 'first', 'second', 'x'.repeat(length));
    expect(station.argumentsOf('log.LogMessageFunctional')).toEqual(
      pieces.map((piece) => [1, GROUP, LogLevel.info, 'first', 'x'.repeat(piece)]),
    );
  });

  test('the station decides before the text is built', () => {
    station.logFilter = LogLevel.warn;
    const message = vi.fn(() => 'text');
    // The level given to the factory would let an info message through; the station's stricter
    // filter has to win.
    const logger = LoggerFactory.createFunctionalLogger({ logLevelFilter: LogLevel.debug });
    logger.info(GROUP, message);
    expect(message).not.toHaveBeenCalled();
    // The station takes the group before the level, the other way round from the logger's own
    // methods.
    expect(station.argumentsOf('log.MessagePassesFilter2')).toEqual([[1, GROUP, LogLevel.info]]);
    logger.warn(GROUP, message);
    expect(station.argumentsOf('log.LogMessageFunctional')).toEqual([[1, GROUP, LogLevel.warn, '', 'text']]);
  });

  // The first warning meets the error and is lost. The second asks again, gets a yes and is
  // written; the third relies on that yes although the station has since been switched off. In the
  // same way the first debug message stores a no that outlasts the change back.
  test('the plain logger keeps an answer, but not a failed question', () => {
    const logger = LoggerFactory.createLogger();
    vi.spyOn(station.log, 'MessagePassesFilter').mockImplementationOnce(() => {
      throw new Error('busy');
    });
    logger.warn('lost');
    logger.warn('source', 'written');
    station.logFilter = LogLevel.off;
    logger.warn('written as well');
    logger.debug('dropped');
    station.logFilter = LogLevel.debug;
    logger.debug('still dropped');
    expect(station.argumentsOf('log.LogMessage')).toEqual([
      [1, LogLevel.warn, 'source', 'written'],
      [1, LogLevel.warn, '', 'written as well'],
    ]);
    // The failed question, the repeated one for warnings and the one for debug messages; the other
    // two messages are answered from memory.
    expect(station.argumentsOf('log.MessagePassesFilter')).toHaveLength(3);
  });

  test('call-up diagnostics carry the transaction id of the first use', () => {
    const logger = CallupDiagnosticsLogger.getInstance();
    // Changed after the instance was first asked for. 256 would be written as 00000100, but both
    // entries have to carry 000000ff, which is 255.
    Object.assign(station.host.SilverlightServices as object, { TransactionID: 256 });
    logger.startTimer();
    CallupDiagnosticsLogger.getInstance().stopTimerAndLog('Load');
    logger.logCallupDiagnosticsMessage(50, 'Begin');
    const group = FunctionalLogGroup.LG_CALL_UP_DIAGNOSTICS;
    expect(station.argumentsOf('log.LogMessageFunctional')).toEqual([
      [1, group, 20, 'CallupDiagnosticsLogger', 'Call Up Diagnostics T000000ff: L1: Load: 15ms'],
      [1, group, 50, 'CallupDiagnosticsLogger', 'Call Up Diagnostics T000000ff: Begin'],
    ]);
    // The two calls of `getInstance` share one timer and one station logger. A second instance
    // would ask the station for a logger again.
    expect(station.argumentsOf('SilverlightServices.StartLogTimer')).toHaveLength(1);
    expect(station.argumentsOf('SilverlightServices.GetLogger')).toEqual([[DEFAULT_LOGGING_APP_GUID]]);
  });
});
