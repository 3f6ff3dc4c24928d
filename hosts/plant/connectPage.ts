import { throwIfEmpty } from 'rxjs';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { App } from '#services/wendrel/App.ts';
import { EquipmentServices } from '#services/wendrel/EquipmentServices.ts';
import type { Plugin } from '#services/wendrel/Plugin.ts';
import { PointDataService } from '#services/wendrel/PointDataService.ts';
import { GetAssetModel } from './assetModel.ts';
import { HistorySubscriptions } from './HistorySubscriptions.ts';
import { ListSubscriptions } from './ListSubscriptions.ts';
import { NotificationSubscriptions } from './NotificationSubscriptions.ts';
import { Oven } from './Oven.ts';
import type { Plant } from './Plant.ts';
import { pointDataHandlers } from './pointDataHandlers.ts';
import { pointListHandlers } from './pointListHandlers.ts';
import { TableCursors } from './TableCursors.ts';
import { extendedViews } from './viewDefinitions.ts';

const plugin: Plugin = {
  // Looked up when they are called: a test may have put its own clock in their place.
  setInterval: (...timer) => setInterval(...timer),
  setTimeout: (...timer) => setTimeout(...timer),
  clearInterval: (handle) => clearInterval(handle),
  logError() {},
  logWarn() {},
  logInfo() {},
  publishMessage() {},
};

/**
 * The plant as one page reaches it. The services library brings a simulated server, whose values stand still. Each page
 * gets one of those, and most of its handlers make way for ones that know the living plant.
 */
export function connectPage(plant: Plant): MessageBus {
  const app = new App(plugin);
  const equipment = new EquipmentServices(plugin);
  equipment.dataTypesRegistry.set('oven', Oven);
  const notifications = new NotificationSubscriptions(plant.notifications);
  app.services
    .set('EquipmentManager', {
      ...equipment,
      ...new TableCursors(plant, equipment, plugin),
      ...pointListHandlers,
      GetViewDefinition: extendedViews(plant, equipment, plugin),
    })
    .set('PointData', {
      ...new PointDataService(),
      ...new ListSubscriptions(plant),
      ...new HistorySubscriptions(plant),
      ...pointDataHandlers(plant),
      GetAssetModel,
    })
    .set('Notification', notifications)
    .set('EventManager', notifications);
  return {
    send: (topic, payload) =>
      app.send(topic, payload).pipe(throwIfEmpty(() => new Error(`Nothing answers ${topic}`))),
  };
}
