import { expect, test, vi } from 'vitest';
import { LoggerProvider } from './LoggerUtils.ts';
import { log } from './log.ts';

test('a line is put together only for a logger, and one that fails is lost alone', () => {
  const name = vi.fn(() => 'Pump1');
  log.info`Point ${name}`;
  expect(name).not.toHaveBeenCalled();
  const logger = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn(), exception: vi.fn() };
  LoggerProvider.register(logger);
  name.mockImplementationOnce(() => {
    throw new Error('No name');
  });
  log.info`Point ${name}`;
  log.info`Point ${name}`;
  LoggerProvider.register(null);
  expect(logger.info.mock.calls).toEqual([['CorvaneServices | Point Pump1']]);
});
