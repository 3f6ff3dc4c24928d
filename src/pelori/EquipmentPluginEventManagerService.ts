import { Constants } from './Constants.ts';
import { EquipmentPluginNotificationServiceBase } from './EquipmentPluginNotificationServiceBase.ts';
import { NumberedSequence } from './util/NumberedSequence.ts';

/** Local and global events. */
export class EquipmentPluginEventManagerService extends EquipmentPluginNotificationServiceBase {
  private static readonly relayIds = new NumberedSequence();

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
