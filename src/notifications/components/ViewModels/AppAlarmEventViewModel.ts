/*
 * Makes up the alarm word of an event card from the priority and the action of its notification,
 * and leaves the rest to the alarm card it extends.
 */
import { Alarm } from '#core/utils/AlarmUtils.ts';
import type { NotificationDataModel } from '#notifications/components/DataModels/NotificationDataModel.ts';
import { Action, FieldName } from '#notifications/interfaces/IConstants.ts';
import { AppAlarmViewModel } from './AppAlarmViewModel.ts';

const IN_ALARM = Alarm.Condition << 8;
const ACKNOWLEDGED = (Alarm.Acknowledged | Alarm.Condition) << 8;

/** Something that once happened to an alarm. The server sends no alarm word with it. */
export class AppAlarmEventViewModel extends AppAlarmViewModel {
  override getState(notification: NotificationDataModel): number {
    const priority = Number(notification.getFieldValue(FieldName.Priority)) || 0;
    const action = notification.getFieldValue(FieldName.Action);
    if (action === Action.Ok) return priority;
    // The flags start at bit 8, so adding keeps them apart from a priority below 256. An unknown
    // or missing action counts as an unacknowledged alarm.
    return priority + (action === Action.Ack ? ACKNOWLEDGED : IN_ALARM);
  }
}
