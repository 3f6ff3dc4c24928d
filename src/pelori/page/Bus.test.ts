import ko from 'knockout';
import { expect, test, vi } from 'vitest';
import { Bus, type BusSubscription } from './Bus.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

test('calls the subscribers of exactly this topic at once and in their order, with the message itself', () => {
  const bus = new Bus<Record<string, unknown>>();
  const received: unknown[] = [];
  const message = { point: 'FC101' };
  bus.subscribe('data.update', (value) => received.push('first', value));
  bus.subscribe('data.update', () => received.push('second', bus.last('data.update')));
  bus.subscribe('data.update.', () => received.push('another topic'));

  bus.publish('data.update', message);

  expect(received).toEqual(['first', message, 'second', message]);
  expect(received[1]).toBe(message);
});

test('keeps the last message, an absent one included, until it is cleared', () => {
  const bus = new Bus<Record<string, unknown>>();
  const listener = vi.fn();
  bus.publish('onNavigate', 'before anyone listened');
  expect(bus.last('onNavigate')).toBe('before anyone listened');

  bus.subscribe('onNavigate', listener);
  bus.publish('onNavigate');
  expect(bus.last('onNavigate')).toBeUndefined();

  bus.publish('onNavigate', 0);
  bus.clear('onNavigate');
  expect(bus.last('onNavigate')).toBeUndefined();
  expect(listener.mock.calls).toEqual([[undefined], [0]]);
});

test('lets a subscriber end itself and others, or add one, during delivery', () => {
  const bus = new Bus<Record<string, unknown>>();
  const calls: string[] = [];
  const subscriptions: BusSubscription[] = [];
  const listen = (name: string, action?: () => void) =>
    subscriptions.push(
      bus.subscribe('topic', () => {
        calls.push(name);
        action?.();
      }),
    );
  listen('ends itself and the next', () => {
    subscriptions[0]?.dispose();
    subscriptions[1]?.dispose();
  });
  listen('ended');
  listen('stays', () => calls.length < 3 && listen('added'));

  bus.publish('topic');
  expect(calls).toEqual(['ends itself and the next', 'stays']);
  bus.publish('topic');
  expect(calls.slice(2)).toEqual(['stays', 'added']);
});

test('logs a subscriber that throws and calls the others', () => {
  const bus = new Bus<Record<string, unknown>>();
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  const error = new Error('broken display');
  const next = vi.fn();
  bus.subscribe('topic', () => {
    throw error;
  });
  bus.subscribe('topic', next);

  bus.publish('topic', 1);

  expect(next).toHaveBeenCalledWith(1);
  expect(exception).toHaveBeenCalledWith(error, expect.stringContaining('topic'));
  exception.mockRestore();
});

test('makes what a subscriber reads no dependency of the computed value that published', () => {
  const bus = new Bus<Record<string, unknown>>();
  const source = ko.observable(1);
  const readByListener = ko.observable('a');
  bus.subscribe('topic', () => readByListener());
  const publisher = ko.computed(() => bus.publish('topic', source()));

  expect(publisher.getDependenciesCount()).toBe(1);
});
