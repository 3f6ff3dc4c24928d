import { bus } from './Bus.ts';
import { Constants } from './Constants.ts';

/**
 * Inside the operator station a page keeps the address that it was opened with, whatever it shows. The station is told
 * where each display is found again, and so is whoever loads the page anew.
 */
export class PageAddress {
  /** What the station was told last. */
  static told: string | null = null;

  /** Loads the page with what it shows now. */
  static reload(): void {
    const query = PageAddress.told?.replace(/^[^?]*/, '');
    // The path was told in lower case, which not every server takes.
    const address = query == null ? location.href : location.pathname + query;
    const { href } = new URL(address, location.href);
    bus.publish(Constants.TOPIC_RELOAD, href);
    if (href === location.href) location.reload();
    else location.replace(address);
  }
}
