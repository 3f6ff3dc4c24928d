import ko from 'knockout';
import { AlarmUtils } from '#core/utils/AlarmUtils.ts';
import type { NotificationDataModel } from '#notifications/components/DataModels/NotificationDataModel.ts';
import type { NotificationsDataModelCollection } from '#notifications/components/DataModels/NotificationsDataModelCollection.ts';
import { NotificationUtils } from '#notifications/components/NotificationUtils.ts';
import { FieldName } from '#notifications/interfaces/IConstants.ts';
import { NotifActionType } from '#services/wire/generated/Notification.js';
import { CardViewModel } from './CardViewModel.ts';

export type ActionNotifications = NotificationsDataModelCollection['actionNotifications'];

/**
 * A card with two buttons: one acknowledges the notification or takes it off the shelf, the other shelves it. What they
 * do shows with the server's next answer.
 */
export abstract class ActionCardViewModel extends CardViewModel {
  readonly alarm = ko.observable(AlarmUtils.createAlarm(0));
  /** Whether there is something for the first button to do. */
  readonly canProgress = ko.pureComputed(() => this.alarm().shelved || !this.alarm().acknowledged);
  readonly canShelve = ko.pureComputed(() => !this.alarm().shelved);
  /** The buttons show under the mouse; the style sheet shows them to the keyboard and to fingers. */
  readonly progressButtonVis = ko.observable(false);
  readonly shelveButtonVis = ko.observable(false);
  private isHovering = false;

  constructor(
    private readonly actionNotifications: ActionNotifications,
    notification: NotificationDataModel,
  ) {
    super(notification);
  }

  override update(notification: NotificationDataModel): void {
    super.update(notification);
    this.alarm(AlarmUtils.createAlarm(this.state.peek()));
    if (this.isHovering) this.showActionButtons();
  }

  override getHostTime(notification: NotificationDataModel): string {
    const time = notification.getFieldValue(FieldName.Time);
    return time instanceof Date ? NotificationUtils.getTimeString(time) : '';
  }

  enableHover(): void {
    this.isHovering = true;
    this.showActionButtons();
  }

  disableHover(): void {
    this.isHovering = false;
    this.hideActionButtons();
  }

  progressNotification(): void {
    const { shelved } = this.alarm.peek();
    this.act(shelved ? NotifActionType.NOTIFACTIONTYPE_UNSHELVE : NotifActionType.NOTIFACTIONTYPE_ACK);
  }

  shelveNotification(): void {
    this.act(NotifActionType.NOTIFACTIONTYPE_SHELVE);
  }

  showActionButtons(): void {
    this.progressButtonVis(this.canProgress.peek());
    this.shelveButtonVis(this.canShelve.peek());
  }

  hideActionButtons(): void {
    this.progressButtonVis(false);
    this.shelveButtonVis(false);
  }

  private act(action: NotifActionType): void {
    this.actionNotifications([this.cookie], action);
  }
}
