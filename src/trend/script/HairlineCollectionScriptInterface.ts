import type { HairlineCollectionData } from '#trend/models/HairlineCollectionData.ts';
import type { HairlineData } from '#trend/models/HairlineData.ts';
import type { TraceDateValue } from '#trend/models/TraceDateValue.ts';

export class HairlineCollectionScriptInterface {
  constructor(private readonly collection: HairlineCollectionData) {}

  /** The oldest first. */
  get hairlines(): HairlineScriptInterface[] {
    return [...this.collection.hairlines]
      .sort(([a], [b]) => a - b)
      .map(([, hairline]) => new HairlineScriptInterface(hairline));
  }

  hairline(date: number): HairlineScriptInterface | null {
    const hairline = this.collection.hairline(date);
    return hairline && new HairlineScriptInterface(hairline);
  }
}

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
