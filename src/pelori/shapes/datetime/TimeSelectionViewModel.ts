import ko from 'knockout';
import type { DateTimeViewModel } from './DateTimeViewModel.ts';

/** An entry in the list of times. */
export class TimeSelectionViewModel {
  readonly scrollIntoView = ko.observable(false);

  constructor(readonly dateTime: Date) {}

  select(this: DateTimeViewModel, { dateTime }: TimeSelectionViewModel): void {
    this.selectTime(dateTime);
  }
}
