import { ListItemTemplateType } from '#notifications/interfaces/IConstants.ts';
import appAlarmEvent from './app-alarm-event-item-card.html?raw';
import appAlarm from './app-alarm-item-card.html?raw';
import list from './notification-collection.html?raw';
import recommendation from './recommendation-item-card.html?raw';
import systemAlarm from './systemalarm-item-card.html?raw';

export const LIST_TEMPLATE = 'notificationlist-notification-collection';

/** The HTML of the list and of each kind of card. */
export const templates: Readonly<Record<string, string>> = {
  [LIST_TEMPLATE]: list,
  [ListItemTemplateType.Recommendation]: recommendation,
  [ListItemTemplateType.SystemAlarm]: systemAlarm,
  [ListItemTemplateType.AppAlarm]: appAlarm,
  [ListItemTemplateType.AppAlarmEvent]: appAlarmEvent,
};
