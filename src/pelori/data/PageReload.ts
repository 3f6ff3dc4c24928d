import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { FetchUtils, UnreachableError } from '#pelori/page/FetchUtils.ts';
import { PageAddress } from '#pelori/page/PageAddress.ts';
import { REQUEST_TIMEOUT } from './ServerDataProxy.ts';

/** For how long after the last key a text that isn't entered keeps the page, in ms. */
const LONGEST_ENTRY = 60_000;
const LOOK_AGAIN = 250;

/**
 * Only a new page has a connection again after a loss. Once one is due, it comes
 *
 *     when no field holds text that isn't entered ──▶ and the server has pages and sessions, not only data
 *
 * Where the server has none yet, this page with its last values is better than none, and whoever asked asks again.
 */
export class PageReload {
  private static isDue = false;
  private static entry: { field: HTMLElement; time: number } | null = null;

  /** Once for each page, before anybody can type. */
  static watchEntries(): void {
    document.addEventListener('input', ({ target }) => {
      const field = target as HTMLInputElement;
      // Switches and lists have no text, and send what is chosen at once.
      if (field.selectionStart != null) PageReload.entry = { field, time: performance.now() };
    });
    // In a dialog, a text stands until its buttons are pressed.
    document.addEventListener('focusout', () => {
      if (!PageReload.entry?.field.closest('dialog')) PageReload.entry = null;
    });
  }

  static async request(): Promise<void> {
    if (PageReload.isDue) return;
    PageReload.isDue = true;
    let isServed: boolean;
    do {
      while (PageReload.isEntering()) await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN));
      const served = await Promise.all([location.href, EquipmentAppOptions.sessionInfoUrl].map(isReachable));
      isServed = served.every(Boolean);
    } while (isServed && PageReload.isEntering());
    PageReload.isDue = false;
    if (isServed) PageAddress.reload();
  }

  private static isEntering(): boolean {
    const { entry } = PageReload;
    if (!entry?.field.checkVisibility()) return false;
    return performance.now() - entry.time < LONGEST_ENTRY;
  }
}

function isReachable(url: string): Promise<boolean> {
  return FetchUtils.doFetch(url, AbortSignal.timeout(REQUEST_TIMEOUT)).then(
    () => true,
    (error) => !(error instanceof UnreachableError),
  );
}
