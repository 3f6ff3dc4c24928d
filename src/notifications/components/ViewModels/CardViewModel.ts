import ko from 'knockout';
import { AlarmUtils } from '#core/utils/AlarmUtils.ts';
import type {
  NotificationDataModel,
  NotificationFieldValue,
} from '#notifications/components/DataModels/NotificationDataModel.ts';
import { FieldName } from '#notifications/interfaces/IConstants.ts';

/** Nobody reads more, and a text of thousands of characters stops the page while it is laid out. */
const MAX_TEXT_LENGTH = 500;

/** What every kind of card shows. A card stays for as long as its notification is on the page. */
export abstract class CardViewModel {
  readonly cookie: string;
  /** The alarm word. */
  readonly state = ko.observable(0);
  readonly description = ko.observable('');
  readonly hostTime = ko.observable('');
  readonly alarm = ko.pureComputed(() => AlarmUtils.createAlarm(this.state()));
  /** Classes by which a card stands out that waits for an answer. */
  readonly attention = ko.pureComputed(() => {
    const alarm = this.alarm();
    if (alarm.acknowledged || alarm.shelved) return '';
    const isOff = alarm.suppressed || alarm.isDisabled() || alarm.pointDisabled;
    return isOff ? 'unanswered' : `unanswered ${alarm.priorityName}`;
  });

  constructor({ cookie }: NotificationDataModel) {
    this.cookie = cookie;
  }

  update(notification: NotificationDataModel): void {
    this.state(this.getState(notification));
    this.description(readable(notification.getFieldValue(FieldName.Description)));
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

/** A text for the operator. */
export function readable(value: NotificationFieldValue | undefined): string {
  const text = textOf(value);
  return text.length > MAX_TEXT_LENGTH ? `${text.slice(0, MAX_TEXT_LENGTH)}…` : text;
}
