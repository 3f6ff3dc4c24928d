import { ListService } from '#services/services/ListService.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import { PointHistorySubscriptionService } from '#services/services/PointHistorySubscriptionService.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import { TableCursorService } from '#services/services/TableCursorService.ts';
import { ViewDefinitionService } from '#services/services/ViewDefinitionService.ts';
import type { Logger } from '#services/utils/LoggerUtils.ts';
import { TableLockOperation } from '#services/wire/generated/EquipmentServices.js';
import { HistorySampleMode, PointValueType, SubscribeFunction } from '#services/wire/generated/PointData.js';
import { WendrelCorvaneServicesBase } from './WendrelCorvaneServicesBase.ts';

/** The application's services on the simulated plant. */
export class GRPCWebCorvaneServicesWendrel extends WendrelCorvaneServicesBase {
  readonly constants = { HistorySampleMode, SubscribeFunction, TableLockOperation, PointValueType };

  viewDefinitionService: ViewDefinitionService | undefined;
  tableCursorService: TableCursorService | undefined;
  listService: ListService | undefined;
  pointDataService: PointDataService | undefined;
  subscriptionService: SubscriptionService | undefined;
  pointHistorySubscriptionService: PointHistorySubscriptionService | undefined;

  override register(logger: Logger | null, options?: unknown): void {
    super.register(logger, options);
    this.viewDefinitionService = new ViewDefinitionService(this._lumeo);
    this.tableCursorService = new TableCursorService(this._lumeo);
    this.listService = new ListService(this._lumeo);
    this.pointDataService = new PointDataService(this._lumeo);
    this.subscriptionService = new SubscriptionService(this._lumeo);
    this.pointHistorySubscriptionService = new PointHistorySubscriptionService(this._lumeo);
  }

  /** The view definition service stays: views are released one by one. */
  override dispose(): void {
    super.dispose();
    this.tableCursorService?.dispose();
    this.subscriptionService?.dispose();
    this.pointHistorySubscriptionService?.dispose();
  }
}
