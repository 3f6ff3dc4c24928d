import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { throttle } from './throttle.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('the first call comes at once, the latest one after the interval', () => {
  const calls: number[] = [];
  const throttled = throttle((value: number) => void calls.push(value), 50);
  for (const value of [1, 2, 3]) throttled(value);
  expect(calls).toEqual([1]);
  vi.advanceTimersByTime(50);
  expect(calls).toEqual([1, 3]);
  throttled(4);
  throttled.cancel();
  vi.advanceTimersByTime(50);
  expect(calls).toEqual([1, 3]);
  throttled(5);
  expect(calls).toEqual([1, 3, 5]);
});
