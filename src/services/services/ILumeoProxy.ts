import type { Observable } from 'rxjs';
import type { Any, Capsule } from '#services/wire/generated/Lumeo.js';

/** What a service asks; the transport adds the rest of the capsule. */
export interface RequestCapsule {
  topic: string;
  payload: Any;
}

export type ReplyCapsule = Pick<Capsule, 'reqno' | 'payload'>;

/** Moves capsules between the message bus and the server. */
export interface ILumeoProxy {
  /** Absent when there is no host to talk to. */
  readonly receiveHandler?: Observable<ReplyCapsule>;
  /** Returns the number that the replies will carry, or null; a reply never arrives within the call. */
  send(capsule: RequestCapsule): number | null;
  /** Takes back a request whose caller has given it up, unless it has reached the server already. */
  cancel?(number: number): void;
  dispose(): void;
}
