import { Notifications } from '#notifications/components/Notifications.ts';
import { EquipmentPluginEventManagerService } from '#pelori/data/EquipmentPluginEventManagerService.ts';
import { EquipmentPluginNotificationService } from '#pelori/data/EquipmentPluginNotificationService.ts';
import { EquipmentPluginSubscriptionService } from '#pelori/data/EquipmentPluginSubscriptionService.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { defineShape } from '#pelori/elements/defineShape.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PaginationScrollBinding } from '#pelori/tables/PaginationScrollBinding.ts';
import { FilterTabsElement } from '#primitives/components/filtertabs/FilterTabsElement.ts';
import { NotificationListViewModel } from './NotificationListViewModel.ts';
import template from './notiflist.html?raw';

function registerElement(): void {
  FilterTabsElement.register();
  if (EquipmentAppOptions.serverDataPlugin) {
    Notifications.register(
      new EquipmentPluginNotificationService(),
      new EquipmentPluginEventManagerService(),
      new EquipmentPluginSubscriptionService(),
    );
    return;
  }
  const { notificationService, eventManagerService, subscriptionService } =
    ServerDataProvider.corvaneServices?.() ?? {};
  if (!notificationService || !eventManagerService || !subscriptionService) {
    throw new Error('The services are not ready');
  }
  Notifications.register(notificationService, eventManagerService, subscriptionService);
}

export default defineShape({
  templates: { kyvNotificationListViewTemplate: template },
  bindings: { kyvPaginationScroll: PaginationScrollBinding },
  dependencies: ['alarmicon'],
  createViewModel: () => new NotificationListViewModel(),
  registerElement,
});
