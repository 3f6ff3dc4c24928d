import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { FetchUtils, UnreachableError } from '#pelori/page/FetchUtils.ts';
import { PageAddress } from '#pelori/page/PageAddress.ts';
import { REQUEST_TIMEOUT } from './ServerDataProxy.ts';

/** For how long after the last key or click an entry that isn't finished keeps the page, in ms. */
const LONGEST_ENTRY = 60_000;
const LOOK_AGAIN = 250;

/**
 * Only a new page has a connection again after a loss. Once one is due, this page
 *
 *     waits while a text or a choice isn't entered ──▶ asks whether the server has pages and sessions, not only data
 *                        ▲                                                       │
 *                        └── somebody types before the new page comes ── loads it anew
 *
 * Where the server has none yet, this page with its last values is better than none, and whoever asked asks again.
 */
export class PageReload {
  private static isDue = false;
  /** A field with a text, or a dialog, where whatever is chosen stands until its buttons are pressed. */
  private static entry: { place: Element; time: number } | null = null;

  /** Once for each page, before anybody can type. */
  static watchEntries(): void {
    const note = ({ type, target }: Event) => {
      const field = target as HTMLInputElement;
      // Switches and lists have no text. What is chosen there counts at once, as each key of a search does.
      const hasText = field.isContentEditable || (field.selectionStart != null && field.type !== 'search');
      const place = field.closest('dialog') ?? (type === 'input' && hasText ? field : null);
      if (place) PageReload.entry = { place, time: performance.now() };
    };
    // First of all listeners: others may take the element out of its dialog.
    for (const type of ['input', 'keydown', 'click']) document.addEventListener(type, note, true);
    document.addEventListener('focusout', () => {
      if (!PageReload.entry?.place.matches('dialog')) PageReload.entry = null;
    });
  }

  static async request(): Promise<void> {
    if (PageReload.isDue) return;
    PageReload.isDue = true;
    while (true) {
      await PageReload.wait(() => !PageReload.isEntering());
      if (!(await isServed())) break;
      if (PageReload.isEntering()) continue;
      PageAddress.reload();
      // A busy server takes its time, and what is begun meanwhile goes on in this page.
      const latest = performance.now() + REQUEST_TIMEOUT;
      await PageReload.wait(() => PageReload.isEntering() || performance.now() > latest);
      if (PageReload.isEntering()) window.stop();
    }
    PageReload.isDue = false;
  }

  private static async wait(isOver: () => boolean): Promise<void> {
    while (!isOver()) await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN));
  }

  private static isEntering(): boolean {
    const { entry } = PageReload;
    if (!entry?.place.checkVisibility()) return false;
    return performance.now() - entry.time < LONGEST_ENTRY;
  }
}

async function isServed(): Promise<boolean> {
  const signal = AbortSignal.timeout(REQUEST_TIMEOUT);
  // Whoever has to sign in needs the new page. One that is missing or faulty would never ask again.
  const hasPage = FetchUtils.ask(location.href, signal).then(
    ({ status }) => status < 500 && status !== 404,
    () => false,
  );
  const hasSessions = FetchUtils.doFetch(EquipmentAppOptions.sessionInfoUrl, signal).then(
    () => true,
    (error) => !(error instanceof UnreachableError),
  );
  return (await Promise.all([hasPage, hasSessions])).every(Boolean);
}
