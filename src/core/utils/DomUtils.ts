/** An element of the station; the ones of older stations know only `attachEvent`. */
interface ListenerTarget {
  addEventListener?(event: string, callback: (event: Event) => void): void;
  attachEvent?(event: string, callback: (event: Event) => void): void;
}

export class DomUtils {
  static getUrl(): string {
    return location.href;
  }

  static compatAddEventListener(
    element: ListenerTarget,
    event: string,
    callback: (event: Event) => void,
  ): void {
    if (element.addEventListener) element.addEventListener(event, callback);
    else element.attachEvent?.(event, callback);
  }
}
