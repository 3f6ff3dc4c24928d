import ko, { type BindingHandler } from 'knockout';
import { logFault } from './logFault.ts';

/** A binding by whose element whoever changes the page learns of a fault; no handler bears its name. */
const TELLS_FAULTS = 'tellsFaults';
const PLACEHOLDER = 'kyvUnsupportedElementTemplate';

type EndCallback = (node: Node) => void;

const ends = new WeakMap<EndCallback, EndCallback>();
const guards = new Map<string, { handler: BindingHandler; guarded: BindingHandler }>();

/**
 * Lets a faulty binding fail alone. By itself the binding layer stops at the first error: the rest of a table is never
 * drawn, and whoever follows a value after the faulty binding keeps the old one for good.
 *
 * - An expression that fails has no value.
 * - A handler that fails is left out; where it draws the content of its element, a placeholder stands there.
 * - What fails to end with its element doesn't keep the page from removing the others.
 */
export function guardBindings(): void {
  if (ko.getBindingHandler === getGuardedHandler) return;
  Object.assign(ko, { getBindingHandler: getGuardedHandler });

  const provider = ko.bindingProvider.instance;
  const getAccessors = provider.getBindingAccessors.bind(provider);
  provider.getBindingAccessors = (node, context) => {
    try {
      const accessors = getAccessors(node, context);
      for (const name in accessors) {
        accessors[name] = guardExpression(name, node, accessors[name] as () => unknown);
      }
      return accessors;
    } catch (error) {
      logFault(error, placeOf('bindings', node));
      return {};
    }
  };

  const { addDisposeCallback, removeDisposeCallback } = ko.utils.domNodeDisposal;
  Object.assign(ko.utils.domNodeDisposal, {
    addDisposeCallback: (node: Node, end: EndCallback) => addDisposeCallback(node, guardEnd(end)),
    removeDisposeCallback: (node: Node, end: EndCallback) => removeDisposeCallback(node, guardEnd(end)),
  });
}

/** The same guard each time, so that a callback can be taken back. */
function guardEnd(end: EndCallback): EndCallback {
  const known = ends.get(end);
  if (known) return known;
  const guarded = (node: Node) => {
    try {
      end(node);
    } catch (error) {
      logFault(error, placeOf('dispose', node));
    }
  };
  ends.set(end, guarded);
  return guarded;
}

function getGuardedHandler(name: string): BindingHandler | undefined {
  const handler = ko.bindingHandlers[name];
  if (!handler) return;
  const known = guards.get(name);
  if (known?.handler === handler) return known.guarded;
  const guarded = guardHandler(name, handler);
  guards.set(name, { handler, guarded });
  return guarded;
}

function guardExpression(name: string, node: Node, evaluate: () => unknown): () => unknown {
  return () => {
    try {
      return evaluate();
    } catch (error) {
      logFault(error, placeOf(name, node));
      return;
    }
  };
}

function guardHandler(name: string, handler: BindingHandler): BindingHandler {
  const guard = (operation: 'init' | 'update'): BindingHandler['init'] =>
    handler[operation] &&
    ((element, valueAccessor, allBindings, viewModel, context) => {
      try {
        return handler[operation]?.(element, valueAccessor, allBindings, viewModel, context);
      } catch (error) {
        if (allBindings.has(TELLS_FAULTS)) throw error;
        logFault(error, placeOf(name, element));
        // Those that may stand in a comment draw what is between it and its end.
        if (!ko.virtualElements.allowedBindings[name]) return;
        ko.virtualElements.setDomNodeChildren(element, createPlaceholder());
        return { controlsDescendantBindings: true };
      }
    });
  // The handler's other members are still there, for `this` and for handlers that build on this one.
  return Object.create(handler, { init: { value: guard('init') }, update: { value: guard('update') } });
}

function createPlaceholder(): Node[] {
  return ko.utils.parseHtmlFragment(document.getElementById(PLACEHOLDER)?.textContent ?? '---');
}

/** The same for a handler and its expression: when both fail, the first is the cause. */
function placeOf(name: string, node: Node): string {
  const bindings = node instanceof Element ? node.getAttribute('data-bind') : node.nodeValue;
  return `${name} | ${bindings?.trim()}`;
}
