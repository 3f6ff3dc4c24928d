/**
 * Lets the station of a console refuse each page the first use of every member of its host but the excepted ones, and
 * notes their names in `station.refused`. Runs in the console's page, so it can use nothing from outside.
 */
export function refuseOnce(except: readonly string[]): void {
  const { station } = globalThis as unknown as {
    station: { refused: Set<string>; enter(page: Window): void };
  };
  const { enter } = station;
  station.refused = new Set();
  station.enter = (page) => {
    enter.call(station, page);
    const used = new Set(except);
    const use = (member: string) => {
      if (used.has(member)) return;
      used.add(member);
      station.refused.add(member);
      throw new Error(`${member} is out of order`);
    };
    const wrapped = new WeakMap<object, object>();
    const wrap = (host: object, path = ''): object =>
      new Proxy(host, {
        get(_, name) {
          const member = path + String(name);
          const value = Reflect.get(host, name);
          if (typeof name === 'symbol' || value == null) return value;
          if (typeof value === 'function') {
            return (...args: unknown[]) => {
              use(member);
              return value.apply(host, args);
            };
          }
          if (typeof value !== 'object') {
            use(member);
            return value;
          }
          if (!wrapped.has(value)) wrapped.set(value, wrap(value, `${member}.`));
          return wrapped.get(value);
        },
        set(_, name, value) {
          use(path + String(name));
          return Reflect.set(host, name, value);
        },
      });
    Object.defineProperty(page, 'external', { value: wrap(page.external) });
  };
}
