import { vi } from 'vitest';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { ServerDataProxy } from '#pelori/data/ServerDataProxy.ts';

type Operation = keyof ServerDataProxy;

/** Stands in for the server's data in a test: records what is asked, and the test answers. */
export class ServerDataDouble {
  readonly calls: [operation: Operation, ...args: unknown[]][] = [];

  /** `ServerDataProvider.proxy()` gives this double until `vi.restoreAllMocks()`. */
  constructor(properties: Partial<ServerDataProxy> = {}) {
    const proxy = Object.create(ServerDataProxy.prototype);
    for (const operation of Object.getOwnPropertyNames(ServerDataProxy.prototype) as Operation[]) {
      proxy[operation] = (...args: unknown[]) => void this.calls.push([operation, ...args]);
    }
    vi.spyOn(ServerDataProvider, 'proxy').mockReturnValue(Object.assign(proxy, properties));
  }

  /** The requests since the last look, without their completions. */
  takeRequests(): unknown[][] {
    return this.calls.splice(0).map((call) => call.filter((argument) => typeof argument !== 'function'));
  }

  /** A function that answers the latest request of an operation, as often as it is called. */
  replyTo(operation: Operation): (...reply: unknown[]) => void {
    const completion = this.calls.findLast(([name]) => name === operation)?.at(-1);
    if (typeof completion !== 'function') throw new Error(`Nobody waits for a reply to ${operation}`);
    return (...reply) => completion(...reply);
  }
}
