export const ROWS = 50;
export const COLUMNS = 10;

export interface Cell {
  value: number;
  text: string;
  /** The quality's word, and the class that shows it. */
  quality: number;
  status: string;
}

/** Every value is new in each round, and a few have become good or bad. */
export function cellsAt(round: number): Cell[][] {
  return Array.from({ length: ROWS }, (_, row) =>
    Array.from({ length: COLUMNS }, (_, column) => {
      const value = row * 13.7 + column * 1.37 + (round % 100) / 8;
      const isBad = (row + column + round) % 20 === 0;
      return {
        value,
        text: value.toFixed(2),
        quality: isBad ? 0x20c : 0x2c0,
        status: isBad ? 'quality-badvalue' : 'quality-ok',
      };
    }),
  );
}
