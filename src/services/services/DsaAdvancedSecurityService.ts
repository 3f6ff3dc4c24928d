import { map, type Observable } from 'rxjs';
import { log } from '#services/utils/log.ts';
import { DsaPasswordReply, DsaPasswordRequest } from '#services/wire/generated/DsaAdvancedSecurity.js';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

export class DsaAdvancedSecurityService extends ServiceBase {
  setConnectionPassword(dsaconn: string, password: string): Observable<DsaPasswordReply> {
    log.info`DsaAdvancedSecurityService::SetConnectionPassword`;
    const topic = 'DsaAdvancedSecurity::SetConnectionPassword::DsaPasswordRequest';
    return sendRequest(this.lumeo, topic, DsaPasswordRequest, { dsaconn, password }).pipe(
      map((reply) => DsaPasswordReply.decode(reply.value)),
    );
  }
}
