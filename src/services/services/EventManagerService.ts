import type { MessageBus } from './MessageBus.ts';
import { NotificationServiceBase } from './NotificationServiceBase.ts';

/** Local and global events. */
export class EventManagerService extends NotificationServiceBase {
  constructor(lumeo: MessageBus) {
    super(lumeo, 'EventManager');
  }
}
