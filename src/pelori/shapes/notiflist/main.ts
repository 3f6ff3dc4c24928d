import { Notifications } from '#notifications/components/Notifications.ts';
import { PaginationScrollBinding } from '#pelori/bindings/PaginationScrollBinding.ts';
import { EquipmentAppOptions } from '#pelori/EquipmentAppOptions.ts';
import { EquipmentPluginEventManagerService } from '#pelori/EquipmentPluginEventManagerService.ts';
import { EquipmentPluginNotificationService } from '#pelori/EquipmentPluginNotificationService.ts';
import { EquipmentPluginSubscriptionService } from '#pelori/EquipmentPluginSubscriptionService.ts';
import { ServerDataProvider } from '#pelori/ServerDataProvider.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { NotificationListViewModel } from '#pelori/viewmodels/NotificationListViewModel.ts';
import { FilterTabsElement } from '#primitives/components/filtertabs/FilterTabsElement.ts';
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
