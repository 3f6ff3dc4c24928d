import type { MessageBus } from '#services/services/MessageBus.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import { GRPCWebCorvaneServicesBase } from './GRPCWebCorvaneServicesBase.ts';

/** Offers point data alone. No page of this repository uses it. */
export class GRPCWebCorvaneServicesBrisal extends GRPCWebCorvaneServicesBase {
  pointDataService: PointDataService | undefined;

  protected override createServices(bus: MessageBus): void {
    this.pointDataService = new PointDataService(bus);
  }
}
