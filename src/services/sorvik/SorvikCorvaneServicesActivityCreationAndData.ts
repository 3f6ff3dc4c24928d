import { ActivityCreationAndDataService } from '#services/services/ActivityCreationAndDataService.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import { SorvikCorvaneServicesBase } from './SorvikCorvaneServicesBase.ts';

interface Services {
  activityCreationAndData: ActivityCreationAndDataService;
  pointData: PointDataService;
  pointDataSubscription: SubscriptionService;
}

export class SorvikCorvaneServicesActivityCreationAndData extends SorvikCorvaneServicesBase {
  private services: Services | null = null;

  get activityCreationAndDataService(): ActivityCreationAndDataService | null {
    return this.services?.activityCreationAndData ?? null;
  }

  get pointDataService(): PointDataService | null {
    return this.services?.pointData ?? null;
  }

  get pointDataSubscriptionService(): SubscriptionService | null {
    return this.services?.pointDataSubscription ?? null;
  }

  /** The services go first: their cancel requests need the relay. */
  override dispose(): void {
    this.services?.activityCreationAndData.dispose();
    this.services?.pointData.dispose();
    this.services?.pointDataSubscription.dispose();
    this.services = null;
    super.dispose();
  }

  protected override createServices(bus: MessageBus): void {
    this.services = {
      activityCreationAndData: new ActivityCreationAndDataService(bus),
      pointData: new PointDataService(bus),
      pointDataSubscription: new SubscriptionService(bus),
    };
  }
}
