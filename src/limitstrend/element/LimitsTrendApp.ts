import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { LimitsTrend } from './LimitsTrend.ts';

/** Makes the limits trend known to a page. */
export class LimitsTrendApp {
  register(logger: LimitsTrendLogger, localisation: SorvikTsLocalisation): void {
    LimitsTrend.register(logger, localisation);
  }
}
