import type { UpdateInfo } from '#pelori/data/ServerDataProxy.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { NumberedSequence } from '#pelori/page/NumberedSequence.ts';

/** An update's place in the stream of its cursor; null when it applies at once. */
export function sequenceNumber({ sequenceNo }: UpdateInfo): number | null {
  return ConvUtil.toNumber(sequenceNo, null);
}

/** Whether an update can be shown without the ones before it. */
export function isCompleteUpdate(
  { totalRows, rows }: Partial<UpdateInfo>,
  { isVisible, totalRows: knownRows }: { isVisible: boolean; totalRows: number },
): boolean {
  if (!isVisible && rows?.length === 0) return true;
  // A table that has become empty is shown empty at once.
  if (isVisible && knownRows !== 0 && ConvUtil.toNumber(totalRows, null) === 0) return true;
  return !!rows?.length && rows.every(({ completeData }) => ConvUtil.toBool(completeData, true));
}

/** Keeps waiting updates in the order of their numbers, across the start again at 0. */
export function insertInOrder(waiting: UpdateInfo[], update: UpdateInfo): void {
  const number = sequenceNumber(update) ?? 0;
  const earlier = waiting.findLastIndex(
    (other) => NumberedSequence.compareWrapped(sequenceNumber(other) ?? 0, number) < 0,
  );
  waiting.splice(earlier + 1, 0, update);
}
