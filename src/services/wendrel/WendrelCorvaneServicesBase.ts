import { Subject } from 'rxjs';
import type { CorvaneServicesEvent } from '#services/utils/CorvaneServicesEvent.ts';
import type { EventMessage } from '#services/utils/EventMessage.ts';
import { type Logger, LoggerProvider, SimpleConsoleLogger } from '#services/utils/LoggerUtils.ts';
import { log } from '#services/utils/log.ts';
import { App } from './App.ts';

/** Puts the simulated plant where another variant has its server; nothing needs to be registered there. */
export class WendrelCorvaneServicesBase {
  readonly isReady = true;
  readonly events = new Subject<CorvaneServicesEvent>();
  protected readonly _lumeo = new App({
    setInterval: (handler, timeout) => setInterval(handler, timeout),
    setTimeout: (handler, timeout) => setTimeout(handler, timeout),
    clearInterval: (handle) => clearInterval(handle),
    logError: (message) => log.error`${message}`,
    logWarn: (message) => log.warn`${message}`,
    logInfo: (message) => log.info`${message}`,
    publishMessage: () => {},
  });

  getRequirements(): never[] {
    return [];
  }

  register(logger: Logger | null, _options?: unknown): void {
    LoggerProvider.register(logger ?? new SimpleConsoleLogger());
  }

  dispose(): void {
    this.events.complete();
  }

  publishEvent(message: EventMessage, data: unknown = null): void {
    this.events.next({ message, data });
  }
}
