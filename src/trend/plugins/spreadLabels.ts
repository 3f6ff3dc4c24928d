const MAX_PASSES = 149;

/**
 * Moves labels of one height apart, pixel by pixel, until none covers its neighbour, and keeps them between the highest and
 * the lowest place for one. Takes and gives their tops.
 */
export function spreadLabels(
  tops: readonly number[],
  height: number,
  highest = Number.NEGATIVE_INFINITY,
  lowest = Number.POSITIVE_INFINITY,
): number[] {
  const labels = tops.map((top, index) => ({ top, index })).sort((a, b) => a.top - b.top);
  for (let pass = 0, isMoved = true; isMoved && pass < MAX_PASSES; pass++) {
    isMoved = false;
    for (const [position, label] of labels.entries()) {
      const above = labels[position - 1];
      const below = labels[position + 1];
      if (above && label.top - above.top < height) {
        above.top--;
        isMoved = true;
      }
      if (below && below.top - label.top < height) {
        below.top++;
        isMoved = true;
      }
    }
  }
  const spread = [...tops];
  for (const [position, { top, index }] of labels.entries()) {
    const last = labels.length - 1 - position;
    spread[index] = Math.min(Math.max(top, highest + position * height), lowest - last * height);
  }
  return spread;
}
