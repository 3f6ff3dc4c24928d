const WORKER = `
  onmessage = ({ data: period }) => {
    postMessage(false);
    setInterval(postMessage, period, true);
  };`;

/**
 * Runs an action every `period` milliseconds and returns what ends that. A browser slows the timers of a page behind
 * another window to one a minute, too slow for a server that waits for a sign of life; a worker's keep their time.
 */
export function repeatSteadily(action: () => void, period: number): () => void {
  const timer = setInterval(action, period);
  const worker = startWorker();
  if (worker) {
    worker.onmessage = ({ data: isDue }) => {
      // The worker runs, which a site's security policy may forbid, so the page's own timer isn't needed.
      clearInterval(timer);
      if (isDue) action();
    };
    worker.postMessage(period);
  }
  return () => {
    clearInterval(timer);
    worker?.terminate();
  };
}

function startWorker(): Worker | null {
  if (!globalThis.Worker) return null;
  try {
    return new Worker(`data:text/javascript,${encodeURIComponent(WORKER)}`);
  } catch {
    return null;
  }
}
