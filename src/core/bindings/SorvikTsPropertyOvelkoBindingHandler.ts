import ko from 'knockout';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { type BindingHandlerLogger, installBindingHandler } from './installBindingHandler.ts';

type PropertyValues = Record<string, unknown>;

/** Writes plain and observable values to properties of an element, typically a custom element. */
export class SorvikTsPropertyOvelkoBindingHandler {
  static logger: BindingHandlerLogger | undefined;
  static localisation: SorvikTsLocalisation | undefined;

  static register(
    logger: BindingHandlerLogger,
    localisation: SorvikTsLocalisation,
    name: string | null = 'property',
  ): void {
    const handler: ko.BindingHandler<PropertyValues> = {
      update: (element, valueAccessor) => setProperties(element, valueAccessor()),
    };
    if (!installBindingHandler('SorvikTsPropertyOvelkoBindingHandler', name, handler, logger)) return;
    SorvikTsPropertyOvelkoBindingHandler.logger = logger;
    SorvikTsPropertyOvelkoBindingHandler.localisation = localisation;
  }
}

/** Reads every value, so that each observable among them runs the update again, but assigns only what the element has. */
function setProperties(element: PropertyValues | null, values: PropertyValues): void {
  if (!element) return;
  for (const [name, source] of Object.entries(values)) {
    const value = ko.unwrap(source);
    if (element[name] !== undefined) element[name] = value;
  }
}
