import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
import { disableUnreliablePointerEvents } from '#trend/models/disableUnreliablePointerEvents.ts';
import { LimitsTrend } from './element/LimitsTrend.ts';
import type { LimitsTrendLogger } from './models/LimitsTrendLogger.ts';

export * as LimitsTrendConstants from './models/LimitsTrendConstants.ts';

/** Makes the limits trend known to a page. */
export class LimitsTrendApp {
  register(logger: LimitsTrendLogger, localisation: SorvikTsLocalisation): void {
    LimitsTrend.register(logger, localisation);
  }
}

/** A page calls it before it uses `<zk-limits-trend>`. */
export function register(): void {
  disableUnreliablePointerEvents();
  new LimitsTrendApp().register(SorvikTsLogger.instance, SorvikTsLocalisation.instance);
}
