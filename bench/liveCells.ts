export const ROWS = 50;
export const COLUMNS = 10;

export interface LiveCell {
  value: number;
  /** The quality's word. */
  quality: number;
}

/** The cells of a table, row by row. Every value is new in each round, and some have become good or bad. */
export function cellsAt(round: number): LiveCell[][] {
  return Array.from({ length: ROWS }, (_, row) =>
    Array.from({ length: COLUMNS }, (_, column) => ({
      value: row * 13.7 + column * 1.37 + (round % 100) / 8,
      quality: (row + column + round) % 20 === 0 ? 0x20c : 0x2c0,
    })),
  );
}

export const textOf = ({ value }: LiveCell) => value.toFixed(2);
export const statusOf = ({ quality }: LiveCell) => (quality === 0x2c0 ? 'quality-ok' : 'quality-badvalue');

/** What the server sends for a round: a JSON text inside of its message. */
export function updateAt(round: number, completeData = false): string {
  const rows = cellsAt(round).map((cells, index) => ({
    index,
    completeData,
    cells: cells.map(({ value, quality }) => ({
      source: {
        value: { data: value, type: 'real4' },
        quality,
        ...(completeData && { point: 'P1', param: 'PV', units: 'kPa', presentationType: 0 }),
      },
    })),
  }));
  return JSON.stringify({ totalRows: ROWS, updateId: 1, sequenceNo: round, isTableLocked: false, rows });
}

/** The cells as a program without view models reads them from an update. */
export function readUpdate(updateInfo: string): LiveCell[][] {
  const { rows } = JSON.parse(updateInfo) as {
    rows: { cells: { source: { value: { data: number }; quality: number } }[] }[];
  };
  return rows.map(({ cells }) =>
    cells.map(({ source: { value, quality } }) => ({ value: value.data, quality })),
  );
}
