import ko from 'knockout';
import type { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';

export type BindingHandlerLogger = Pick<SorvikTsLogger, 'info' | 'error'>;

/** Installs a handler under a name that is free, and tells whether it did; a name once taken keeps its handler. */
export function installBindingHandler(
  className: string,
  name: string | null,
  handler: ko.BindingHandler,
  logger: BindingHandlerLogger,
): boolean {
  if (!name) {
    logger.error('SPA', `${className}.register name has to be provided.`);
    return false;
  }
  if (Object.hasOwn(ko.bindingHandlers, name)) {
    logger.info('SPA', `${className}.register binding handler with ${name} already registered.`);
    return false;
  }
  ko.bindingHandlers[name] = handler;
  return true;
}
