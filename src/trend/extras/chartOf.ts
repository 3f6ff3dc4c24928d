import type { DataModel } from '#trend/models/DataModel.ts';
import type { TrazelExtended } from './TrazelExtended.ts';

/** The models know the chart only by what they ask of it; views need all of it. It exists once the trend is initialised. */
export function chartOf(dataModel: DataModel): TrazelExtended {
  return dataModel.trazel as TrazelExtended;
}
