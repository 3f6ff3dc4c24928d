import ko from 'knockout';
import type { NotificationDataModel } from '#notifications/components/DataModels/NotificationDataModel.ts';
import { FieldName } from '#notifications/interfaces/IConstants.ts';
import { ActionCardViewModel, type ActionNotifications } from './ActionCardViewModel.ts';
import { readable } from './CardViewModel.ts';

/** An alarm of the control system itself. */
export class SystemAlarmViewModel extends ActionCardViewModel {
  readonly type = 'alarm';
  readonly location = ko.observable('');
  readonly source = ko.observable('');
  readonly condition = ko.observable('');
  readonly acknowledgeButtonText = ko.pureComputed(() => (this.alarm().shelved ? 'Unshelve' : 'Acknowledge'));

  readonly acknowledgeButtonVis = this.progressButtonVis;

  constructor(actionNotifications: ActionNotifications, notification: NotificationDataModel) {
    super(actionNotifications, notification);
    this.update(notification);
  }

  override update(notification: NotificationDataModel): void {
    super.update(notification);
    this.location(readable(notification.getFieldValue(FieldName.LocationTagName)));
    this.source(readable(notification.getFieldValue(FieldName.Source)));
    this.condition(readable(notification.getFieldValue(FieldName.ConditionName)));
  }
}
