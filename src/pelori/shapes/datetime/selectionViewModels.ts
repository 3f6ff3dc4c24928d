import ko from 'knockout';
import { Constants } from '#pelori/page/Constants.ts';
import type { DateTimeViewModel } from './DateTimeViewModel.ts';

/** A cell of the calendar: a weekday's name, a day of the month shown, or an empty place beside those. */
export class DateSelectionViewModel {
  constructor(
    readonly type: 'header' | 'placeholder' | 'date',
    readonly dateTime: Date,
  ) {}

  select(this: DateTimeViewModel, { type, dateTime }: DateSelectionViewModel): void {
    if (type === Constants.DATE_TIME_DATE_SELECTION_CELL_TYPE_DATE) this.selectDate(dateTime);
  }
}

/** An entry in the list of times. */
export class TimeSelectionViewModel {
  readonly scrollIntoView = ko.observable(false);

  constructor(readonly dateTime: Date) {}

  select(this: DateTimeViewModel, { dateTime }: TimeSelectionViewModel): void {
    this.selectTime(dateTime);
  }
}
