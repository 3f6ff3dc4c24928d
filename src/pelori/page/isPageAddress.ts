/** Schemes whose addresses would run as scripts of this page, or show a page that an outsider wrote. */
const SCRIPT_SCHEMES = new Set(['javascript:', 'vbscript:', 'data:', 'blob:', 'filesystem:']);

/** Whether a page may lead to an address that came from outside. */
export function isPageAddress(url: string): boolean {
  try {
    return !SCRIPT_SCHEMES.has(new URL(url, document.baseURI).protocol);
  } catch {
    return false;
  }
}
