/*
 * Defines the date-time shape from its view template, its bindings and a factory for its view
 * model. The keys are the names that markup uses in data-bind, in a site's own dialogs and
 * calendars too, so renaming one breaks that markup.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { HighlightStyleBinding } from '#pelori/elements/HighlightStyleBinding.ts';
import {
  DateBinding,
  DateSelectionCellBinding,
  DateTimeBinding,
  MonthSelectionTextBinding,
  PresetBinding,
  TimeBinding,
  TimeSelectionCellBinding,
  TimeSelectionScrollBinding,
} from './DateTimeBindings.ts';
import { DateTimeDialogBinding } from './DateTimeDialogBinding.ts';
import { DateTimeViewModel } from './DateTimeViewModel.ts';
import template from './datetime.html?raw';

export default defineShape({
  templates: { kyvDateTimeViewTemplate: template },
  bindings: {
    kyvDate: DateBinding,
    kyvTime: TimeBinding,
    kyvDateTime: DateTimeBinding,
    kyvPreset: PresetBinding,
    kyvDateSelectionCell: DateSelectionCellBinding,
    kyvMonthSelectionText: MonthSelectionTextBinding,
    kyvTimeSelectionCell: TimeSelectionCellBinding,
    kyvTimeSelectionScroll: TimeSelectionScrollBinding,
    kyvDateTimeDialog: DateTimeDialogBinding,
    kyvHighlight: HighlightStyleBinding,
  },
  // A function and not an instance, so that each call yields a new view model.
  createViewModel: () => new DateTimeViewModel(),
});
