/**
 * A base class with properties of the named members of another object, which is given to its constructor. What a script writes
 * to one goes to that object.
 */
export function forwarding<Target extends object>() {
  return <const Name extends keyof Target>(
    ...names: Name[]
  ): (new (
    target: Target,
  ) => Pick<Target, Name>) => {
    class Forwarding {
      constructor(readonly target: Target) {}
    }
    for (const name of names) {
      Object.defineProperty(Forwarding.prototype, name, {
        get(this: Forwarding) {
          return this.target[name];
        },
        set(this: Forwarding, value: Target[Name]) {
          this.target[name] = value;
        },
      });
    }
    return Forwarding as never;
  };
}
