import type { PropertyDeclarations, PropertyValues } from 'lit';
import type { Constructor } from './Constructor.ts';
import type { Primitive } from './Primitive.ts';
import { VALUE_STATUSES, type ValueStatus } from './ValueStatus.ts';

const CLASSES = VALUE_STATUSES.map((status) => [status, `quality-${status}`] as const);

/** Adds the state of the value's quality, shown by one class. */
export function ValueStatusMixin<Base extends Constructor<Primitive>>(base: Base) {
  return class ShowsValueStatus extends base {
    static properties: PropertyDeclarations = { valueStatus: { type: String } };

    /** Nothing is shown of a value whose quality isn't known. */
    valueStatus: ValueStatus | null = 'hidden';

    /** As a group, the element can be named by a label that the page gives it. */
    protected readonly internals = Object.assign(this.attachInternals(), { role: 'group' });

    protected override updated(changed: PropertyValues): void {
      super.updated(changed);
      if (!changed.has('valueStatus')) return;
      for (const [status, name] of CLASSES) this.classList.toggle(name, status === this.valueStatus);
    }
  };
}
