/*
 * Checks the order and timing of dispatch. Listeners push what they receive into one array that is
 * compared whole, so a missing, extra or misplaced call fails the test.
 */
import { expect, test } from 'vitest';
import { Signal } from './Signal.ts';

test('calls listeners by priority, then in the order they were added, each on behalf of its context', () => {
  const signal = new Signal<[number]>();
  const calls: unknown[] = [];
  const context = { name: 'context' };
  signal.add((value) => calls.push(['first', value]), null, 1);
  signal.add(
    function (this: unknown, value) {
      calls.push([this, value]);
    },
    context,
    3,
  );
  signal.add((value) => calls.push(['second', value]), null, 1);
  signal.addOnce((value) => calls.push(['once', value]), null, 2);
  signal.dispatch(0);
  signal.dispatch(7);
  expect(calls).toEqual([
    [context, 0],
    ['once', 0],
    ['first', 0],
    ['second', 0],
    [context, 7],
    ['first', 7],
    ['second', 7],
  ]);
});

test('a listener may dispatch and add listeners; those hear later dispatches only', () => {
  const signal = new Signal<[string]>();
  const calls: string[] = [];
  signal.add((value) => {
    calls.push(`outer ${value}`);
    if (value === 'a') {
      // This inner dispatch reaches the one-time listener before the outer loop does, so that
      // listener hears 'b'. The outer loop then finds its entry gone and skips it.
      signal.dispatch('b');
      signal.add((later) => calls.push(`added ${later}`));
    }
  });
  signal.addOnce((value) => calls.push(`once ${value}`));
  signal.dispatch('a');
  expect(calls).toEqual(['outer a', 'outer b', 'once b']);
  signal.dispatch('c');
  // Skips the three calls already checked above.
  expect(calls.slice(3)).toEqual(['outer c', 'added c']);
});
