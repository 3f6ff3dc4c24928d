import { defer, EMPTY, type Observable, throwError } from 'rxjs';
import type { MessageBus } from '#services/services/MessageBus.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import { EquipmentServices } from './EquipmentServices.ts';
import { installedPlugin, installPlugin, type Plugin } from './Plugin.ts';
import { PointDataService } from './PointDataService.ts';
import { ProtoUtils } from './ProtoUtils.ts';

/** Answers one method; the work is done at the call, the reply comes once the stream is subscribed. */
export type Handler = (payload: Any) => Observable<Any>;

/** The simulated server: it stands where the message bus stands, or answers a native host. */
export class App implements MessageBus {
  /** The handlers of a service are its own members, named like the method of a topic. */
  readonly services: Map<string, object>;

  /** A native host hands over no plugin: it has a global one. */
  constructor(private readonly plugin = installedPlugin() as Plugin) {
    installPlugin(plugin);
    this.services = new Map<string, object>([
      ['PointData', new PointDataService()],
      ['EquipmentManager', new EquipmentServices(plugin)],
    ]);
  }

  send(topic: string, payload: Any): Observable<Any> {
    this.plugin.logInfo(`Yssel | Handling ${topic}`);
    const [serviceName = '', method = ''] = topic.split('::');
    const service = this.services.get(serviceName);
    if (!service) {
      this.plugin.logError(`Yssel | Could not find service ${serviceName}`);
      return EMPTY;
    }
    const handler = Object.hasOwn(service, method) && (service as Record<string, unknown>)[method];
    if (typeof handler !== 'function') {
      this.plugin.logError(`Yssel | Could not find ${method} in service ${serviceName}`);
      return EMPTY;
    }
    try {
      return (handler as Handler)(payload);
    } catch (error) {
      return throwError(() => error);
    }
  }

  /** @param payload the bytes of an encoded `Any` */
  handleSend(topic: string, payload: ArrayLike<number>, replyKey: string): void {
    defer(() => this.send(topic, ProtoUtils.decodeArrayToAnyMessage(payload))).subscribe({
      next: (reply) => this.plugin.publishMessage(replyKey, ProtoUtils.encodeBuiltAnyMessage(reply)),
      error: (error) => this.plugin.logError(`Yssel | handleSend response failure | ${error}`),
    });
  }
}
