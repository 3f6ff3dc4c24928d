import { injectTemplateToHtmlBody } from '#core/bindings/injectTemplateToHtmlBody.ts';
import { ListItemTemplateType } from '#notifications/interfaces/IConstants.ts';
import appAlarmEvent from './app-alarm-event-item-card.html?raw';
import appAlarm from './app-alarm-item-card.html?raw';
import list from './notification-collection.html?raw';
import recommendation from './recommendation-item-card.html?raw';
import systemAlarm from './systemalarm-item-card.html?raw';

const LIST_TEMPLATE = 'notificationlist-notification-collection';

/** The HTML of the list and of each kind of card, by the names under which a page can bring its own. */
const TEMPLATES = {
  [LIST_TEMPLATE]: list,
  [ListItemTemplateType.Recommendation]: recommendation,
  [ListItemTemplateType.SystemAlarm]: systemAlarm,
  [ListItemTemplateType.AppAlarm]: appAlarm,
  [ListItemTemplateType.AppAlarmEvent]: appAlarmEvent,
};

export function injectTemplates(): void {
  for (const [id, template] of Object.entries(TEMPLATES)) injectTemplateToHtmlBody(id, template);
}

/** The list's own place in the page has the name of its template, too. */
export function readListTemplate(): string {
  return document.querySelector<HTMLScriptElement>(`script#${LIST_TEMPLATE}`)?.text ?? '';
}
