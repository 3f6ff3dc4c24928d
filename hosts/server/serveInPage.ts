import { vi } from 'vitest';
import { CorvaneServicesProxy } from '#pelori/data/CorvaneServicesProxy.ts';
import { GRPCWebCorvaneServicesPelori } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';

class PageServices extends GRPCWebCorvaneServicesPelori {
  override isReady = true;
  override getRequirements = () => [];
  override register = () => this.createServices(this.server);

  constructor(private readonly server: MessageBus) {
    super();
  }
}

/** Connects the page under test with a server that runs in the page itself, by the page's clock. */
export function serveInPage(server: MessageBus): void {
  const services = new PageServices(server);
  vi.spyOn(CorvaneServicesProxy, 'proxy').mockReturnValue(new CorvaneServicesProxy(services));
  vi.spyOn(CorvaneServicesProxy, 'corvaneServices').mockReturnValue(services);
}
