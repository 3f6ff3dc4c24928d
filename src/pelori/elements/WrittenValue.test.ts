import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WrittenValue } from './WrittenValue.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test.each([
  { kind: 'a switch', states: 2 },
  { kind: 'a mode', states: 4 },
  { kind: 'a number that the plant limits', states: 4, limit: 1.5 },
])('$kind never leaves what was entered, and follows others afterwards', ({ states, limit = states }) => {
  const limited = (value: number) => Math.min(value, limit);
  let seed = 1;
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  for (let walk = 0; walk < 100; walk++) {
    let shown = { value: 0 as unknown, isWaiting: false };
    let plant = 0;
    let toldLast = 0;
    /** The server answers and tells in order, each as late as it likes. */
    const inOrder = (longest: number) => {
      let last = 0;
      return (action: () => void) => {
        last = Math.max(last, Date.now() + random(longest));
        setTimeout(action, last - Date.now());
      };
    };
    const [answer, tell] = [inOrder(1500), inOrder(300)];
    const written = new WrittenValue({ value: 0, text: null }, ({ value }, isWaiting) => {
      shown = { value, isWaiting };
    });
    const tellPlant = () => {
      const value = plant;
      toldLast = value;
      tell(() => {
        if (!written.keepsBack({ value, text: null })) shown = { value, isWaiting: false };
      });
    };
    const reactionTime = 500 + random(1500);
    let entered = 0;
    const pass = (time: number) => {
      for (let passed = 0; passed < time; passed += 100) {
        // The server tells once a second what has changed, and all there is whenever the rows are held or let go.
        if (random(15) === 0 || (passed % 1000 === 0 && plant !== toldLast)) tellPlant();
        vi.advanceTimersByTime(100);
        expect([entered, limited(entered)], `walk ${walk}`).toContain(shown.value);
      }
    };
    for (let entries = 1 + random(4); entries > 0; entries--) {
      const value = (entered + 1 + random(states - 1)) % states;
      entered = value;
      const hear = written.write(value);
      answer(() => {
        hear(true);
        setTimeout(() => {
          plant = limited(value);
        }, reactionTime);
      });
      pass(random(3000));
    }
    pass(12_000);
    // When the plant stays where it was, nothing tells that it has come to an entry.
    if (limit < states) vi.advanceTimersByTime(60_000);
    expect(shown).toEqual({ value: limited(entered), isWaiting: false });
    plant = (plant + 1) % states;
    tellPlant();
    vi.advanceTimersByTime(300);
    expect(shown).toEqual({ value: plant, isWaiting: false });
  }
});
