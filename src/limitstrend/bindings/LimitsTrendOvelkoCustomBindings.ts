import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { installHandler } from './installHandler.ts';
import { NumberEditOvelkoBindingHandler } from './NumberEditOvelkoBindingHandler.ts';
import { TextEditOvelkoBindingHandler } from './TextEditOvelkoBindingHandler.ts';
import { TextOvelkoBindingHandler } from './TextOvelkoBindingHandler.ts';

/** Installs the binding handlers that the limits trend's templates use, once for the page. */
export class LimitsTrendOvelkoCustomBindings {
  private static isInstalled = false;

  static create(localisation: SorvikTsLocalisation): void {
    if (LimitsTrendOvelkoCustomBindings.isInstalled) return;
    LimitsTrendOvelkoCustomBindings.isInstalled = true;
    const types = [TextOvelkoBindingHandler, TextEditOvelkoBindingHandler, NumberEditOvelkoBindingHandler];
    for (const Handler of types) installHandler(new Handler(localisation));
  }
}
