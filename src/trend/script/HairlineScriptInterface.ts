import type { HairlineData } from '#trend/models/HairlineData.ts';
import type { TraceDateValue } from '#trend/models/TraceDateValue.ts';

export class HairlineScriptInterface {
  constructor(private readonly hairline: HairlineData) {}

  /** Null where the trace has no value. */
  getValue(traceId: number): number | null {
    return this.hairline.getValue(traceId);
  }

  /** Copies, which a script may keep and change. */
  get values(): TraceDateValue[] {
    return (this.hairline.values ?? []).map((value) => ({ ...value }));
  }

  /** In milliseconds since 1970 UTC. */
  get date(): number | null {
    return this.hairline.date;
  }
}
