import { Constants } from './Constants.ts';
import { EquipmentPluginNotificationServiceBase } from './EquipmentPluginNotificationServiceBase.ts';
import { NumberedSequence } from './util/NumberedSequence.ts';

/** Alarms, alerts, messages and recommendations. */
export class EquipmentPluginNotificationService extends EquipmentPluginNotificationServiceBase {
  private static readonly relayIds = new NumberedSequence();

  constructor() {
    super(Constants.TOPIC_NOTIFICATION_RESPONSE, EquipmentPluginNotificationService.relayIds, {
      createNotifSubscription: 'createNotifSubscription',
      updateNotifSubscription: 'updateNotifSubscription',
      keepAliveNotifSubscription: 'keepAliveNotifSubscription',
      deleteNotifSubscription: 'deleteNotifSubscription',
      actionNotifications: 'actionNotifications',
    });
  }
}
