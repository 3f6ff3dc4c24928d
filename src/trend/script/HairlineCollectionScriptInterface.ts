import type { HairlineCollectionData } from '#trend/models/HairlineCollectionData.ts';
import { HairlineScriptInterface } from './HairlineScriptInterface.ts';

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
