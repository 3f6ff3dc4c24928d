/** What a page asked of a host: a member called with arguments, written with one value, or read (no arguments). */
export interface HostCall {
  member: string;
  args?: unknown[];
}

/** Lets a page use `target` as it is, and notes every call, write and read of a plain value under its path. */
export function recordHost<Host extends object>(target: Host, calls: HostCall[], path = ''): Host {
  const wrapped = new Map<unknown, unknown>();
  return new Proxy(target, {
    get(_, name) {
      const value: unknown = Reflect.get(target, name);
      if (typeof name === 'symbol' || value == null) return value;
      const member = path + name;
      if (typeof value !== 'object' && typeof value !== 'function') {
        calls.push({ member });
        return value;
      }
      if (!wrapped.has(value)) {
        const use =
          typeof value === 'function'
            ? (...args: unknown[]) => {
                calls.push({ member, args });
                return value.apply(target, args);
              }
            : recordHost(value, calls, `${member}.`);
        wrapped.set(value, use);
      }
      return wrapped.get(value);
    },
    set(_, name, value) {
      calls.push({ member: path + String(name), args: [value] });
      return Reflect.set(target, name, value);
    },
  });
}
