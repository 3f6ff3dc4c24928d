import { AlarmTrackerService } from '#services/services/AlarmTrackerService.ts';
import { SorvikSingleServiceBase } from './SorvikSingleServiceBase.ts';

export class SorvikCorvaneServicesAlarmTracker extends SorvikSingleServiceBase<AlarmTrackerService> {
  constructor() {
    super(AlarmTrackerService);
  }

  get alarmTrackerService(): AlarmTrackerService | null {
    return this.service;
  }
}
