import { Notifications } from '#notifications/components/Notifications.ts';
import { EquipmentPluginProxy } from '#pelori/data/EquipmentPluginProxy.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { defineShape } from '#pelori/elements/defineShape.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PaginationScrollBinding } from '#pelori/tables/PaginationScrollBinding.ts';
import { FilterTabsElement } from '#primitives/components/filtertabs/FilterTabsElement.ts';
import { NotificationListViewModel } from './NotificationListViewModel.ts';
import template from './notiflist.html?raw';

function registerElement(): void {
  FilterTabsElement.register();
  const services = EquipmentAppOptions.serverDataPlugin
    ? EquipmentPluginProxy.proxy()
    : ServerDataProvider.corvaneServices?.();
  const { notificationService, eventManagerService, subscriptionService } = services ?? {};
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
