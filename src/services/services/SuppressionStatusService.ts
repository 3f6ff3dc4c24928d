/*
 * Turns calls about suppression groups into bus requests and their replies into typed streams. A
 * subscription is built by sendSubscription and handed to the inherited startSubscription;
 * decodeReply shapes its replies for the listener and isAlive judges the answers to keep-alives.
 * The single requests take the shorter way through the inherited request method, which gets a
 * method name, a message type, the fields and a decoder. Both ways can return null instead of a
 * stream, so callers have to check before they subscribe.
 */
import { map, type Observable } from 'rxjs';
import { log } from '#services/utils/log.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import {
  type CancelSuppressionStatusUpdateReply,
  GetSuppressionStatusReply,
  GetSuppressionStatusRequest,
  OverrideSuppressionGroupReply,
  OverrideSuppressionGroupRequest,
  SetSelectedGroupReply,
  SetSelectedGroupRequest,
  SetSuppressionStatusUpdateInfoReply,
  SetSuppressionStatusUpdateInfoRequest,
  type SuppressionStatusUpdateReply,
  SuppStsSubscribeFunction,
  SuppStsSubscribeReply,
  SuppStsSubscribeRequest,
  SuppStsSubscribeStatus,
} from '#services/wire/generated/SuppressionStatus.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { MessageBus } from './MessageBus.ts';
import { StationServiceBase } from './StationServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

/** Follows and overrides the groups of suppressed alarms. */
export class SuppressionStatusService extends StationServiceBase<SuppressionStatusUpdateReply> {
  constructor(lumeo: MessageBus) {
    super('SuppressionStatusService', 'SuppressionStatus', lumeo);
  }

  subscribeSuppressionStatusUpdate(
    parameters: Fields<SuppStsSubscribeRequest>['parameters'],
  ): Observable<SuppressionStatusUpdateReply> | null {
    // After disposal the caller gets null and nothing is sent, so no subscription can start that
    // nobody would end.
    if (this.disposed) return null;
    log.info`SuppressionStatusService::SubscribeSuppressionStatusUpdate | Creating subscription`;
    return this.startSubscription(
      this.sendSubscription({ function: SuppStsSubscribeFunction.SUPPSTS_SUBFUNC_SUBSCRIBE, parameters }),
    );
  }

  /** The subscription ends at once; the server hears of it when the returned stream is subscribed. */
  cancelSuppressionStatusUpdate(requestId: string): Observable<CancelSuppressionStatusUpdateReply> | null {
    // When the base has no stream to give for this request id, the result is null, never
    // undefined, as the return type promises.
    return (
      this.cancelSubscription(requestId)?.pipe(
        map((payload) => {
          // The server answers a cancellation with the same message type as a subscription; only
          // its success flag is handed on.
          const { success } = SuppStsSubscribeReply.decode(payload.value);
          log.debug`SuppressionStatusService::CancelSuppressionStatusUpdate | Received response | Success ${success}`;
          return { success };
        }),
      ) ?? null
    );
  }

  getSuppressionStatus(
    selectedGroupUuid: string,
    loadedConfigVersion: string,
    loadedStatusTimestamp: string,
  ): Observable<GetSuppressionStatusReply> | null {
    // The decoder is passed on detached from its class, so it has to work without "this". The same
    // holds for the other single requests below.
    return this.request(
      'GetSuppressionStatus',
      GetSuppressionStatusRequest,
      { selectedGroupUuid, loadedConfigVersion, loadedStatusTimestamp },
      GetSuppressionStatusReply.decode,
    );
  }

  overrideSuppressionGroup(
    groupUuid: string,
    overrideGroup: boolean,
  ): Observable<OverrideSuppressionGroupReply> | null {
    return this.request(
      'OverrideSuppressionGroup',
      OverrideSuppressionGroupRequest,
      { groupUuid, overrideGroup },
      OverrideSuppressionGroupReply.decode,
    );
  }

  /** Tells the server what the display has loaded. */
  setSuppressionStatusUpdateInfo(
    loadedConfigVersion: string,
    loadedStatusTimestamp: string,
  ): Observable<SetSuppressionStatusUpdateInfoReply> | null {
    return this.request(
      'SetSuppressionStatusUpdateInfo',
      SetSuppressionStatusUpdateInfoRequest,
      { loadedConfigVersion, loadedStatusTimestamp },
      SetSuppressionStatusUpdateInfoReply.decode,
    );
  }

  setSelectedGroup(groupUuid: string): Observable<SetSelectedGroupReply> | null {
    return this.request(
      'SetSelectedGroup',
      SetSelectedGroupRequest,
      { groupUuid },
      SetSelectedGroupReply.decode,
    );
  }

  protected decodeReply(payload: Any): SuppressionStatusUpdateReply {
    // Takes the status out, since it serves the keep-alive check and isn't part of an update. A
    // reply with request id 5, number 1 and success true reaches the listener with these fields
    // and its text, but without a status.
    const { status: _, ...update } = SuppStsSubscribeReply.decode(payload.value);
    return update;
  }

  protected isAlive(payload: Any): boolean {
    const { success, status } = SuppStsSubscribeReply.decode(payload.value);
    log.debug`SuppressionStatusService::sendKeepAliveSubscriptionRequest | Received response | Success ${success}`;
    // Success is only logged. An answer with success true and a failed status still counts as a
    // lost subscription, and so does any other status than OK.
    return status === SuppStsSubscribeStatus.SUPPSTS_SUBSTATUS_OK;
  }

  protected sendSubscription(fields: Fields<SuppStsSubscribeRequest>): Observable<Any> {
    const topic = 'SuppressionStatus::SubscribeSuppressionStatus::SuppStsSubscribeRequest';
    // The final true marks a request that goes on receiving replies; without it the stream would
    // not be set up to follow later updates.
    return sendRequest(this.lumeo, topic, SuppStsSubscribeRequest, fields, true);
  }
}
