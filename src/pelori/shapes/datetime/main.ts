import {
  DateBinding,
  DateSelectionCellBinding,
  DateTimeBinding,
  MonthSelectionTextBinding,
  PresetBinding,
  TimeBinding,
  TimeSelectionCellBinding,
  TimeSelectionScrollBinding,
} from '#pelori/bindings/DateTimeBindings.ts';
import { DateTimeDialogBinding } from '#pelori/bindings/DateTimeDialogBinding.ts';
import { HighlightStyleBinding } from '#pelori/bindings/HighlightStyleBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { DateTimeViewModel } from '#pelori/viewmodels/DateTimeViewModel.ts';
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
  createViewModel: () => new DateTimeViewModel(),
});
