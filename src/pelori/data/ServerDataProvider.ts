import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import type { CorvaneServices } from './CorvaneServices.ts';
import { CorvaneServicesProxy } from './CorvaneServicesProxy.ts';
import { EquipmentPluginProxy } from './EquipmentPluginProxy.ts';
import { ServerDataProxy } from './ServerDataProxy.ts';

/** What a transport's class offers besides its one instance. */
interface Transport {
  proxy(): ServerDataProxy;
  corvaneServices?(): CorvaneServices | null;
  uninitialise?(): void;
}

/**
 * The way to the server's data. The options choose the transport when it is first asked for; it stays for the life of
 * the page.
 */
export class ServerDataProvider {
  static readonly EVENT_CONNECTIONCHANGED = ServerDataProxy.EVENT_CONNECTIONCHANGED;

  private static chosen: Transport | undefined;

  static proxy(): ServerDataProxy {
    return ServerDataProvider.transport.proxy();
  }

  /** The services library, null before the first `proxy()`; absent when the mobile app serves the data. */
  static get corvaneServices(): Transport['corvaneServices'] {
    return ServerDataProvider.transport.corvaneServices;
  }

  /** Gives the connection up for good; absent when there is none. */
  static get uninitialise(): Transport['uninitialise'] {
    return ServerDataProvider.transport.uninitialise;
  }

  private static get transport(): Transport {
    ServerDataProvider.chosen ??= EquipmentAppOptions.serverDataPlugin
      ? EquipmentPluginProxy
      : CorvaneServicesProxy;
    return ServerDataProvider.chosen;
  }
}
