import type { SignalBase } from './SignalBase.ts';

/** A model's property that tells of each change by a signal of its own name: `@announced topToolBarHeight = 0`. */
export function announced(model: SignalBase, name: string): void {
  const stored = Symbol(name);
  Object.defineProperty(model, name, {
    get(this: SignalBase & Record<symbol, unknown>) {
      return this[stored];
    },
    set(this: SignalBase & Record<symbol, unknown>, value: unknown) {
      if (value === this[stored]) return;
      this[stored] = value;
      this.signalChanged(name, value);
    },
  });
}
