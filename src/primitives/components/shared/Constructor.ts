/** The class that a mixin builds on. */
// biome-ignore lint/suspicious/noExplicitAny: the compiler accepts no other parameters for a mixin's base
export type Constructor<T> = new (...args: any[]) => T;
