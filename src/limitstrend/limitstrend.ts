import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
import { disableUnreliablePointerEvents } from '#trend/models/disableUnreliablePointerEvents.ts';
import { LimitsTrendApp } from './element/LimitsTrendApp.ts';

export * as LimitsTrendConstants from './models/LimitsTrendConstants.ts';
export { LimitsTrendApp };

/** A page calls it before it uses `<zk-limits-trend>`. */
export function register(): void {
  disableUnreliablePointerEvents();
  new LimitsTrendApp().register(SorvikTsLogger.instance, SorvikTsLocalisation.instance);
}
