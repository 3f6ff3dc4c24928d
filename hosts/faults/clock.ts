import { vi } from 'vitest';

/** In ms of the page's clock. After each step the page gets to what waits for no timer. */
const STEP = 50;
/** How long an operator would wait for a display, in ms of the page's clock. */
const PATIENCE = 20_000;

const nextTask = () =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = resolve;
    port2.postMessage(null);
  });

/** From now on the page's clock stands still, but for `pass` and `soon`. There it runs as fast as the page can follow. */
export function stopClock(): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
}

export async function pass(time: number): Promise<void> {
  for (let passed = 0; passed < time; passed += STEP) {
    vi.advanceTimersByTime(STEP);
    await nextTask();
  }
}

/** Lets time pass until an assertion holds. */
export async function soon(assertion: () => void): Promise<void> {
  for (let waited = 0; waited < PATIENCE; waited += STEP) {
    try {
      return assertion();
    } catch {
      await pass(STEP);
    }
  }
  assertion();
}
