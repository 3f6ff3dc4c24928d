import { Constants } from '#pelori/page/Constants.ts';
import { NumberedSequence } from '#pelori/page/NumberedSequence.ts';
import { EquipmentPluginNotificationServiceBase } from './EquipmentPluginNotificationServiceBase.ts';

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
