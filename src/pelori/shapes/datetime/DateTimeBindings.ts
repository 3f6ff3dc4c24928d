import ko, { type MaybeObservable } from 'knockout';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { ItemDetailBinding } from '#pelori/elements/ItemDetailBinding.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { type ParameterAccessor, readMember, shownParameter } from '#pelori/elements/shownParameter.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import type { DateTimeViewModel } from './DateTimeViewModel.ts';
import { readDateTime } from './dateSelection.ts';
import { timeText } from './parseTimeOfDay.ts';
import type { DateSelectionViewModel, TimeSelectionViewModel } from './selectionViewModels.ts';

const format = (date: Date, pattern: string) => SorvikTsLocalisation.instance.formatDate(date, pattern);

function showDateTime(element: Element, { source }: PointParamViewModel, pattern: string): void {
  const date = readDateTime(readMember(source, 'value'));
  element.textContent = date && format(date, pattern);
}

export class DateBinding {
  static update(element: Element, valueAccessor: ParameterAccessor<PointParamViewModel>): void {
    showDateTime(element, shownParameter(valueAccessor), Constants.DATE_TIME_SHORT_DATE_FORMAT);
  }
}

export class TimeBinding {
  static update(element: Element, valueAccessor: ParameterAccessor<PointParamViewModel>): void {
    showDateTime(element, shownParameter(valueAccessor), Constants.DATE_TIME_SHORT_TIME_FORMAT);
  }
}

/** Shows the name of the preset that stands in place of a date and time. */
export class PresetBinding {
  static update(element: Element, valueAccessor: ParameterAccessor<PointParamViewModel>): void {
    const { source, format } = shownParameter(valueAccessor);
    const names = ConvUtil.toStateMapping((format && readMember(format, 'stateMapping')) ?? '', true);
    const preset = ConvUtil.toNumber(readMember(source, 'value'), null);
    element.textContent = (preset !== null && names[preset]) || '';
  }
}

/** Makes a field a button, for the keyboard as well, while its value may be written. */
export class DateTimeBinding {
  static init(element: HTMLElement): void {
    listenWhileBound<KeyboardEvent>(element, 'keydown', (event) => {
      if (event.target !== element || event.repeat) return;
      if (!element.matches('.editable')) return;
      if (event.key !== 'Enter' && event.key !== ' ') return;
      // A space would scroll the page.
      event.preventDefault();
      element.click();
    });
  }

  static update(element: HTMLElement, valueAccessor: ParameterAccessor<PointParamViewModel>): void {
    const isEditable = IpsQualityUtils.isEditable(
      readMember(shownParameter(valueAccessor).source, 'quality'),
    );
    element.classList.toggle('editable', isEditable);
    const isPressable = isEditable || element.classList.contains(ItemDetailBinding.MoreDetailClassName);
    writeAttribute(element, 'role', isPressable ? 'button' : null);
    writeAttribute(element, 'tabindex', isPressable ? '0' : null);
  }
}

export class DateSelectionCellBinding {
  static update(element: HTMLElement, valueAccessor: () => MaybeObservable<DateSelectionViewModel>): void {
    const { type, dateTime } = ko.unwrap(valueAccessor());
    // This handler takes back the classes of the cell before.
    ko.bindingHandlers.class?.update?.(element, () => `day--${type} day--day-of-week-${dateTime.getDay()}`);
    const isDate = type === Constants.DATE_TIME_DATE_SELECTION_CELL_TYPE_DATE;
    const isEmpty = type === Constants.DATE_TIME_DATE_SELECTION_CELL_TYPE_PLACEHOLDER;
    const pattern = isDate
      ? Constants.DATE_TIME_LONG_DATE_OF_MONTH_FORMAT
      : Constants.DATE_TIME_SHORT_DAY_FORMAT;
    element.textContent = isEmpty ? '' : format(dateTime, pattern);
    element.role = isDate ? 'option' : null;
    element.ariaLabel = isDate ? format(dateTime, Constants.DATE_TIME_SHORT_DATE_FORMAT) : null;
  }
}

export class MonthSelectionTextBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<DateTimeViewModel>): void {
    const month = readMember(ko.unwrap(valueAccessor()), 'dateSelectionStartDateTime');
    element.textContent = month && format(month, Constants.DATE_TIME_LONG_MONTH_YEAR_FORMAT);
  }
}

export class TimeSelectionCellBinding {
  static update(element: HTMLElement, valueAccessor: () => MaybeObservable<TimeSelectionViewModel>): void {
    const { dateTime } = ko.unwrap(valueAccessor());
    const text = timeText(dateTime);
    element.role = 'option';
    element.textContent = isRepeated(dateTime) ? `${text} ${timeZoneName(dateTime)}` : text;
  }
}

/** Scrolls the list to an entry, but not the dialog around it. */
export class TimeSelectionScrollBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<boolean>): void {
    const list = element.parentElement;
    if (!ko.unwrap(valueAccessor()) || !list) return;
    list.scrollTop += element.getBoundingClientRect().top - list.getBoundingClientRect().top - list.clientTop;
  }
}

/** Whether the clocks have shown this time of the day before, since they went back. */
function isRepeated(date: Date): boolean {
  const first = new Date(date);
  first.setMinutes(date.getMinutes());
  return first.getTime() !== date.getTime();
}

function timeZoneName(date: Date): string {
  const { culture } = SorvikTsLocalisation.instance;
  const parts = new Intl.DateTimeFormat(culture, { timeZoneName: 'short' }).formatToParts(date);
  return parts.find(({ type }) => type === 'timeZoneName')?.value ?? '';
}
