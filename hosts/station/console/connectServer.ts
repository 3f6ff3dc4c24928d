/*
 * Opens the bus that the console's station sends its requests through, registering with the server
 * as soon as it is called.
 */
import { defer, firstValueFrom, switchMap, tap } from 'rxjs';
import { GRPCWebLumeoProxy } from '#services/grpcweb/GRPCWebLumeoProxy.ts';
import { LumeoService } from '#services/services/LumeoService.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';

/** The station's own connection to the server; a request waits until it stands. */
export function connectServer(url: string): MessageBus {
  const proxy = new GRPCWebLumeoProxy(url);
  const bus = new LumeoService(proxy);
  // Every request shares this one promise, so registration happens once, and if it fails each
  // request fails with its error.
  const connected = firstValueFrom(proxy.register().pipe(tap(() => proxy.setStatusToConnected())));
  bus.startKeepAliveTimer();
  return { send: (...request) => defer(() => connected).pipe(switchMap(() => bus.send(...request))) };
}
