import type { DataModel, TrendConfiguration } from '#trend/models/DataModel.ts';
import type { LimitsTrendDataCache } from './LimitsTrendDataCache.ts';
import type { LimitsTrendTimeData } from './LimitsTrendTimeData.ts';
import type { LimitsTrendTraceCollectionData } from './LimitsTrendTraceCollectionData.ts';

/** What the parts of a limits trend use of the root of its models. */
export interface LimitsTrendContext extends DataModel {
  readonly limitsTrendTraces: LimitsTrendTraceCollectionData;
  readonly limitsTrendTimeData: LimitsTrendTimeData;
  readonly dataCache: LimitsTrendDataCache;
  /** `TrendPersistTypeEnum`; 0 until the trend data object has told. */
  readonly persistType: number;
  /** Whether the models follow the trend data object at the moment, which then needs not hear of their changes. */
  updatesToTrendDataObjectSuspended(): boolean;
  getSavedConfiguration(): TrendConfiguration | null;
}
