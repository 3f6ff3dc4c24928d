import { ComUtils } from '#core/interop/ComUtils.ts';
import type { HostDictionary, HostDictionaryEntry } from '#core/interop/StationHost.ts';

/** Raises what a failed host call carries: an HRESULT as a signed number. */
export function hostFailure(number: number, text = 'Host failure'): Error {
  return Object.assign(new Error(text), { number });
}

export class HostDictionaryDouble implements HostDictionary {
  readonly entries: HostDictionaryEntry[] = [];
  /** Names of the entries that the station would keep on disk. */
  readonly persisted = new Set<string>();
  /** While the station is in a call of its own, it refuses every write. */
  isBusy = false;

  /** @param onChange hears of every value that is written */
  constructor(private readonly onChange: (name: string, value: unknown) => void = () => {}) {}

  get Count(): number {
    return this.entries.length;
  }

  Item(key: string | number): HostDictionaryEntry {
    const entry = typeof key === 'number' ? this.entries[key - 1] : this.entries.find((e) => e.Name === key);
    if (!entry) throw hostFailure(-2147352565, `No entry ${key}`);
    const write = (value: unknown) => {
      this.refuseWhileBusy();
      entry.Value = value;
      this.onChange(entry.Name, value);
    };
    return {
      Name: entry.Name,
      get Value() {
        return entry.Value;
      },
      set Value(value) {
        write(value);
      },
    };
  }

  Add(key: string, value: unknown, persist = false): void {
    this.refuseWhileBusy();
    if (this.entries.some((entry) => entry.Name === key)) throw hostFailure(-2147024809, `${key} exists`);
    this.entries.push({ Name: key, Value: value });
    if (persist) this.persisted.add(key);
    this.onChange(key, value);
  }

  Remove(key: string): void {
    this.refuseWhileBusy();
    const { Name } = this.Item(key);
    this.entries.splice(
      this.entries.findIndex((entry) => entry.Name === Name),
      1,
    );
    this.persisted.delete(key);
  }

  private refuseWhileBusy(): void {
    if (this.isBusy) throw hostFailure(ComUtils.HResults.rpc_e_cantcallout_ininputsynccall);
  }
}
