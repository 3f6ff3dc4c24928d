import type { PropertyDeclarations, PropertyValues } from 'lit';
import type { Constructor } from './Constructor.ts';
import type { Primitive } from './Primitive.ts';
import { STATUS_TEXTS, VALUE_STATUSES, type ValueStatus } from './ValueStatus.ts';

const CLASSES = VALUE_STATUSES.map((status) => [status, `quality-${status}`] as const);

/** Adds the state of the value's quality, shown by one class, and the name of the field that the value is changed in. */
export function ValueStatusMixin<Base extends Constructor<Primitive & { units?: string | null }>>(
  base: Base,
) {
  return class ShowsValueStatus extends base {
    static properties: PropertyDeclarations = { valueStatus: { type: String }, label: { type: String } };

    /** Nothing is shown of a value whose quality isn't known. */
    valueStatus: ValueStatus | null = 'hidden';
    label: string | null = '';

    protected override updated(changed: PropertyValues): void {
      super.updated(changed);
      if (changed.has('valueStatus')) {
        for (const [status, name] of CLASSES) this.showState(name, status === this.valueStatus);
      }
      if (changed.has('valueStatus') || changed.has('label') || changed.has('units')) this.nameField();
    }

    /** A screen reader tells what stands beside a field after its name and value. */
    private nameField(): void {
      const field = this.querySelector('input, select');
      if (!field) return;
      const facts = [this.units, this.valueStatus && STATUS_TEXTS[this.valueStatus]].filter(Boolean);
      field.setAttribute('aria-label', this.label ?? '');
      field.setAttribute('aria-description', facts.join(', '));
    }
  };
}
