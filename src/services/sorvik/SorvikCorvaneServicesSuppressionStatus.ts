import { SuppressionStatusService } from '#services/services/SuppressionStatusService.ts';
import { SorvikSingleServiceBase } from './SorvikSingleServiceBase.ts';

export class SorvikCorvaneServicesSuppressionStatus extends SorvikSingleServiceBase<SuppressionStatusService> {
  constructor() {
    super(SuppressionStatusService);
  }

  get suppressionStatusService(): SuppressionStatusService | null {
    return this.service;
  }
}
