import ko from 'knockout';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { passOnFailedWrites, takeFailedWrites } from './failedWrites.ts';
import type { Notice } from './Notice.ts';

/** The page's notices, one of each kind, in the order in which they came. */
export class NotificationZoneViewModel {
  readonly notifications = ko.observableArray<Notice>();
  readonly isNotificationVisible = ko.pureComputed(() => this.notifications().length > 0);

  constructor() {
    for (const notice of takeFailedWrites()) this.showNotification(notice);
    bus.subscribe(Constants.TOPIC_SHOW_NOTIFICATION, (notice) => this.showNotification(notice));
    bus.subscribe(Constants.TOPIC_HIDE_NOTIFICATION, (notice) => this.hideNotification(notice));
    // Until the page goes, there may be more to tell.
    bus.subscribe(Constants.TOPIC_RELOAD, (address) => {
      const passOn = () => passOnFailedWrites(this.notifications.peek(), address);
      window.addEventListener('pagehide', passOn, { once: true });
    });
  }

  showNotification(notification: Notice | null | undefined): void {
    if (!notification) return;
    const shown = this.find(notification.sourceId);
    if (shown === notification) return;
    if (!isComplete(notification) || (shown && !notification.replacesEarlier)) {
      notification.dispose?.();
      return;
    }
    if (shown) this.notifications.replace(shown, notification);
    else this.notifications.push(notification);
    shown?.dispose?.();
  }

  /** Takes any notice of the kind, or the kind's source id. */
  hideNotification(notification: Notice | string | null | undefined): void {
    const shown = this.find(typeof notification === 'string' ? notification : notification?.sourceId);
    if (!shown) return;
    this.notifications.remove(shown);
    shown.dispose?.();
  }

  private find(sourceId: string | undefined): Notice | undefined {
    return this.notifications.peek().find((notification) => notification.sourceId === sourceId);
  }
}

function isComplete({ title, description, type, sourceId }: Notice): boolean {
  return [title, description, type, sourceId].every(Boolean);
}
