import type { ErrorType, Events } from './IConstants.ts';

/** The page that the server shows now. */
export interface ChangeEventPageDetail {
  itemOffset: number;
  pageSize: number;
  totalItems: number;
}

/** What all filter tabs count together. */
export interface ChangeEventTotalDetail {
  totalNotificationCount: number;
}

export interface EquipmentNavigationEventDetail {
  /** The point to navigate to. */
  point: string;
}

export interface ErrorEventDetail {
  errorType: ErrorType;
  /** When the server last accepted a request of the list, in ms since 1970; absent while it never has. */
  lastAnswerTime?: number | undefined;
}

/** What the list tells its host, as the element dispatches it. */
export type NotificationListEvent = { bubbles?: boolean } & (
  | { name: typeof Events.ChangeEvent; details: ChangeEventPageDetail | ChangeEventTotalDetail }
  | { name: typeof Events.EquipmentNavigationEvent; details: EquipmentNavigationEventDetail }
  | { name: typeof Events.ErrorEvent; details: ErrorEventDetail }
);
