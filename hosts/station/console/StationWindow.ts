import { raiseStationElementEvent, raiseStationEvent } from '#hosts/station/pageElements.ts';
import { DISPLAYS, fileOf, historyKeyOf, withLoadId } from './addresses.ts';
import { createPageHost, type PageHost } from './PageHost.ts';
import { preparePage } from './preparePage.ts';
import type { Station } from './Station.ts';
import { WindowHistory } from './WindowHistory.ts';

/** The pages of this repository; of its other displays the station shows no more than the name. */
const PAGES = ['sysequipment.htm', 'sysdisplaylinks.htm'];

let loads = 0;

/** A window of the station: the page in it, and where it has been. */
export class StationWindow {
  readonly frame = document.createElement('iframe');
  private readonly history: WindowHistory;
  private host: PageHost | undefined;

  constructor(private readonly station: Station) {
    // A saved state lasts as long as its entry.
    this.history = new WindowHistory(({ url }) => station.forgetState(historyKeyOf(url)));
  }

  get page(): Window | null {
    return this.frame.contentWindow;
  }

  get title(): string {
    const { title, url } = this.history.peek() ?? {};
    return title || (url ? fileOf(url) : '');
  }

  get url(): URL | undefined {
    return this.history.peek()?.url;
  }

  canGo(step: number): boolean {
    return this.history.peek(step) !== undefined;
  }

  open(url: URL): void {
    if (!this.leaveFor(url)) return;
    this.history.push({ url, title: '' });
    this.load(url);
  }

  go(step: number): void {
    const entry = this.history.peek(step);
    if (!entry) return;
    const isLeft = this.leaveFor(entry.url);
    this.history.move(step);
    if (isLeft) this.load(entry.url);
    else this.station.changed();
  }

  /** Shows the page again as if it was opened anew, for what it reads only then. */
  reload(): void {
    if (this.url) this.load(this.url);
  }

  close(): void {
    this.frame.remove();
    this.history.clear();
  }

  /** The page has arrived at a display. */
  tellDisplay(url: URL, title: string, isNew: boolean): void {
    if (isNew) this.history.push({ url, title });
    else this.history.update({ url, title });
    this.station.shown(this);
  }

  /** Gives a page that begins to load what the station offers to it. */
  enter(page: Window): void {
    this.host = createPageHost(this.station, this);
    preparePage(page, this.host.external, this.station);
  }

  /** While the page hears of it, the station writes into no dictionary. False when the page takes over. */
  raise(event: string, detail: unknown): boolean {
    if (!this.page) return true;
    return this.station.whileBusy(() => raiseStationEvent(event, detail, this.page?.document));
  }

  raiseOnPage(event: string, attributes: Record<string, unknown>): void {
    const page = this.page?.document.getElementById('Page');
    if (page) raiseStationElementEvent(page, event, attributes);
  }

  /** Every half second. */
  tick(isLit: boolean): void {
    this.raiseOnPage('onblink', { OnBlink: isLit });
    this.host?.updateAlarms();
  }

  private leaveFor(url: URL): boolean {
    return this.raise('OnNvqBeforeNavigate', url.href);
  }

  private load(url: URL): void {
    const isKnown = !url.pathname.startsWith(DISPLAYS) || PAGES.includes(fileOf(url));
    this.host = undefined;
    if (isKnown) this.page?.location.replace(withLoadId(url, ++loads));
    else this.showName(url);
    this.station.shown(this);
  }

  private showName(url: URL): void {
    const page = this.page;
    page?.location.replace('about:blank');
    this.frame.addEventListener(
      'load',
      () => page?.document.body.append(`Here the station shows its display ${fileOf(url)}.`),
      { once: true },
    );
  }
}
