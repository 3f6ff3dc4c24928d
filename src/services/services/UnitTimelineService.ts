/*
 * Sends requests about unit timelines over the bus and turns the replies into typed streams. An
 * index is a text that names a timeline: it is passed in to subscribe to it, to change its view
 * definition and to delete it. Subscriptions run through the inherited startSubscription, with
 * sendSubscription building the request, decodeReply shaping the updates and isAlive judging
 * keep-alive answers. The other calls use the inherited request method. Results can be null
 * instead of a stream.
 */
import { map, type Observable } from 'rxjs';
import { log } from '#services/utils/log.ts';
import {
  type CancelUnitTimelineUpdateReply,
  CreateUnitTimelineIndexReply,
  CreateUnitTimelineIndexRequest,
  DeleteUnitTimelineIndexReply,
  DeleteUnitTimelineIndexRequest,
  SetViewDefinitionReply,
  SetViewDefinitionRequest,
  SubscribeUnitTimelineReply,
  SubscribeUnitTimelineRequest,
  type SubscribeUnitTimelineUpdateReply,
  UnitTimelineSubscribeFunction,
  UnitTimelineSubscribeStatus,
} from '#services/wire/generated/ActivityManagerInterface.js';
import type { Any } from '#services/wire/generated/Lumeo.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { MessageBus } from './MessageBus.ts';
import { StationServiceBase } from './StationServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

/**
 * Taken from the generated create request, so that creating an index and changing its view accept
 * the same shape and follow that message when it changes.
 */
type ViewDefinitionRequest = Fields<CreateUnitTimelineIndexRequest>['viewDefinitionRequest'];

/** Follows what the units of a plant do over time. Whoever creates an index deletes it. */
export class UnitTimelineService extends StationServiceBase<SubscribeUnitTimelineUpdateReply> {
  constructor(lumeo: MessageBus) {
    super('UnitTimelineService', 'ActivityManagerInterface', lumeo);
  }

  subscribeUnitTimelineUpdate(
    unitTimelineIndex: string,
  ): Observable<SubscribeUnitTimelineUpdateReply> | null {
    // A disposed service returns null and sends nothing, which callers must tell apart from a
    // stream without updates.
    if (this.disposed) return null;
    log.info`UnitTimelineService::subscribeUnitTimelineUpdate | Creating subscription`;
    return this.startSubscription(
      this.sendSubscription({
        function: UnitTimelineSubscribeFunction.UT_SUBFUNC_SUBSCRIBE,
        unitTimelineIndex,
      }),
    );
  }

  /** The subscription ends at once; the server hears of it when the returned stream is subscribed. */
  cancelUnitTimelineUpdate(requestId: string): Observable<CancelUnitTimelineUpdateReply> | null {
    // Gives null when the base has no stream for this request id. Cancelling ends the subscription
    // only; this method sends no request to delete the index.
    return (
      this.cancelSubscription(requestId)?.pipe(
        map((payload) => {
          // The answer comes as a subscription reply, of which only the success flag is passed on.
          const { succeeded } = SubscribeUnitTimelineReply.decode(payload.value);
          log.debug`UnitTimelineService::cancelUnitTimelineUpdate | Received response | Succeeded ${succeeded}`;
          return { succeeded };
        }),
      ) ?? null
    );
  }

  createUnitTimelineIndex(
    viewDefinitionRequest: ViewDefinitionRequest,
  ): Observable<CreateUnitTimelineIndexReply> | null {
    return this.request(
      'CreateUnitTimelineIndex',
      CreateUnitTimelineIndexRequest,
      { viewDefinitionRequest },
      CreateUnitTimelineIndexReply.decode,
    );
  }

  deleteUnitTimelineIndex(unitTimelineIndex: string): Observable<DeleteUnitTimelineIndexReply> | null {
    return this.request(
      'DeleteUnitTimelineIndex',
      DeleteUnitTimelineIndexRequest,
      { unitTimelineIndex },
      DeleteUnitTimelineIndexReply.decode,
    );
  }

  setViewDefinition(
    unitTimelineIndex: string,
    viewDefinitionRequest: ViewDefinitionRequest,
  ): Observable<SetViewDefinitionReply> | null {
    // The index says which timeline is changed; the view definition has the same type as at its
    // creation.
    const fields = { unitTimelineIndex, viewDefinitionRequest };
    return this.request('SetViewDefinition', SetViewDefinitionRequest, fields, SetViewDefinitionReply.decode);
  }

  protected decodeReply(payload: Any): SubscribeUnitTimelineUpdateReply {
    // The status belongs to the keep-alive check, so it is removed and listeners get the remaining
    // fields.
    const { status: _, ...update } = SubscribeUnitTimelineReply.decode(payload.value);
    log.debug`UnitTimelineService::decodeReply | Received response | RequestId ${update.requestId}`;
    return update;
  }

  protected isAlive(payload: Any): boolean {
    const { succeeded, status } = SubscribeUnitTimelineReply.decode(payload.value);
    log.debug`UnitTimelineService::keepAliveSubscription | Received response | Succeeded ${succeeded}`;
    // The success flag is only logged. An answer that reports success with a status other than OK
    // still means that the subscription is lost.
    return status === UnitTimelineSubscribeStatus.UT_SUBSTATUS_OK;
  }

  protected sendSubscription(fields: Fields<SubscribeUnitTimelineRequest>): Observable<Any> {
    const topic = 'ActivityManagerInterface::SubscribeUnitTimeline::SubscribeUnitTimelineRequest';
    // The final true keeps the request open for the updates that follow the first reply.
    return sendRequest(this.lumeo, topic, SubscribeUnitTimelineRequest, fields, true);
  }
}
