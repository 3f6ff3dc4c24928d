import { ComUtils } from '#core/interop/ComUtils.ts';
import type { SafeArray } from '#core/interop/StationHost.ts';

export class SafeArrayUtils {
  /** The items of a host array or a plain one; null for anything else. */
  static safeArrayToJsArray(value: unknown): readonly unknown[] | null {
    if (value == null || Array.isArray(value)) return value ?? null;
    try {
      return ComUtils.safeArrayToJsArray(value as SafeArray);
    } catch {
      return null;
    }
  }
}
