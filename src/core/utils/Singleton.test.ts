/*
 * Checks that instances are kept per class, so a derived class constructs its own even when its
 * base already has one.
 */
import { expect, test } from 'vitest';
import { Singleton } from './Singleton.ts';

test('each class has one instance of its own', () => {
  class Base extends Singleton {
    constructor(readonly name: string) {
      super();
    }
  }
  class Derived extends Base {}
  const base = Base.getInstance('first');
  expect(Base.getInstance('second')).toBe(base);
  expect(Derived.getInstance('third').name).toBe('third');
  expect(base.name).toBe('first');
});
