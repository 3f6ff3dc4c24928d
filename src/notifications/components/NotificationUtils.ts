import { DefaultPrecision, MonthNames } from '#notifications/interfaces/IConstants.ts';
import { NotifSubscribeType } from '#services/wire/generated/Notification.js';

/** Texts of the cards. Times read as the server gives them, in UTC, whatever the operator's time zone. */
export class NotificationUtils {
  static readonly LocalisedDateStringOptions = { day: 'numeric', month: 'short', year: 'numeric' } as const;
  static readonly LocalisedTimeStringOptions = { timeStyle: 'medium' } as const;
  static readonly LocalisedNumberStringOptions = {
    minimumFractionDigits: DefaultPrecision,
    maximumFractionDigits: DefaultPrecision,
  } as const;

  /** "5 Mar 2021 1:07PM" in every language. */
  static getTimeString(time: Date): string {
    const hours = time.getUTCHours();
    const minutes = String(time.getUTCMinutes()).padStart(2, '0');
    const day = `${time.getUTCDate()} ${MonthNames[time.getUTCMonth()]} ${time.getUTCFullYear()}`;
    return `${day} ${hours % 12 || 12}:${minutes}${hours < 12 ? 'AM' : 'PM'}`;
  }

  static getAssetDateTimeString(time: Date): string {
    const { LocalisedDateStringOptions, LocalisedTimeStringOptions } = NotificationUtils;
    const timeZone = 'UTC';
    const date = time.toLocaleDateString(navigator.language, { ...LocalisedDateStringOptions, timeZone });
    return `${date} ${time.toLocaleTimeString(navigator.language, { ...LocalisedTimeStringOptions, timeZone })}`;
  }

  /** Events come from the event manager, everything else from the notification service. */
  static isEventNotificationType(type: NotifSubscribeType): boolean {
    return (
      type === NotifSubscribeType.NOTIFSUBSCRIBETYPE_LOCALEVENTS ||
      type === NotifSubscribeType.NOTIFSUBSCRIBETYPE_GLOBALEVENTS
    );
  }

  static getNumberString(value: number): string {
    return value.toLocaleString(navigator.language, NotificationUtils.LocalisedNumberStringOptions);
  }
}
