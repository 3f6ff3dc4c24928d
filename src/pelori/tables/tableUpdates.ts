import type { UpdateInfo, UpdateRow } from '#pelori/data/ServerDataProxy.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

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
