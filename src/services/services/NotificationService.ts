/*
 * Offers the base class's notification requests on topics that begin with "Notification::", adding
 * no behaviour here.
 */
import type { MessageBus } from './MessageBus.ts';
import { NotificationServiceBase } from './NotificationServiceBase.ts';

/** Alarms, alerts, messages and recommendations. */
export class NotificationService extends NotificationServiceBase {
  constructor(lumeo: MessageBus) {
    super(lumeo, 'Notification');
  }
}
