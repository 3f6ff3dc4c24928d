import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentPluginNotificationServiceBase } from './EquipmentPluginNotificationServiceBase.ts';
import { RelayIds } from './RelayIds.ts';

/** Local and global events. */
export class EquipmentPluginEventManagerService extends EquipmentPluginNotificationServiceBase {
  private static readonly relayIds = new RelayIds();

  constructor() {
    super(Constants.TOPIC_EVENT_MANAGER_RESPONSE, EquipmentPluginEventManagerService.relayIds, {
      createNotifSubscription: 'createEventNotifSubscription',
      updateNotifSubscription: 'updateEventNotifSubscription',
      keepAliveNotifSubscription: 'keepAliveEventNotifSubscription',
      deleteNotifSubscription: 'deleteEventNotifSubscription',
      actionNotifications: 'actionEventNotifications',
    });
  }
}
