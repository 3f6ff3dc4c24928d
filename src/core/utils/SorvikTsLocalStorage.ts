import { StationServices } from '#core/interop/StationServices.ts';
import type { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';

const KEY_PREFIX = 'sorvik_local_storage_';

/**
 * Small values of a page, kept apart by user, server and further parts of their keys. They live in the browser's local
 * storage or, in a page without one, in the operator station's application dictionary.
 * No page of this repository uses it.
 */
export class SorvikTsLocalStorage {
  static readonly KEY_PREFIX = KEY_PREFIX;
  static registered = false;
  static logger: SorvikTsLogger;

  private _server = '';
  private _user = '';
  private _additionalKeyParts: unknown[] = [];

  /** Creates the page's instance; nothing else works before. */
  static register(logger: SorvikTsLogger): void {
    if (SorvikTsLocalStorage.registered) return;
    SorvikTsLocalStorage.logger = logger;
    Object.assign(globalThis, { SorvikTsLocalStorage: new SorvikTsLocalStorage() });
    document.dispatchEvent(new Event('sorvik-local-storage-registered'));
    SorvikTsLocalStorage.registered = true;
  }

  /** Removes everything that any page has kept in the application dictionary. */
  static cleanStorage(): void {
    log('info', 'cleanStorage .. entering');
    let dictionary: ReturnType<typeof StationServices.getDictionary>;
    let count: number;
    try {
      dictionary = StationServices.getDictionary();
      count = dictionary.Count;
    } catch {
      log('warn', "cleanStorage .. Station dictionary doesn't exist, unable to clean");
      return;
    }
    const names: string[] = [];
    for (let index = 1; index <= count; index++) {
      try {
        const name = dictionary.Item(index).Name;
        if (name.startsWith(KEY_PREFIX)) names.push(name);
      } catch (error) {
        log('error', `cleanStorage .. error retrieving key for dictionary index ${index}. Error: ${error}`);
      }
    }
    for (const name of names) {
      log('info', `cleanStorage .. removing key "${name}"`);
      try {
        dictionary.Remove(name);
      } catch (error) {
        log('error', `cleanStorage .. error removing value from storage for key "${name}". Error: ${error}`);
      }
    }
  }

  /** Servers of a redundant pair differ in a last A or B, with or without a digit before it, and share their values. */
  setServer(server?: string | null): void {
    if (!server) {
      this._server = '';
      log('warn', 'setServer .. received null or empty server, server name set to empty string');
      return;
    }
    this._server = server.toUpperCase().replace(server.length > 2 ? /[0-9]?[AB]$/ : /[AB]$/, '');
    log('info', `setServer .. server name set to ${this._server}`);
  }

  setUser(user?: string | null): void {
    if (!user) {
      this._user = '';
      log('warn', 'setUser .. received null or empty user, user name set to empty string');
      return;
    }
    this._user = user.toUpperCase();
    log('info', `setUser .. user set to ${this._user}`);
  }

  setAdditionalKeyParts(...parts: unknown[]): void {
    this._additionalKeyParts = parts.filter((part) => {
      if (part == null) log('warn', 'setAdditionalKeyParts .. recieved null part, ignoring');
      return part != null;
    });
    log('info', `setAdditionalKeyParts .. additional key parts set: ${this._additionalKeyParts.join(',')}`);
  }

  getSpecificKey(key: string): string {
    const owner = [this._user, this._server].filter((part) => part !== '');
    return KEY_PREFIX + [key, ...this._additionalKeyParts, ...owner].join('_');
  }

  get<Value>(key: string, defaultValue: Value): Value {
    const specificKey = this.getSpecificKey(key);
    log('info', `get .. retrieving value from storage for key "${specificKey}"`);
    try {
      const storage = browserStorage();
      if (storage) {
        const text = storage.getItem(specificKey);
        if (text !== null) return JSON.parse(text);
      } else {
        try {
          return JSON.parse(StationServices.getDictionary().Item(specificKey).Value);
        } catch {}
      }
      log('info', `get .. key "${specificKey}" not found in dictionary, returning default value`);
    } catch (error) {
      log('error', `get .. error retrieving value from storage for key "${specificKey}". Error: ${error}`);
    }
    return defaultValue;
  }

  set(key: string, value: unknown): void {
    const specificKey = this.getSpecificKey(key);
    log('info', `set .. storing value for key "${specificKey}"`);
    try {
      const text = JSON.stringify(value);
      const storage = browserStorage();
      if (storage) {
        storage.setItem(specificKey, text);
        return;
      }
      const dictionary = StationServices.getDictionary();
      try {
        dictionary.Remove(specificKey);
      } catch {
        // The station may refuse to remove an entry that it doesn't hold
      }
      dictionary.Add(specificKey, text, true);
    } catch (error) {
      log('error', `set .. error storing value for key "${specificKey}". Error: ${error}`);
    }
  }

  remove(key: string): void {
    const specificKey = this.getSpecificKey(key);
    log('info', `remove .. removing value from storage for key "${specificKey}"`);
    try {
      const storage = browserStorage();
      if (storage) storage.removeItem(specificKey);
      else StationServices.getDictionary().Remove(specificKey);
    } catch (error) {
      log('error', `remove .. error removing value from storage for key "${specificKey}". Error: ${error}`);
    }
  }
}

/** Asked anew each time: a page without storage lacks it, one that may not use it raises. */
function browserStorage(): Storage | undefined {
  return globalThis.localStorage;
}

function log(level: 'info' | 'warn' | 'error', text: string): void {
  SorvikTsLocalStorage.logger[level]('StationServices', `SorvikTsLocalStorage::${text}`);
}
