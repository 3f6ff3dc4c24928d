import { Singleton } from '#core/utils/Singleton.ts';
import { ComUtils } from './ComUtils.ts';
import { StationAutomation } from './StationAutomation.ts';
import type { HostDictionary } from './StationHost.ts';
import { StationServices } from './StationServices.ts';

const applicationDictionary = () => StationServices.getDictionary();
const stationDictionary = () => StationAutomation.getStationDictionary() as HostDictionary;

function read(dictionary: () => HostDictionary, key: string): string | null {
  try {
    return dictionary().Item(key).Value ?? null;
  } catch {
    return null;
  }
}

function write(dictionary: () => HostDictionary, key: string, value: string, ...persist: [true?]): void {
  try {
    dictionary().Item(key).Value = value;
  } catch (error) {
    const { number } = error as { number?: number };
    // The station is busy with a call of its own; the entry may well exist.
    if (number === ComUtils.HResults.rpc_e_cantcallout_ininputsynccall) throw error;
    dictionary().Add(key, value, ...persist);
  }
}

/**
 * Texts that outlive the page, in dictionaries of the operator station: one that lasts as long as the station's
 * application, and one that it keeps on disk. Reading gives null outside the station, writing raises there.
 */
export class StateManagerBase extends Singleton {
  constructor() {
    super();
    this.onstatechanged = this.onstatechanged.bind(this);
  }

  getState(key: string): string | null {
    return read(applicationDictionary, key);
  }

  saveState(key: string, value: string): void {
    write(applicationDictionary, key, value);
  }

  getStateFromDisk(key: string): string | null {
    return read(stationDictionary, key);
  }

  /** The same, but raises when the station refuses to tell: then there may well be an entry. */
  findStateOnDisk(key: string): string | null {
    const dictionary = stationDictionary();
    for (let position = 1; position <= dictionary.Count; position++) {
      const entry = dictionary.Item(position);
      if (entry.Name === key) return entry.Value ?? null;
    }
    return null;
  }

  saveStateToDisk(key: string, value: string): void {
    write(stationDictionary, key, value, true);
  }

  /** Raises when there is an entry already. */
  addStateToDisk(key: string, value: string): void {
    stationDictionary().Add(key, value, true);
  }

  forgetState(key: string): void {
    try {
      applicationDictionary().Remove(key);
    } catch {
      // There is no such entry, or no station.
    }
  }

  onstatechanged(_change: [key: string, value: string]): void {}
}
