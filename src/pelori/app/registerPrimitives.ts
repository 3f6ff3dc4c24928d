import { PathUtils } from '#pelori/page/PathUtils.ts';
import { NotificationElement } from '#primitives/components/notifications/NotificationElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';

const ICON_SHEET = 'displays/symbol-defs.svg';

/** Tells the elements that draw one value each what they need of the page, with its own locale and the usual logger. */
export function registerPrimitives(): void {
  Environment.register(null, null, PathUtils.resolveSorvikJsPath(ICON_SHEET), './');
  NotificationElement.register();
}
