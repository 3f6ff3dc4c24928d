export interface Throttled<Args extends unknown[]> {
  (...args: Args): void;
  /** Drops the call that is still to come. */
  cancel(): void;
}

/** Lets the first call of a burst through at once and then, at the end of each interval, the latest one. */
export function throttle<Args extends unknown[]>(
  call: (...args: Args) => void,
  intervalMs: number,
): Throttled<Args> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latest: Args | null = null;
  const run = (args: Args) => {
    timer = setTimeout(() => {
      timer = undefined;
      const due = latest;
      latest = null;
      if (due) run(due);
    }, intervalMs);
    call(...args);
  };
  const throttled = (...args: Args) => {
    if (timer === undefined) run(args);
    else latest = args;
  };
  const cancel = () => {
    latest = null;
  };
  return Object.assign(throttled, { cancel });
}
