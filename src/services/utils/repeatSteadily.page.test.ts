import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { repeatSteadily } from './repeatSteadily.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('goes on while the page’s own timers stand still', async () => {
  const stop = await new Promise<() => void>((resolve) => {
    let count = 0;
    const end = repeatSteadily(() => {
      if (++count === 3) resolve(end);
    }, 10);
  });
  expect(vi.getTimerCount()).toBe(0);
  stop();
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
