import type { PropertyDeclarations, PropertyValues } from 'lit';
import { BooleanConverter } from './BooleanConverter.ts';
import type { Constructor } from './Constructor.ts';
import type { Primitive } from './Primitive.ts';

/** Adds whether the operator may change the value through the element. */
export function EditableMixin<Base extends Constructor<Primitive>>(base: Base) {
  return class Editable extends base {
    static properties: PropertyDeclarations = { editable: { converter: BooleanConverter } };

    editable = false;

    /** Runs at every update, not only when `editable` has changed. */
    onEditableChanged(): void {}

    protected override updated(changed: PropertyValues): void {
      super.updated(changed);
      this.onEditableChanged();
      if (changed.has('editable')) this.showState('editable', this.editable);
    }
  };
}
