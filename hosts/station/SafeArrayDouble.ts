import type { SafeArray } from '#core/interop/StationHost.ts';

/** A safe array over a list, with any lowest index. */
export function safeArray(items: readonly unknown[], lowest = 0): SafeArray {
  return {
    lbound: () => lowest,
    ubound: () => lowest + items.length - 1,
    getItem(index) {
      if (index < lowest || index >= lowest + items.length) throw new RangeError('Subscript out of range');
      return items[index - lowest];
    },
  };
}

export function safeArrayItems(array: SafeArray): unknown[] {
  const lowest = array.lbound(1);
  return Array.from({ length: array.ubound(1) - lowest + 1 }, (_, index) => array.getItem(lowest + index));
}

/** The host's dictionary object, the only way for a page to make a safe array. */
export function scriptingDictionary(): { Add(key: unknown, value: unknown): void; Items(): SafeArray } {
  const items = new Map<unknown, unknown>();
  return {
    Add: (key, value) => void items.set(key, value),
    Items: () => safeArray([...items.values()]),
  };
}
