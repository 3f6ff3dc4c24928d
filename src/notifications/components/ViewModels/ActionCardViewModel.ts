import ko, { type Observable } from 'knockout';
import type { NotificationDataModel } from '#notifications/components/DataModels/NotificationDataModel.ts';
import type { NotificationsDataModelCollection } from '#notifications/components/DataModels/NotificationsDataModelCollection.ts';
import { NotificationUtils } from '#notifications/components/NotificationUtils.ts';
import { FieldName } from '#notifications/interfaces/IConstants.ts';
import { NotifActionType } from '#services/wire/generated/Notification.js';
import { CardViewModel } from './CardViewModel.ts';

export type ActionNotifications = NotificationsDataModelCollection['actionNotifications'];

/**
 * A card with two buttons: one acknowledges the notification or takes it off the shelf, the other shelves it. A pressed
 * button is busy until the server has answered; what it did shows with the next page.
 */
export abstract class ActionCardViewModel extends CardViewModel {
  /** Whether there is something for the first button to do. */
  readonly canProgress = ko.pureComputed(() => this.alarm().shelved || !this.alarm().acknowledged);
  readonly canShelve = ko.pureComputed(() => !this.alarm().shelved);
  /** The buttons show under the mouse; the style sheet shows them to the keyboard and to fingers. */
  readonly progressButtonVis = ko.observable(false);
  readonly shelveButtonVis = ko.observable(false);
  readonly isProgressing = ko.observable(false);
  readonly isShelving = ko.observable(false);
  private isHovering = false;

  constructor(
    private readonly actionNotifications: ActionNotifications,
    notification: NotificationDataModel,
  ) {
    super(notification);
  }

  override update(notification: NotificationDataModel): void {
    super.update(notification);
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
    const { NOTIFACTIONTYPE_UNSHELVE, NOTIFACTIONTYPE_ACK } = NotifActionType;
    this.act(this.alarm.peek().shelved ? NOTIFACTIONTYPE_UNSHELVE : NOTIFACTIONTYPE_ACK, this.isProgressing);
  }

  shelveNotification(): void {
    this.act(NotifActionType.NOTIFACTIONTYPE_SHELVE, this.isShelving);
  }

  showActionButtons(): void {
    this.progressButtonVis(this.canProgress.peek());
    this.shelveButtonVis(this.canShelve.peek());
  }

  hideActionButtons(): void {
    this.progressButtonVis(false);
    this.shelveButtonVis(false);
  }

  /** What a press of each button does, by the button's class. */
  get deeds(): Readonly<Record<string, string>> {
    const action = this.canProgress.peek() && (this.alarm.peek().shelved ? 'unshelve' : 'acknowledge');
    return {
      '.notification-progress-button': `${action} ${this.cookie}`,
      '.notification-shelve-button': this.cookie,
    };
  }

  /** Tells a button from those of the other cards to who can't see them. */
  nameOf(action: string): string {
    return `${action}: ${this.description()}`;
  }

  private act(action: NotifActionType, isBusy: Observable<boolean>): void {
    if (isBusy.peek()) return;
    isBusy(true);
    this.actionNotifications([this.cookie], action, () => isBusy(false));
  }
}
