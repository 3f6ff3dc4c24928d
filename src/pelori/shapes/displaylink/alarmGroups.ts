import { type DirectDataSubscription, GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';

const FED_BY_STATION = { format: { fromGenericDataProvider: true } };

/** Shows the most important alarm of a group, once its subscription brings one. */
export function createAlarmIcon(): CellViewModel {
  return CellViewModelSelector.createViewModel('alarmicon', FED_BY_STATION);
}

/** Shows no alarm until the next update. */
export function clearAlarmIcon(icon: CellViewModel): void {
  icon.hide();
  icon.initialise(FED_BY_STATION);
}

/** A subscription of the group's alarm, which its owner has yet to start; null without an alarm group. */
export function createAlarmSubscription(
  alarmGroup: string,
  icon: CellViewModel,
): DirectDataSubscription | null {
  if (!alarmGroup) return null;
  const { numeric } = GenericDataProvider.dataTypes;
  return GenericDataProvider.createParameterOffsetSubscription(alarmGroup, 'NAME', 0, numeric, (update) =>
    icon.onDataUpdate(update),
  );
}
