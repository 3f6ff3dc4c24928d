import { AlarmHelpService } from '#services/services/AlarmHelpService.ts';
import { SorvikSingleServiceBase } from './SorvikSingleServiceBase.ts';

export class SorvikCorvaneServicesAlarmHelp extends SorvikSingleServiceBase<AlarmHelpService> {
  constructor() {
    super(AlarmHelpService);
  }

  get alarmHelpService(): AlarmHelpService | null {
    return this.service;
  }
}
