import type { ChartDataRows } from '#chart/DataTable.ts';

/** Values of a plant that runs, in the order of `SIGNALS`; the same for the same time. */
const CURVES: readonly ((seconds: number) => number | null)[] = [
  (t) => 62 + 9 * Math.sin(t / 700) + 3 * Math.sin(t / 97) + noise(t),
  (t) => 1.8 + 0.35 * Math.sin(t / 1300 + 2) + 0.02 * noise(t + 3),
  (t) => (t % 5400 < 240 ? null : 240 + 55 * Math.sin(t / 2100 + 1) + noise(t + 7)),
  (t) => (t % 3600 < 1500 ? 0 : 1),
];

export const SIGNALS = [
  { label: 'TI-101', units: '°C', color: '#3f8fd2' },
  { label: 'PI-204', units: 'bar', color: '#c4841f' },
  { label: 'FI-330', units: 'm³/h', color: '#4d9e66' },
  { label: 'P-12', units: '', color: '#a077c4' },
];

/** One row for each step up to a time. */
export function sample(end: number, periodMs: number, stepMs: number, signals: number): ChartDataRows {
  const last = Math.floor(end / stepMs);
  const first = Math.floor((end - periodMs) / stepMs);
  return Array.from({ length: last - first + 1 }, (_, index) => {
    const time = (first + index) * stepMs;
    return [time, ...CURVES.slice(0, signals).map((curve) => curve(time / 1000))];
  });
}

function noise(seed: number): number {
  const x = Math.sin(seed * 12.9898) * 43758.5453;
  return x - Math.floor(x) - 0.5;
}
