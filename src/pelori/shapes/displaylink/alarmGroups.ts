import ko from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { type DirectDataSubscription, GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';

const FED_BY_STATION = { format: { fromGenericDataProvider: true } };
const RETRY_MS = 1000;

/** What the station hasn't subscribed: an alarm that is missing looks like none. */
export const missingAlarms = ko.observableArray<DirectDataSubscription>();

let retry: ReturnType<typeof setTimeout> | undefined;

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

export function subscribeToAlarms(subscriptions: readonly DirectDataSubscription[]): void {
  if (subscriptions.length === 0) return;
  const subscribe = () => {
    // The station may have refused the page's registration before.
    if (!GenericDataProvider.wrapper && sorvikEnvironmentExists()) GenericDataProvider.initialise();
    GenericDataProvider.subscribe([...subscriptions]);
    return true;
  };
  const isAnswered = askStation('Subscribe', subscribe, false);
  const others = missingAlarms.peek().filter((missing) => !subscriptions.includes(missing));
  missingAlarms([...others, ...subscriptions.filter(({ serverId }) => serverId === null)]);
  if (isAnswered) return;
  clearTimeout(retry);
  retry = setTimeout(() => subscribeToAlarms(missingAlarms.peek()), RETRY_MS);
}

export function unsubscribeFromAlarms(subscriptions: readonly DirectDataSubscription[]): void {
  missingAlarms.removeAll([...subscriptions]);
  askStation('Unsubscribe', () => GenericDataProvider.unsubscribe([...subscriptions]));
}
