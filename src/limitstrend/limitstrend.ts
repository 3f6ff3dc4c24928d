import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
import { disableUnreliablePointerEvents } from '#trend/models/disableUnreliablePointerEvents.ts';
import { LogGroups } from '#trend/models/LogGroups.ts';
import { LimitsTrendApp } from './element/LimitsTrendApp.ts';

export * as LimitsTrendConstants from './models/LimitsTrendConstants.ts';
export { LimitsTrendApp };

/** A page calls it before it uses `<zk-limits-trend>`. */
export function register(): void {
  try {
    disableUnreliablePointerEvents();
  } catch (error) {
    SorvikTsLogger.instance.error(
      LogGroups.Trend,
      `limitstrend::register | The host tells no environment | ${error}`,
    );
  }
  new LimitsTrendApp().register(SorvikTsLogger.instance, SorvikTsLocalisation.instance);
}
