import ko from 'knockout';
import type {
  NotificationDataModel,
  NotificationFieldValue,
} from '#notifications/components/DataModels/NotificationDataModel.ts';
import { FieldName } from '#notifications/interfaces/IConstants.ts';

/** What every kind of card shows. A card stays for as long as its notification is on the page. */
export abstract class CardViewModel {
  readonly cookie: string;
  /** The alarm word. */
  readonly state = ko.observable(0);
  readonly description = ko.observable('');
  readonly hostTime = ko.observable('');
  /** Whether the notification came, or came back, a moment ago. The end of the card's highlight ends it. */
  readonly isFresh = ko.observable(false);
  /** ms since 1970; not a number while it isn't known */
  time = Number.NaN;

  constructor({ cookie }: NotificationDataModel) {
    this.cookie = cookie;
  }

  update(notification: NotificationDataModel): void {
    const time = Number(notification.getFieldValue(FieldName.Time));
    if (time > this.time) this.isFresh(true);
    this.time = time;
    this.state(this.getState(notification));
    this.description(textOf(notification.getFieldValue(FieldName.Description)));
    this.hostTime(this.getHostTime(notification));
  }

  getState({ state }: NotificationDataModel): number {
    return state;
  }

  abstract getHostTime(notification: NotificationDataModel): string;
}

export function textOf(value: NotificationFieldValue | undefined): string {
  return String(value ?? '');
}
