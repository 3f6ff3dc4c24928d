import { splitText } from '#core/utils/splitText.ts';
import { Constants } from './Constants.ts';
import { log } from './log.ts';
import { StringTable } from './StringTable.ts';

export class StrUtils {
  static readonly splitString = splitText;

  /** A random identifier in the form of a UUID, without its version and variant digits. */
  static generateUUID(): string {
    const bytes = crypto.getRandomValues(new Uint8Array(16));
    const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
    return digits.toUpperCase().replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
  }

  /**
   * The djb2 hash, but only its shifted term is cut to 32 bits: the result can be longer. Stored favourites are found
   * by it.
   */
  static generateDjb2Hash(str: string | null | undefined): number {
    let hash = 5381;
    for (let i = 0; i < (str?.length ?? 0); i++) hash = (hash << 5) + hash + (str as string).charCodeAt(i);
    return hash;
  }

  static isNullOrWhitespace(str: unknown): boolean {
    return typeof str !== 'string' || str.trim() === '';
  }

  /** Words a duration, given in milliseconds, in its largest unit; exactly one hour is still "60 minutes". */
  static getDurationString(duration: number): string {
    const [unit, key] =
      duration > Constants.MILLSEC_IN_DAY
        ? [Constants.MILLSEC_IN_DAY, 'durationDay']
        : duration > Constants.MILLSEC_IN_HOUR
          ? [Constants.MILLSEC_IN_HOUR, 'durationHr']
          : duration > Constants.MILLSEC_IN_MIN
            ? [Constants.MILLSEC_IN_MIN, 'durationMin']
            : [Constants.MILLSEC_IN_SEC, 'durationSec'];
    const count = Math.floor(duration / unit);
    const text = StringTable.translateString(count === 1 ? key : `${key}s`) ?? '';
    return text.replace('#{TIME}', String(count));
  }

  /** The claims of an access token; its signature is the server's to check. */
  static decodeJwt(token: string | null | undefined): Record<string, unknown> | null {
    const claims = token?.split('.')[1];
    if (claims === undefined) return null;
    try {
      const bytes = atob(claims.replaceAll('-', '+').replaceAll('_', '/'));
      const text = new TextDecoder('utf-8', { fatal: true }).decode(
        Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)),
      );
      return JSON.parse(text);
    } catch {
      log.error`StrUtils::decodeJwt | Unable to decode jwt`;
      return null;
    }
  }
}
