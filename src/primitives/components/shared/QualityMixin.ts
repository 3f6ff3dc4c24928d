import type { PropertyDeclarations, PropertyValues } from 'lit';
import { type IpsQualityState, IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import type { Constructor } from './Constructor.ts';
import type { Primitive } from './Primitive.ts';
import { VALUE_STATUSES, type ValueStatus } from './ValueStatus.ts';

type ValueElement = Primitive & { editable: boolean; valueStatus: ValueStatus | null };

/**
 * Derives from the point's quality word, once there is one, whether the value may be written and how it is shown. Both
 * ways to register a value element give it this: a site's own element may have registered the tag before ours.
 */
export function QualityMixin<Base extends Constructor<ValueElement>>(base: Base) {
  /** Apart from the declaration: else an element without a quality would write 0 into its attribute, and a copy read it. */
  class KeepsWord extends base {
    /** Undefined until the first quality arrives: an element without one stays hidden, but the word 0 is "bad". */
    protected word: number | null | undefined;

    get quality(): number {
      return this.word ?? 0;
    }

    set quality(quality: number | null) {
      const old = this.word;
      this.word = quality;
      this.requestUpdate('quality', old);
    }
  }
  return class HasQuality extends KeepsWord {
    static properties: PropertyDeclarations = { quality: { type: Number, reflect: true, noAccessor: true } };

    qualityIPS: IpsQualityState = IpsQualityUtils.STATE_HIDDEN;

    protected override willUpdate(changed: PropertyValues): void {
      super.willUpdate(changed);
      if (this.word === undefined) return;
      this.editable = IpsQualityUtils.isEditable(this.word);
      this.qualityIPS =
        this.word === null ? IpsQualityUtils.STATE_HIDDEN : IpsQualityUtils.getQualityState(this.word);
      this.valueStatus = VALUE_STATUSES[this.qualityIPS];
    }
  };
}
