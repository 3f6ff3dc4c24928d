/*
 * Posts messages on the real bus and compares what arrives there and what is logged. A spy in
 * place of the logger's method hands each level and finished text to one shared mock, which is
 * emptied after each test. The filter message is checked by its content alone, without being
 * posted.
 */
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bus } from './Bus.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';
import { DataUpdateMessage, PostboxMessage, TypeSpecificFilterMessage } from './PostboxMessages.ts';

const logged = vi.fn();

beforeEach(() => {
  vi.spyOn(PeloriFunctionalLogger, 'logMessageFunctional').mockImplementation(
    (level, _group, _source, message) => {
      // A text may come as a function that puts off the work; calling it here lets the tests
      // compare plain strings.
      logged(level, typeof message === 'function' ? message() : message);
    },
  );
});

afterEach(() => {
  vi.restoreAllMocks();
  logged.mockClear();
});

test('posts its payload on its topic', () => {
  new DataUpdateMessage('table1').post();
  expect(bus.last('data.update')).toBe('table1');
});

test('logs observables by their values, and delivers a message that JSON cannot hold', () => {
  new PostboxMessage('command.Test', { point: ko.observable('FC101') }).post();
  expect(logged).toHaveBeenCalledWith(100, 'PostboxMessage::post | command.Test | {"point":"FC101"}');

  const message: { self?: unknown } = {};
  // The loop is logged as "[loop]", while the bus must hand on the very same object.
  message.self = message;
  new PostboxMessage('command.Test', message).post();
  expect(bus.last('command.Test')).toBe(message);
});

test('refuses a topic that is no text', () => {
  const publish = vi.spyOn(bus, 'publish');
  new PostboxMessage(undefined as unknown as 'command.Test').post();
  expect(publish).not.toHaveBeenCalled();
  expect(logged).toHaveBeenCalledWith(
    10,
    'PostboxMessage::post | Cannot post message, invalid topic undefined',
  );
});

// A single name counts as a list of one; the 7 is skipped, and a record's keys are not taken as
// names.
test.each([
  { names: 'pumps', message: { pumps: [] } },
  { names: ['pumps', 7, 'valves'], message: { pumps: [], valves: [] } },
  { names: { pumps: 1 }, message: {} },
  { names: null, message: {} },
])('starts a filter list for each name in $names', ({ names, message }) => {
  expect(new TypeSpecificFilterMessage(names).getMessage()).toEqual(message);
});

test('collects the filters of a table until its name is added again', () => {
  const message = new TypeSpecificFilterMessage('pumps');
  message.addFilter('pumps', 'running', 'Running', { point: 'P1' }, 1);
  message.addFilter('valves', 'open');
  message.addFilter('pumps', 5 as unknown as string, 'Label', { point: 'P1' }, null);

  const running = { name: 'running', label: 'Running', context: { point: 'P1' }, state: 1 };
  // toEqual passes over undefined members, so the open filter matches without its label, context
  // and state.
  expect(message.getMessage()).toEqual({ pumps: [running], valves: [{ name: 'open' }] });
  expect(logged).toHaveBeenCalledExactlyOnceWith(
    10,
    'TypeSpecificFilterMessage::addFilter | invalid arguments | pumps | 5 | Label | {"point":"P1"} | null',
  );

  // Adding a known name replaces its list with an empty one, which drops the running filter.
  message.addName('pumps');
  expect(message.getMessage().pumps).toEqual([]);
});
