import { DateValuesData } from './DateValuesData.ts';

/** A vertical line that the operator has placed. Its collection announces when it is pinned or selected. */
export class HairlineData extends DateValuesData {
  pinned = false;
  selected = false;
}
