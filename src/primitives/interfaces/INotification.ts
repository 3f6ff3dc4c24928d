export const NotificationType = {
  critical: 'critical',
  important: 'important',
  information: 'information',
  success: 'success',
} as const;
export type NotificationType = (typeof NotificationType)[keyof typeof NotificationType];

/** Something the reader of a notification can do about it. */
export interface NotificationAction {
  name: string;
  title: string;
  /** Where the action leads; without it, the element reports the action by its name. */
  url?: string;
}
