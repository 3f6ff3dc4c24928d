const GUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** The first three fields are stored with their least significant byte first. */
const BYTE_ORDER = [3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15];

export class GuidUtils {
  static guidStringToBytes(guid: string): Uint8Array {
    if (!GUID.test(guid)) throw new Error('GuidUtils::guidStringToBytes | Not a hyphenated GUID');
    const digits = guid.replaceAll('-', '');
    return Uint8Array.from(BYTE_ORDER, (pair) => Number.parseInt(digits.slice(2 * pair, 2 * pair + 2), 16));
  }
}
