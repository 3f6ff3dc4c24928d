export interface Point {
  name: string;
  /** The assets and lists that hold the point. */
  assets: string[];
  desc: string;
  type: string;
}

function series(count: number, point: (index: number) => Point): Point[] {
  return Array.from({ length: count }, (_, index) => point(index));
}

export const Points: readonly Point[] = [
  ...series(63, (index) => ({
    name: `Well0${index}`,
    assets: ['$OIL', ...(index % 20 ? [] : ['$LIST01']), ...(index % 5 ? [] : ['$LIST02'])],
    desc: `Well ${index}`,
    type: 'well',
  })),
  ...series(3, (index) => ({
    name: `OvenCap0${index}`,
    assets: ['$OVEN'],
    desc: `Oven ${index}`,
    type: 'oven',
  })),
  { name: 'test', assets: ['$REGTEST'], desc: 'Test', type: 'test' },
  { name: 'pumpwg030sup001', assets: ['$OIL'], desc: 'PUMP-WG030-SUP001', type: 'pump' },
];
