import { Capsule, Capsules, Empty, Entity, EntityId, Registration } from '#services/wire/generated/Lumeo.js';
import { GRPCWebClient } from './GRPCWebClient.ts';

export class LumeoClient extends GRPCWebClient {
  readonly register = this.unary('kyv.Lumeo/Register', Entity, Registration);
  /** Takes a stream of capsules, of which a page can send but one. */
  readonly send = this.unary('kyv.Lumeo/Send', Capsule, Empty);
  readonly recv = this.serverStreaming('kyv.Lumeo/Recv', EntityId, Capsule);
  readonly sendOne = this.unary('kyv.Lumeo/SendOne', Capsule, Empty);
  readonly sendMany = this.unary('kyv.Lumeo/SendMany', Capsules, Empty);
}
