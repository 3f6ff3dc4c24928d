import { UnitTimelineService } from '#services/services/UnitTimelineService.ts';
import { SorvikSingleServiceBase } from './SorvikSingleServiceBase.ts';

export class SorvikCorvaneServicesUnitTimeline extends SorvikSingleServiceBase<UnitTimelineService> {
  constructor() {
    super(UnitTimelineService);
  }

  get unitTimelineService(): UnitTimelineService | null {
    return this.service;
  }
}
