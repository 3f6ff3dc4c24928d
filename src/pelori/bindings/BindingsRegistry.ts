import ko, { type BindingHandler } from 'knockout';
import { PeloriFunctionalLogger } from '#pelori/util/PeloriFunctionalLogger.ts';

/**
 * The handlers that page and shape templates name. `init` runs once for each element, then `update`, which runs again
 * whenever something that it read has changed. Either may be a static member of a class or a method of one instance
 * that serves every element.
 */
const handlers: Record<string, BindingHandler> = {};

export class BindingsRegistry {
  /** Comes before the page is bound and before any shape loads, so that these handlers win over a shape's. */
  static register(): void {
    for (const [name, handler] of Object.entries(handlers)) {
      ko.bindingHandlers[name] = guardHandler(name, handler);
    }
  }
}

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
  // Its other members stay within reach of whoever delegates to it.
  return Object.assign(Object.create(handler), { init: guard('init'), update: guard('update') });
}
