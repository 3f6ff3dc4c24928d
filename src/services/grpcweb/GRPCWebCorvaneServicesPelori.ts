import { EventManagerService } from '#services/services/EventManagerService.ts';
import { ListService } from '#services/services/ListService.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { NotificationService } from '#services/services/NotificationService.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import { PointHistorySubscriptionService } from '#services/services/PointHistorySubscriptionService.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import { TableCursorService } from '#services/services/TableCursorService.ts';
import { ViewDefinitionService } from '#services/services/ViewDefinitionService.ts';
import { TableLockOperation } from '#services/wire/generated/EquipmentServices.js';
import { HistorySampleMode, PointValueType, SubscribeFunction } from '#services/wire/generated/PointData.js';
import { GRPCWebCorvaneServicesBase } from './GRPCWebCorvaneServicesBase.ts';

/** The application's services; they exist from `register` on. */
export class GRPCWebCorvaneServicesPelori extends GRPCWebCorvaneServicesBase {
  readonly constants = { HistorySampleMode, SubscribeFunction, TableLockOperation, PointValueType };

  viewDefinitionService: ViewDefinitionService | undefined;
  tableCursorService: TableCursorService | undefined;
  listService: ListService | undefined;
  pointDataService: PointDataService | undefined;
  subscriptionService: SubscriptionService | undefined;
  pointHistorySubscriptionService: PointHistorySubscriptionService | undefined;
  notificationService: NotificationService | undefined;
  eventManagerService: EventManagerService | undefined;

  protected override createServices(bus: MessageBus): void {
    this.viewDefinitionService = new ViewDefinitionService(bus);
    this.tableCursorService = new TableCursorService(bus);
    this.listService = new ListService(bus);
    this.pointDataService = new PointDataService(bus);
    this.subscriptionService = new SubscriptionService(bus);
    this.pointHistorySubscriptionService = new PointHistorySubscriptionService(bus);
    this.notificationService = new NotificationService(bus);
    this.eventManagerService = new EventManagerService(bus);
  }

  /** The view definition service stays: the application releases its views one by one. */
  protected override disposeServices(): void {
    this.tableCursorService?.dispose();
    this.subscriptionService?.dispose();
    this.pointHistorySubscriptionService?.dispose();
    this.notificationService?.dispose();
  }
}
