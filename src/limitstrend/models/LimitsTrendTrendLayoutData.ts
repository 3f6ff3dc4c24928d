import { announced } from '#trend/models/announced.ts';
import { TrendLayoutData } from '#trend/models/TrendLayoutData.ts';

/** Also raises `verticalScrollbarWidth` with the new value. */
export class LimitsTrendTrendLayoutData extends TrendLayoutData {
  /** In pixels; 0 is no scrollbar. */
  @announced verticalScrollbarWidth = 16;
}
