const CLOCK = `
  const timers = new Map();
  onmessage = ({ data: { id, period } }) => {
    clearInterval(timers.get(id));
    timers.delete(id);
    if (!period) return;
    postMessage({ id, isDue: false });
    timers.set(id, setInterval(postMessage, period, { id, isDue: true }));
  };`;

/** One worker for the whole page: each costs a thread and some megabytes. */
let clock: Worker | null = null;
const listeners = new Map<number, (isDue: boolean) => void>();
let lastId = 0;

/**
 * Runs an action every `period` milliseconds and returns what ends that. A browser slows the timers of a page behind
 * another window to one a minute, too slow for a server that waits for a sign of life; a worker's keep their time.
 */
export function repeatSteadily(action: () => void, period: number): () => void {
  const id = ++lastId;
  const timer = setInterval(action, period);
  listeners.set(id, (isDue) => {
    // The worker runs, which a site's security policy may forbid, so the page's own timer isn't needed.
    clearInterval(timer);
    if (isDue) action();
  });
  clock ??= startClock();
  clock?.postMessage({ id, period });
  return () => {
    clearInterval(timer);
    listeners.delete(id);
    clock?.postMessage({ id });
  };
}

function startClock(): Worker | null {
  if (!globalThis.Worker) return null;
  try {
    const worker = new Worker(`data:text/javascript,${encodeURIComponent(CLOCK)}`);
    worker.onmessage = ({ data: { id, isDue } }) => listeners.get(id)?.(isDue);
    return worker;
  } catch {
    return null;
  }
}
