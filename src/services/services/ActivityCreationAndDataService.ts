import { map, type Observable } from 'rxjs';
import { log } from '#services/utils/log.ts';
import {
  ActMngrSubscribeFunction,
  ActMngrSubscribeStatus,
  type CancelGeneralActivityInformationReply,
  CreateActivityReply,
  CreateActivityRequest,
  GetActivityEntitiesReply,
  GetActivityEntitiesRequest,
  GetActivityMetaDataReply,
  GetActivityMetaDataRequest,
  GetReferenceBatchesReply,
  GetReferenceBatchesRequest,
  RunEsigOperationReply,
  RunEsigOperationRequest,
  SetReferenceBatchReply,
  SetReferenceBatchRequest,
  SubscribeActivityDataReply,
  SubscribeActivityDataRequest,
  type SubscribeGeneralActivityInformationReply,
  WriteParametersReply,
  WriteParametersRequest,
} from '#services/wire/generated/ActivityManagerInterface.js';
import type { Any } from '#services/wire/generated/Lumeo.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { MessageBus } from './MessageBus.ts';
import { StationServiceBase } from './StationServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

/** Creates activities, writes their parameters, and follows what they do. */
export class ActivityCreationAndDataService extends StationServiceBase<SubscribeGeneralActivityInformationReply> {
  constructor(lumeo: MessageBus) {
    super('ActivityCreationAndDataService', 'ActivityManagerInterface', lumeo);
  }

  /** Byte fields of the reply are base64 text. */
  createActivity(
    createActivityInfo: Fields<CreateActivityRequest>['createActivityInfo'],
    controlConfirm = false,
  ): Observable<CreateActivityReply> | null {
    const fields = { createActivityInfo, controlConfirm };
    return this.request('CreateActivity', CreateActivityRequest, fields, CreateActivityReply.decodeForJson);
  }

  getActivityEntities(
    baseFilter: Fields<GetActivityEntitiesRequest>['baseFilter'],
  ): Observable<GetActivityEntitiesReply> | null {
    return this.request(
      'GetActivityEntities',
      GetActivityEntitiesRequest,
      { baseFilter },
      GetActivityEntitiesReply.decode,
    );
  }

  subscribeGeneralActivityInformation(
    request: Fields<SubscribeActivityDataRequest>['request'],
  ): Observable<SubscribeGeneralActivityInformationReply> | null {
    if (this.disposed) return null;
    log.info`ActivityCreationAndDataService::subscribeGeneralActivityInformation | Creating subscription`;
    return this.startSubscription(
      this.sendSubscription({ function: ActMngrSubscribeFunction.ACTMNGR_SUBFUNC_SUBSCRIBE, request }),
    );
  }

  /** The subscription ends at once; the server hears of it when the returned stream is subscribed. */
  cancelGeneralActivityInformation(
    requestId: string,
  ): Observable<CancelGeneralActivityInformationReply> | null {
    return (
      this.cancelSubscription(requestId)?.pipe(
        map((payload) => {
          const { succeeded } = SubscribeActivityDataReply.decode(payload.value);
          log.debug`ActivityCreationAndDataService::cancelGeneralActivityInformation | Received response | Succeeded ${succeeded}`;
          return { succeeded };
        }),
      ) ?? null
    );
  }

  getActivityMetaData(
    activityInfo: Fields<GetActivityMetaDataRequest>['activityInfo'],
  ): Observable<GetActivityMetaDataReply> | null {
    return this.request(
      'GetActivityMetaData',
      GetActivityMetaDataRequest,
      { activityInfo },
      GetActivityMetaDataReply.decode,
    );
  }

  getReferenceBatches(activityTagName: string): Observable<GetReferenceBatchesReply> | null {
    return this.request(
      'GetReferenceBatches',
      GetReferenceBatchesRequest,
      { activityTagName },
      GetReferenceBatchesReply.decode,
    );
  }

  setReferenceBatch(
    activityTagName: string,
    referenceBatchName: string,
  ): Observable<SetReferenceBatchReply> | null {
    const fields = { activityTagName, referenceBatchName };
    return this.request('SetReferenceBatch', SetReferenceBatchRequest, fields, SetReferenceBatchReply.decode);
  }

  /** Byte fields of the reply are base64 text. */
  writeParameters(
    pointName: string,
    parameterValues: Fields<WriteParametersRequest>['parameterValues'],
    controlConfirm = false,
  ): Observable<WriteParametersReply> | null {
    const fields = { pointName, parameterValues, controlConfirm };
    return this.request(
      'WriteParameters',
      WriteParametersRequest,
      fields,
      WriteParametersReply.decodeForJson,
    );
  }

  runEsigOperation(eSig: Fields<RunEsigOperationRequest>['eSig']): Observable<RunEsigOperationReply> | null {
    return this.request('RunEsigOperation', RunEsigOperationRequest, { eSig }, RunEsigOperationReply.decode);
  }

  protected decodeReply(payload: Any): SubscribeGeneralActivityInformationReply {
    const { status: _, ...update } = SubscribeActivityDataReply.decode(payload.value);
    log.debug`ActivityCreationAndDataService::decodeReply | Received response | RequestId ${update.requestId}`;
    return update;
  }

  protected isAlive(payload: Any): boolean {
    const { succeeded, status } = SubscribeActivityDataReply.decode(payload.value);
    log.debug`ActivityCreationAndDataService::keepAliveSubscription | Received response | Succeeded ${succeeded}`;
    return status === ActMngrSubscribeStatus.ACTMNGR_SUBSTATUS_OK;
  }

  protected sendSubscription(fields: Fields<SubscribeActivityDataRequest>): Observable<Any> {
    const topic = 'ActivityManagerInterface::SubscribeActivityData::SubscribeActivityDataRequest';
    return sendRequest(this.lumeo, topic, SubscribeActivityDataRequest, fields, true);
  }
}
