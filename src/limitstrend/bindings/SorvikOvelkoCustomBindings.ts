import { SorvikTsLocaleOvelkoBindingHandler } from '#core/bindings/SorvikTsLocaleOvelkoBindingHandler.ts';
import { SorvikTsPropertyOvelkoBindingHandler } from '#core/bindings/SorvikTsPropertyOvelkoBindingHandler.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';

/** Installs the binding handlers that any page may use. */
export class SorvikOvelkoCustomBindings {
  static create(
    _hostElement: HTMLElement,
    localisation: SorvikTsLocalisation,
    logger: LimitsTrendLogger,
  ): void {
    SorvikTsLocaleOvelkoBindingHandler.register(logger, localisation);
    SorvikTsPropertyOvelkoBindingHandler.register(logger, localisation);
  }
}
