/*
 * Takes one command through several updates, a copy and a reset, each step building on the state
 * that the one before has left.
 */
import { expect, test } from 'vitest';
import { CommandConfig } from './CommandConfig.ts';

test('a command follows the server; what an update leaves out of its parameters stays', () => {
  const parentContext = { type: 'NavigationFrom_TabularSummary', rowIndex: 3 };
  const command = new CommandConfig();
  const { parameters } = command;
  expect(command).toMatchObject({ action: null, parameters: {}, enabled: true, securityLevel: null });

  // The value 0 has to arrive as well: only null and undefined count as left out.
  command.onDataUpdate({ action: 'Custom', customAction: 'WriteValue', value: 0 }, parentContext, 3);
  expect(command).toMatchObject({ action: 'command.Custom', parentContext, securityLevel: 3 });
  command.onDataUpdate({ action: 'NavigateInternal', context: { point: 'PUMP' } });
  expect(command).toMatchObject({ context: { point: 'PUMP' }, parentContext: null, securityLevel: null });
  // Without an action only the parent context is taken over; the address and the level 5 are
  // ignored.
  command.onDataUpdate({ url: 'ignored' }, parentContext, 5);
  expect(command).toMatchObject({ action: 'command.NavigateInternal', url: null, parentContext });
  expect(command.securityLevel).toBeNull();

  const copy = new CommandConfig();
  command.copyTo(copy);
  expect(copy).toEqual(command);
  command.reset();
  expect(command).toMatchObject({ action: null, context: null, parentContext: null, enabled: true });
  // The same object survives the reset, still with the values of the first update.
  expect(command.parameters).toBe(parameters);
  expect(parameters).toEqual({ customAction: 'WriteValue', value: 0 });
});
