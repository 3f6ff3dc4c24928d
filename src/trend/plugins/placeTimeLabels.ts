/** Least gap between two labels. */
export const LABEL_SPACING = 5;
/** A label that is pushed aside still covers this much beyond its tick. */
const LEAST_COVER = 2;

export interface TimeLabel {
  /** Where the tick stands, in pixels. */
  tick: number;
  width: number;
}

/**
 * The left edges of time labels: centred on their ticks, but pushed inwards at the trend's edges, which the labels from
 * `first` on must not cross. An inner label only moves while it still covers its tick and reaches no neighbour.
 */
export function placeTimeLabels(labels: readonly TimeLabel[], first: number, rightEdge: number): number[] {
  const lefts = labels.map(({ tick, width }) => tick - width / 2);
  const at = (index: number) => ({ ...(labels[index] as TimeLabel), left: lefts[index] as number });

  let free = 1;
  for (let index = first; index < labels.length - 1; index++) {
    const { tick, width, left } = at(index);
    if (left >= free) {
      free = left + width + LABEL_SPACING + 1;
      if (index > first) break;
      continue;
    }
    const end = free + width + LABEL_SPACING;
    if (index === first || (tick > free + LEAST_COVER && end < at(index + 1).left)) {
      lefts[index] = free;
      free = end + 1;
    }
  }

  const last = labels.length - 1 - first;
  free = rightEdge;
  for (let index = labels.length - 1; index > 0; index--) {
    const { tick, width, left } = at(index);
    if (left + width <= free) {
      free = left - LABEL_SPACING - 1;
      if (index < last) break;
      continue;
    }
    const previous = at(index - 1);
    const isPreviousClear = previous.left + previous.width + LABEL_SPACING < free;
    if (index === last || (tick + LEAST_COVER < free && isPreviousClear)) {
      lefts[index] = free - width;
      free = free - width - LABEL_SPACING - 1;
    }
  }
  return lefts;
}
