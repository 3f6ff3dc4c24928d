import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import type { Completion } from './ServerDataProxy.ts';

/** Global name of the page's bus, on which the app publishes. */
export const PAGE_BUS = 'peloriBus';

/** Each takes a JSON text with the relay id that the app puts into its responses. */
export type NotificationMethod =
  | 'createNotifSubscription'
  | 'updateNotifSubscription'
  | 'keepAliveNotifSubscription'
  | 'deleteNotifSubscription'
  | 'actionNotifications'
  | 'createEventNotifSubscription'
  | 'updateEventNotifSubscription'
  | 'keepAliveEventNotifSubscription'
  | 'deleteEventNotifSubscription'
  | 'actionEventNotifications';

/**
 * The mobile app's object, as far as it serves the page's data. Its replies arrive later, as records on the page's
 * bus. Sorts, filters and requests are JSON texts.
 */
export interface EquipmentPlugin extends Record<NotificationMethod, (request: string) => void> {
  createTableCursor(tableId: string, sort: string, filter: string, offset: number, windowSize: number): void;
  /** An empty record leaves the sort or filter as it is. */
  updateTableCursor(tableId: string, sort: string, filter: string, offset: number, windowSize: number): void;
  destroyCursor(cursorId: string): void;
  writePointData(request: string): void;
  getEnumValues(request: string): void;
  setInputKeyboard(keyboardType: number): void;
  alert(message: string, onCompleteCb?: Completion): void;
  confirm(message: string, onCompleteCb?: Completion<[isConfirmed: boolean]>): void;
  prompt(message: string, onCompleteCb?: Completion<[isConfirmed: boolean, text: string]>): void;
}

/** Only for a page whose app has switched `serverDataPlugin` on: such an app offers every member. */
export function equipmentPlugin(): EquipmentPlugin {
  return EquipmentAppOptions.getPlugin<EquipmentPlugin>() as EquipmentPlugin;
}
