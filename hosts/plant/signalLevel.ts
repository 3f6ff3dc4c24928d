/**
 * Where a signal stands in its range, from 0 to 1. It depends on its name and the time alone, so a history agrees with
 * what was shown live, and none is stored.
 */
export function signalLevel(name: string, seconds: number): number {
  const phase = phaseOf(name);
  const wave = (period: number): number => Math.sin(2 * Math.PI * (seconds / period + phase));
  return 0.5 + 0.3 * wave(7400) + 0.14 * wave(1310) + 0.05 * wave(170);
}

/** Sets the signals apart, also those of similar names: a number from 0 to 1 for each. */
function phaseOf(name: string): number {
  let hash = 0;
  for (const character of name) hash = (hash * 31 + character.charCodeAt(0)) % 10_007;
  return ((hash * 6184) % 10_007) / 10_007;
}
