/*
 * Registers a Knockout binding that looks up a key in the localised strings and hands the text to
 * the built-in text binding. The strings come through a promise, so the element keeps its old
 * content until then.
 */
import ko from 'knockout';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { type BindingHandlerLogger, installBindingHandler } from './installBindingHandler.ts';

/** Shows the localised text of a key; the text is set once. */
export class SorvikTsLocaleOvelkoBindingHandler {
  static logger: BindingHandlerLogger | undefined;
  static localisation: SorvikTsLocalisation | undefined;

  static register(
    logger: BindingHandlerLogger,
    localisation: SorvikTsLocalisation,
    name: string | null = 'localeString',
  ): void {
    const handler: ko.BindingHandler<string> = {
      init: (element, valueAccessor) => {
        // Read in init, and there is no update: a later change of the key isn't followed.
        const key = valueAccessor();
        void localisation.getLocalisedStrings().then((strings) => {
          ko.bindingHandlers.text.update(element, () => strings.getStringOrError(key));
        });
      },
    };
    // A refused registration leaves the static fields as they were.
    if (!installBindingHandler('SorvikTsLocaleOvelkoBindingHandler', name, handler, logger)) return;
    SorvikTsLocaleOvelkoBindingHandler.logger = logger;
    SorvikTsLocaleOvelkoBindingHandler.localisation = localisation;
  }
}
