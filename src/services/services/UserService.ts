/*
 * Sends the user's tokens to the server and turns each status reply into a short summary. A reply
 * that can't be accepted throws inside the stream's mapping, which ends the stream with that
 * error.
 */
import { map, type Observable } from 'rxjs';
import { log } from '#services/utils/log.ts';
import {
  AdviseUser,
  type Any,
  type SessionStatus,
  TokenStatus,
  UserStatus,
} from '#services/wire/generated/Lumeo.js';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

export interface UserStatusSummary {
  sessionStatus: SessionStatus;
  tokenStatus: TokenStatus;
}

export class UserService extends ServiceBase {
  /**
   * Tells the server the user's tokens; it answers now and whenever their state or the session's changes. Tokens that it
   * refuses fail the stream.
   */
  adviseUser(tokens: AdviseUser): Observable<UserStatusSummary> {
    log.info`UserService::adviseUser | Advising user`;
    return sendRequest(this.lumeo, 'Lumeo::AdviseUser::AdviseUser', AdviseUser, tokens, true).pipe(
      map((reply) => this.unpackUserStatusPayload(reply)),
    );
  }

  private unpackUserStatusPayload({ value }: Any): UserStatusSummary {
    // The session is checked before the tokens, so a reply without one fails for that reason,
    // whatever its token status.
    const { session, status } = UserStatus.decode(value);
    if (!session) {
      throw new Error('UserService::unpackUserStatusPayload | User status without session details');
    }
    // Compares by number: TOKEN_INVALID and every status with a higher value count as refused. The
    // order of the values in the enum therefore matters.
    if (status >= TokenStatus.TOKEN_INVALID) {
      throw new Error(`UserService::unpackUserStatusPayload | Tokens refused | Status ${status}`);
    }
    return { sessionStatus: session.status, tokenStatus: status };
  }
}
