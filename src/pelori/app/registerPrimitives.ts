import { NotificationElement } from '#primitives/components/notifications/NotificationElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { injectSvgSpriteToHtmlBody } from '#primitives/components/shared/injectSvgSpriteToHtmlBody.ts';

/**
 * Tells the elements that draw one value each what they need of the page: the usual logger, the page's own locale, and
 * icons that the page itself keeps. From the sheet's address the browser would fetch them again for each new alarm.
 */
export function registerPrimitives(): void {
  injectSvgSpriteToHtmlBody();
  Environment.register(null, null, null, './');
  NotificationElement.register();
}
