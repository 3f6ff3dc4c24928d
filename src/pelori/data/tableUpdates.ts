import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import type { UpdateInfo, UpdateRow } from './ServerDataProxy.ts';

/** The part of a table that a section wants to see. */
export interface TableWindow {
  /** Index of the first row in the whole table. */
  offset: number;
  /** Number of rows; 0 keeps the cursor alive without any. */
  windowSize: number;
}

/** Whether an update can be shown without the ones before it. */
export function isCompleteUpdate(
  { totalRows, rows }: Partial<UpdateInfo>,
  { isVisible, totalRows: knownRows }: { isVisible: boolean; totalRows: number },
): boolean {
  if (!isVisible && rows?.length === 0) return true;
  // A table that has become empty is shown empty at once.
  if (isVisible && knownRows !== 0 && ConvUtil.toNumber(totalRows, null) === 0) return true;
  return !!rows?.length && !hasPartialRows({ rows });
}

/** Whether an update can answer who asked for a window: it has complete rows from there on, or there are none. */
export function isAnswerTo({ offset, windowSize }: TableWindow, update: UpdateInfo): boolean {
  if (!hasReadableRows(update) || hasPartialRows(update)) return false;
  if (windowSize === 0 || ConvUtil.toNumber(update.totalRows) <= offset) return true;
  // The first row of the table may come without its index, which is zero.
  return !!update.rows?.length && ConvUtil.toNumber(update.rows[0]?.index) === offset;
}

/** Whether some rows carry only what has changed. */
export function hasPartialRows({ rows }: Pick<UpdateInfo, 'rows'>): boolean {
  return (rows ?? []).some(({ completeData }) => !ConvUtil.toBool(completeData, true));
}

/** Whether the server sent rows that follow each other, or none. */
export function hasReadableRows({ rows }: { readonly rows?: unknown }): boolean {
  if (rows == null) return true;
  if (!Array.isArray(rows)) return false;
  const first = ConvUtil.toNumber(rows[0]?.index);
  return rows.every((row: Partial<UpdateRow> | null, position) => {
    const { index, cells } = row ?? { cells: null };
    return (
      (cells == null ? row !== null : Array.isArray(cells)) && ConvUtil.toNumber(index) === first + position
    );
  });
}
