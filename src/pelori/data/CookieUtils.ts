export class CookieUtils {
  /** The value as it is stored, or null when the page has no such cookie. */
  static getCookieValue(name: string): string | null {
    const start = `${encodeName(name)}=`;
    const cookie = document.cookie.split('; ').find((entry) => entry.startsWith(start));
    return cookie?.slice(start.length) ?? null;
  }

  /** Keeps a cookie for `maxAge` seconds, for all displays: the pages of points lie in another folder than the first one. */
  static setCookieValue(name: string, value: unknown, maxAge: number): void {
    // biome-ignore lint/suspicious/noDocumentCookie: the cookie store is missing outside secure pages
    document.cookie = `${encodeName(name)}=${value}; max-age=${maxAge}; path=/`;
  }
}

/** Escapes what would end a cookie's name. */
function encodeName(name: string): string {
  return name.replace(/[\p{Cc}\s;,=]/gu, encodeURIComponent);
}
