import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { repeatSteadily } from './repeatSteadily.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('runs on the page’s timers where a site forbids workers', () => {
  vi.stubGlobal('Worker', function refuse() {
    throw new DOMException('Refused by the content security policy', 'SecurityError');
  });
  const action = vi.fn();
  const stop = repeatSteadily(action, 10);
  vi.advanceTimersByTime(30);
  stop();
  vi.advanceTimersByTime(30);
  expect(action).toHaveBeenCalledTimes(3);
});

test('goes on while the page’s own timers stand still, each action for itself', async () => {
  const ended = vi.fn();
  const endEarly = repeatSteadily(ended, 10);
  const end = await new Promise<() => void>((resolve) => {
    let count = 0;
    const stop = repeatSteadily(() => {
      if (++count === 3) endEarly();
      if (count === 10) resolve(stop);
    }, 10);
  });
  end();
  expect(vi.getTimerCount()).toBe(0);
  expect(ended.mock.calls.length).toBeLessThan(5);
});
