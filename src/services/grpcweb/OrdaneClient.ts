import { CertAuthority, CertOptions, Empty, Peers } from '#services/wire/generated/Lumeo.js';
import { GRPCWebClient } from './GRPCWebClient.ts';

/** No page of this repository uses it. */
export class OrdaneClient extends GRPCWebClient {
  readonly getCertAuthority = this.unary('kyv.Ordane/GetCertAuthority', CertOptions, CertAuthority);
  readonly setPeers = this.unary('kyv.Ordane/SetPeers', Peers, Empty);
}
