/** Longer than a double click takes, shorter than the pace at which somebody works through a list. */
const DOUBLE_CLICK_MS = 350;
/** How far a hand moves between the two, in px. */
const DOUBLE_CLICK_DISTANCE = 10;

/** Keeps the second half of a double click from what has come under the pointer after the first half. */
export class DoubleClickGuard {
  private first: { place: Element | null; event: MouseEvent } | undefined;

  /** @param places selector of the elements that come, go and move */
  constructor(private readonly places: string) {}

  readonly onClick = (event: MouseEvent): void => {
    const isByKeyboard = event.detail === 0;
    if (isByKeyboard) return;
    const place = (event.target as Element).closest(this.places);
    if (this.first && place !== this.first.place && isSecondHalf(this.first.event, event)) {
      event.preventDefault();
      event.stopPropagation();
    } else this.first = { place, event };
  };
}

function isSecondHalf(first: MouseEvent, second: MouseEvent): boolean {
  const distance = Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
  return second.timeStamp - first.timeStamp < DOUBLE_CLICK_MS && distance < DOUBLE_CLICK_DISTANCE;
}
