import { DsaAdvancedSecurityService } from '#services/services/DsaAdvancedSecurityService.ts';
import { SorvikSingleServiceBase } from './SorvikSingleServiceBase.ts';

/** The build makes this class the value of the library's module. */
export default class SorvikCorvaneServicesDsaAdvSec extends SorvikSingleServiceBase<DsaAdvancedSecurityService> {
  constructor() {
    super(DsaAdvancedSecurityService);
  }

  get dsaAdvancedSecurityService(): DsaAdvancedSecurityService | null {
    return this.service;
  }
}
