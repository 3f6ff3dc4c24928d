import type { BindingHandler } from 'knockout';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

/** A handler that throws would stop the bindings of everything after its element; this one logs it and goes on. */
export function guardHandler(name: string, handler: BindingHandler): BindingHandler {
  const guard = (operation: 'init' | 'update'): BindingHandler['init'] =>
    handler[operation] &&
    ((...args) => {
      try {
        return handler[operation]?.(...args);
      } catch (error) {
        PeloriFunctionalLogger.exception(error, `${name}::${operation}`);
      }
    });
  // The handler's other members are still there, for `this` and for handlers that build on this one.
  return Object.assign(Object.create(handler), { init: guard('init'), update: guard('update') });
}
