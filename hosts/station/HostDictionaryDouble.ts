import type { HostDictionary, HostDictionaryEntry } from '#core/interop/StationHost.ts';

/** Raises what a failed host call carries: an HRESULT as a signed number. */
export function hostFailure(number: number, text = 'Host failure'): Error {
  return Object.assign(new Error(text), { number });
}

export class HostDictionaryDouble implements HostDictionary {
  readonly entries: HostDictionaryEntry[] = [];
  /** Names of the entries that the station would keep on disk. */
  readonly persisted = new Set<string>();

  get Count(): number {
    return this.entries.length;
  }

  Item(key: string | number): HostDictionaryEntry {
    const entry = typeof key === 'number' ? this.entries[key - 1] : this.entries.find((e) => e.Name === key);
    if (!entry) throw hostFailure(-2147352565, `No entry ${key}`);
    return entry;
  }

  Add(key: string, value: unknown, persist = false): void {
    if (this.entries.some((entry) => entry.Name === key)) throw hostFailure(-2147024809, `${key} exists`);
    this.entries.push({ Name: key, Value: value });
    if (persist) this.persisted.add(key);
  }

  Remove(key: string): void {
    this.entries.splice(this.entries.indexOf(this.Item(key)), 1);
    this.persisted.delete(key);
  }
}
