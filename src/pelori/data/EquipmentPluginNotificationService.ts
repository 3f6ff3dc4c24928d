import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentPluginNotificationServiceBase } from './EquipmentPluginNotificationServiceBase.ts';
import { RelayIds } from './RelayIds.ts';

/** Alarms, alerts, messages and recommendations. */
export class EquipmentPluginNotificationService extends EquipmentPluginNotificationServiceBase {
  private static readonly relayIds = new RelayIds();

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
