import { EventManagerService } from '#services/services/EventManagerService.ts';
import { ListService } from '#services/services/ListService.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { NotificationService } from '#services/services/NotificationService.ts';
import { TableCursorService } from '#services/services/TableCursorService.ts';
import { ViewDefinitionService } from '#services/services/ViewDefinitionService.ts';
import { SorvikCorvaneServicesBase } from './SorvikCorvaneServicesBase.ts';

/**
 * The application's services over the station's connection, which carries no point data. The build makes this class the
 * value of the library's module.
 */
export default class SorvikCorvaneServicesPelori extends SorvikCorvaneServicesBase {
  viewDefinitionService: ViewDefinitionService | undefined;
  tableCursorService: TableCursorService | undefined;
  listService: ListService | undefined;
  notificationService: NotificationService | undefined;
  eventManagerService: EventManagerService | undefined;

  /** The services go first: their requests need the relay. */
  override dispose(): void {
    this.tableCursorService?.dispose();
    this.notificationService?.dispose();
    super.dispose();
  }

  protected override createServices(bus: MessageBus): void {
    this.viewDefinitionService = new ViewDefinitionService(bus);
    this.tableCursorService = new TableCursorService(bus);
    this.listService = new ListService(bus);
    this.notificationService = new NotificationService(bus);
    this.eventManagerService = new EventManagerService(bus);
  }
}
