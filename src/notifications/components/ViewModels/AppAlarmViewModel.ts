/*
 * Turns the notification of a process alarm into a card: one line of detail, a time, and a way to
 * the equipment concerned. Each update reads the fields anew into observables, while the
 * connection name is kept as plain text because only navigation needs it. A click on the equipment
 * leaves as an event through the callback given at construction.
 */
import ko from 'knockout';
import type {
  NotificationDataModel,
  NotificationFieldValue,
} from '#notifications/components/DataModels/NotificationDataModel.ts';
import { NotificationUtils } from '#notifications/components/NotificationUtils.ts';
import { Events, FieldName, PointNameSeparator } from '#notifications/interfaces/IConstants.ts';
import type { NotificationListEvent } from '#notifications/interfaces/NotificationListEvent.ts';
import { CardViewModel, readable, textOf } from './CardViewModel.ts';

/** An alarm of the process. */
export class AppAlarmViewModel extends CardViewModel {
  readonly type = 'alarm';
  readonly detail = ko.observable('');
  private readonly primaryEquipment = ko.observable('');
  private connectionName = '';

  constructor(
    private readonly signalEvent: (event: NotificationListEvent) => void,
    notification: NotificationDataModel,
  ) {
    super(notification);
    // The first update can't run in the base constructor, as this class's observables don't exist
    // until super returns. A subclass's getState is called from here before the subclass's own
    // fields are set, so it must work from the notification alone.
    this.update(notification);
  }

  override update(notification: NotificationDataModel): void {
    super.update(notification);
    this.connectionName = textOf(notification.getFieldValue(FieldName.GDAConnectionName));
    this.primaryEquipment(textOf(notification.getFieldValue(FieldName.PrimaryEquipment)));
    this.detail(readable(this.getDetail(notification)));
  }

  /** "TIC-101 PVHI 85.50 degC (Limit: 80.00 degC)" */
  getDetail(notification: NotificationDataModel): string {
    const read = (name: string) => notification.getFieldValue(name);
    const units = textOf(read(FieldName.Units) || '').trim();
    const measured = (value: NotificationFieldValue) =>
      [this.getValueString(value), units].filter(Boolean).join(' ');
    const parts = [FieldName.Source, FieldName.ConditionName, FieldName.Action].map(read).filter(Boolean);
    // Only an empty or undefined field is left out; a measured value or limit of 0 still shows.
    const [value = '', limit = ''] = [read(FieldName.Value), read(FieldName.AlarmLimit)];
    if (value !== '') parts.push(measured(value));
    if (limit !== '') {
      const label = notification.getFieldLabel(FieldName.AlarmLimit);
      // Without a label the limit stands alone in its brackets, as in "(80.00 degC)".
      parts.push(`(${label ? `${label}: ` : ''}${measured(limit)})`);
    }
    return parts.join(' ').trim();
  }

  getValueString(value: NotificationFieldValue): string {
    return typeof value === 'number' ? NotificationUtils.getNumberString(value) : String(value);
  }

  override getHostTime(notification: NotificationDataModel): string {
    const time = notification.getFieldValue(FieldName.Time);
    return time instanceof Date ? NotificationUtils.getAssetDateTimeString(time) : '';
  }

  hasPrimaryEquipment(): boolean {
    return this.primaryEquipment() !== '';
  }

  navigateToEquipmentDetail(): void {
    const equipment = this.primaryEquipment.peek();
    if (!equipment) return;
    // Without a connection name the point is the equipment alone, with no separator before it.
    const point = [this.connectionName, equipment].filter(Boolean).join(PointNameSeparator);
    this.signalEvent({ name: Events.EquipmentNavigationEvent, details: { point } });
  }
}
