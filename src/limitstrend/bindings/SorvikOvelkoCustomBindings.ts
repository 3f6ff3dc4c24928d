import { SorvikTsBundledForeachOvelkoBindingHandler } from '#core/bindings/SorvikTsBundledForeachOvelkoBindingHandler.ts';
import { SorvikTsLocaleOvelkoBindingHandler } from '#core/bindings/SorvikTsLocaleOvelkoBindingHandler.ts';
import { SorvikTsPropertyOvelkoBindingHandler } from '#core/bindings/SorvikTsPropertyOvelkoBindingHandler.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { installHandler } from './installHandler.ts';
import { SorvikClickOvelkoBindingHandler } from './SorvikClickOvelkoBindingHandler.ts';

/** Installs the binding handlers that any page may use, once for the page. */
export class SorvikOvelkoCustomBindings {
  private static isInstalled = false;

  static create(localisation: SorvikTsLocalisation, logger: LimitsTrendLogger): void {
    if (SorvikOvelkoCustomBindings.isInstalled) return;
    SorvikOvelkoCustomBindings.isInstalled = true;
    installHandler(new SorvikClickOvelkoBindingHandler());
    SorvikTsBundledForeachOvelkoBindingHandler.register(logger, localisation);
    SorvikTsLocaleOvelkoBindingHandler.register(logger, localisation);
    SorvikTsPropertyOvelkoBindingHandler.register(logger, localisation);
  }
}
