import { map, type Observable } from 'rxjs';
import { AnyUtils } from '#services/utils/AnyUtils.ts';
import { log } from '#services/utils/log.ts';
import {
  AckAlarmTrackerRequest,
  AckAlarmTrackerStatusesResponse,
  AlarmTrackerUpdate,
  ChangeAlarmTrackerTimePeriodRequest,
  CreateAlarmTrackerIndexRequest,
  CreateAlarmTrackerIndexResponse,
  DeleteAlarmTrackerRequest,
} from '#services/wire/generated/AlarmTracker.js';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

/** Follows the alarms of a time period. Whoever creates an index deletes it. */
export class AlarmTrackerService extends ServiceBase {
  /** The stream of a new index: its creation and every update. A reply of another kind comes as null. */
  createAlarmTrackerIndexWithConfig(
    configId: string,
    timePeriod: number,
  ): Observable<CreateAlarmTrackerIndexResponse | AlarmTrackerUpdate | null> {
    log.info`AlarmTrackerService::CreateAlarmTrackerIndexWithConfig | configId: ${configId}, timePeriod: ${timePeriod}`;
    const topic = 'AlarmTracker::CreateAlarmTrackerIndexWithConfig::CreateAlarmTrackerIndexRequest';
    const fields = { configId, timePeriod };
    return sendRequest(this.lumeo, topic, CreateAlarmTrackerIndexRequest, fields, true).pipe(
      map(({ type_url, value }) => {
        switch (type_url.slice(AnyUtils.messageUrlPrefix.length)) {
          case 'kyv.AlarmTrackerUpdate':
            return AlarmTrackerUpdate.decode(value);
          case 'kyv.CreateAlarmTrackerIndexResponse':
            return CreateAlarmTrackerIndexResponse.decode(value);
          default:
            return null;
        }
      }),
    );
  }

  changeAlarmTrackerTimePeriod(indexId: string, timePeriod: number): Observable<AlarmTrackerUpdate> {
    log.info`AlarmTrackerService::ChangeAlarmTrackerTimePeriod | indexId: ${indexId}, timePeriod: ${timePeriod}`;
    const topic = 'AlarmTracker::ChangeAlarmTrackerTimePeriod::ChangeAlarmTrackerTimePeriodRequest';
    const fields = { indexId, timePeriod };
    return sendRequest(this.lumeo, topic, ChangeAlarmTrackerTimePeriodRequest, fields).pipe(
      map((reply) => AlarmTrackerUpdate.decode(reply.value)),
    );
  }

  deleteAlarmTrackerIndex(indexId: string): Observable<null> {
    log.info`AlarmTrackerService::DeleteAlarmTrackerIndex | indexId: ${indexId}`;
    const topic = 'AlarmTracker::DeleteAlarmTrackerIndex::DeleteAlarmTrackerRequest';
    return sendRequest(this.lumeo, topic, DeleteAlarmTrackerRequest, { indexId }).pipe(map(() => null));
  }

  ackAlarmTrackerAlarms(
    indexId: string,
    cookies: readonly string[],
  ): Observable<AckAlarmTrackerStatusesResponse> {
    log.info`AlarmTrackerService::AckAlarmTrackerAlarms | indexId: ${indexId}`;
    const topic = 'AlarmTracker::AckAlarmTrackerAlarms::AckAlarmTrackerRequest';
    const fields = { indexId, cookies: [...cookies] };
    return sendRequest(this.lumeo, topic, AckAlarmTrackerRequest, fields).pipe(
      map((reply) => AckAlarmTrackerStatusesResponse.decode(reply.value)),
    );
  }
}
