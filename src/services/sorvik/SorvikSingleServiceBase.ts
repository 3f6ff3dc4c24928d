import type { MessageBus } from '#services/services/MessageBus.ts';
import type { ServiceBase } from '#services/services/ServiceBase.ts';
import { SorvikCorvaneServicesBase } from './SorvikCorvaneServicesBase.ts';

/** A library with one service, which exists from `register` to `dispose`. */
export class SorvikSingleServiceBase<Service extends ServiceBase> extends SorvikCorvaneServicesBase {
  protected service: Service | null = null;

  constructor(private readonly Service: new (bus: MessageBus) => Service) {
    super();
  }

  /** The service goes first: its cancel requests need the relay. */
  override dispose(): void {
    this.service?.dispose();
    this.service = null;
    super.dispose();
  }

  protected override createServices(bus: MessageBus): void {
    this.service = new this.Service(bus);
  }
}
