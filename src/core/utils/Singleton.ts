const instances = new Map<unknown, unknown>();

/** Base of classes with one instance for the page; a derived class has an instance of its own. */
export abstract class Singleton {
  /** The class's instance. Only the first call constructs it, so only that call's arguments count. */
  static getInstance<Instance extends Singleton, Args extends unknown[]>(
    this: new (
      ...args: Args
    ) => Instance,
    ...args: Args
  ): Instance {
    if (!instances.has(this)) instances.set(this, new this(...args));
    return instances.get(this) as Instance;
  }
}
