import dayjs from 'dayjs';
import ko from 'knockout';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import type { WriteValueCommandMessage } from '#pelori/data/GenericDataWriter.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import type { PointValue } from '#pelori/elements/PropertyGroup.ts';
import { enterValue, referenceOf } from '#pelori/elements/shownParameter.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { calendarOf, readDateTime, startOfDay, timesOf } from './dateSelection.ts';
import { parseTimeOfDay, timeText } from './parseTimeOfDay.ts';
import { DateSelectionViewModel, TimeSelectionViewModel } from './selectionViewModels.ts';

const DEFAULT_STEP = 900;
/** More entries would make the page wait. */
const MAX_TIMES = 1440;
const DAYS_BY_KEY: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };
const MONTHS_BY_KEY: Record<string, number> = { PageUp: -1, PageDown: 1 };

/**
 * A date and time, or a named preset in its place, and the dialog in which the operator chooses another. Nothing is
 * written before OK.
 */
export class DateTimeViewModel extends MultiPointParamViewModel {
  private static idCounter = 0;

  declare readonly dateTime: PointParamViewModel;
  /** The number of a named preset; 0 or null while the date and time count. */
  declare readonly preset: PointParamViewModel;

  /** What counts, and is shown: a preset takes the place of the date. */
  readonly inForce = ko.pureComputed(() =>
    ConvUtil.toNumber(this.preset.source.value()) > 0 ? this.preset : this.dateTime,
  );

  readonly editing = ko.observable(false);
  /** The dialog has changed its size. Whoever places it takes this back. */
  readonly positioningRequested = ko.observable(false);

  readonly selectedPreset = ko.observable<number | null>(null);
  readonly presetSelectionViewModels = ko.observableArray<{ name: string; value: number }>();
  readonly presetSelectionEnabled = ko.pureComputed(() => this.selectedPreset() != null);
  /** Name of the dialog's radio group. */
  readonly presetSelectionId = `dateTime-presets-${DateTimeViewModel.idCounter++}`;
  readonly dateAndTimeSelectionEnabled = ko.pureComputed(() => !this.selectedPreset());

  readonly selectedDate = ko.observable<Date | null>(null);
  /** The first day of the month that the calendar shows. */
  readonly dateSelectionStartDateTime = ko.observable<Date | null>(null);
  readonly dateSelectionTodayDateTime = ko.observable<Date | null>(null);
  readonly dateSelectionViewModels = ko.observableArray<DateSelectionViewModel>();

  /** The chosen date and time; still the last one while the text in the field is no time of the selected date. */
  readonly selectedTime = ko.observable<Date | null>(null);
  readonly timeSelectionStartDateTime = ko.observable<Date | null>(null);
  readonly timeSelectionViewModels = ko.observableArray<TimeSelectionViewModel>();

  readonly timeInputText = ko.observable<string | null>(null);
  previousTimeInputText: string | null = null;
  readonly timeInputValid = ko.observable(true);

  readonly submitEnabled = ko.pureComputed(() => (this.selectedPreset() ?? 0) > 0 || this.timeInputValid());

  /** Whether OK has anything to write: what was chosen, also if it was shown before, or a first value. */
  private hasChoice = false;
  /** What it was before the field of the time got the focus. */
  private hadChoice = false;
  private presetChanges: ko.Subscription | undefined;

  constructor() {
    super(['dateTime', 'preset'], 'dateTime');
    // A row of a table may become another point's: what was chosen for one is not for another.
    for (const parameter of [this.dateTime, this.preset]) {
      referenceOf(() => parameter).subscribe(this.hideDialog);
    }
    for (const choice of [this.selectedPreset, this.selectedDate, this.selectedTime, this.timeInputText]) {
      (choice as ko.Observable).subscribe(() => {
        this.hasChoice = true;
      });
    }
  }

  readonly isEditable = (): boolean => IpsQualityUtils.isEditable(this.dateTime.source.quality());

  readonly showDialog = (): void => {
    if (!this.isEditable() || this.editing.peek()) return;
    const { source, format } = this.preset;
    this.selectedPreset(ConvUtil.toNumber(source.value.peek(), null));
    const presets = ConvUtil.toStateMappingList(format.stateMapping.peek() ?? '', true);
    this.presetSelectionViewModels(presets.map(({ key, value }) => ({ name: value, value: key })));

    const shown = readDateTime(this.dateTime.source.value.peek());
    const value = shown ?? new Date();
    // Cut to minutes by arithmetic: `setSeconds` would lose which of two equal hours it is when the clocks go back.
    const present = new Date(
      Math.floor(value.getTime() / Constants.MILLSEC_IN_MIN) * Constants.MILLSEC_IN_MIN,
    );
    this.selectedTime(present);
    this.timeInputText(timeText(present));
    this.showDay(startOfDay(present));
    this.dateSelectionTodayDateTime(startOfDay(new Date()));
    this.showMonth(present);

    this.editing(true);
    // Subscribed last: the dialog hears of a change first, and then has its new size.
    this.presetChanges = this.selectedPreset.subscribe(() => {
      this.positioningRequested(true);
      this.scrollTimeSelection();
    });
    this.hasChoice = !shown && this.dateAndTimeSelectionEnabled.peek();
    this.positioningRequested(true);
    this.scrollTimeSelection();
  };

  readonly hideDialog = (): void => {
    this.presetChanges?.dispose();
    this.editing(false);
    for (const chosen of [
      this.selectedPreset,
      this.selectedDate,
      this.dateSelectionStartDateTime,
      this.dateSelectionTodayDateTime,
      this.selectedTime,
      this.timeSelectionStartDateTime,
      this.timeInputText,
    ]) {
      chosen(null);
    }
    this.presetSelectionViewModels.removeAll();
    this.dateSelectionViewModels.removeAll();
    this.timeSelectionViewModels.removeAll();
    this.timeInputValid(true);
  };

  readonly submit = (): void => {
    if (this.hasChoice) this.writeChoice();
    this.hideDialog();
  };

  private writeChoice(): void {
    const preset = this.selectedPreset.peek();
    const time = this.timeInputValid.peek() ? this.selectedTime.peek() : null;
    if (preset != null) {
      const names = this.presetSelectionViewModels.peek();
      write(this.preset, preset, names.find(({ value }) => value === preset)?.name ?? String(preset));
    }
    if (time) write(this.dateTime, time.getTime() / Constants.MILLSEC_IN_SEC, dateTimeText(time));
  }

  readonly goToPreviousMonth = (): void => this.goToMonth(-1);
  readonly goToNextMonth = (): void => this.goToMonth(1);
  readonly goToToday = (): void => this.showMonth(this.dateSelectionTodayDateTime.peek() as Date);

  selectDate(dateTime: Date): void {
    this.showDay(dateTime);
    this.validateTimeInput();
  }

  selectTime(dateTime: Date): void {
    this.selectedTime(dateTime);
    this.timeInputText(timeText(dateTime));
    this.timeInputValid(true);
  }

  /** The arrow keys go from day to day and from week to week, the page keys from month to month. */
  readonly dateSelectionKeyDown = (_data: unknown, { key }: KeyboardEvent): boolean => {
    const [days = 0, months = 0] = [DAYS_BY_KEY[key], MONTHS_BY_KEY[key]];
    if (!days && !months) return true;
    const date = dayjs(this.selectedDate.peek()).add(days, 'day').add(months, 'month').toDate();
    this.selectDate(date);
    this.showMonth(date);
    return false;
  };

  readonly timeSelectionKeyDown = (_data: unknown, { key }: KeyboardEvent): boolean => {
    if (key !== 'ArrowUp' && key !== 'ArrowDown') return true;
    const selected = Number(this.selectedTime.peek());
    const times = this.timeSelectionViewModels.peek().map(({ dateTime }) => dateTime);
    const next =
      key === 'ArrowDown'
        ? times.find((time) => time.getTime() > selected)
        : times.findLast((time) => time.getTime() < selected);
    if (next) this.selectTime(next);
    this.scrollTimeSelection();
    return false;
  };

  readonly timeInputFocus = (_data: unknown, { target }: Event): void => {
    this.previousTimeInputText = this.timeInputText.peek();
    this.hadChoice = this.hasChoice;
    (target as HTMLInputElement).select();
  };

  readonly timeInputBlur = (): void => this.validateTimeInput();

  readonly timeInputKeyPress = (_data: unknown, { key, target }: KeyboardEvent): boolean => {
    if (key !== 'Enter') return true;
    (target as HTMLElement).blur();
    return false;
  };

  readonly timeInputKeyDown = (_data: unknown, { key, target }: KeyboardEvent): boolean => {
    if (key !== 'Escape') return true;
    this.timeInputText(this.previousTimeInputText);
    (target as HTMLElement).blur();
    this.hasChoice = this.hadChoice;
    return false;
  };

  validateTimeInput(): void {
    // The field also loses the focus when the dialog closes.
    if (!this.editing.peek()) return;
    const time = this.readTimeInput();
    this.timeInputValid(time != null);
    if (!time) return;
    if (time !== this.selectedTime.peek()) this.selectTime(time);
    this.scrollTimeSelection();
  }

  private readTimeInput(): Date | null {
    const text = this.timeInputText.peek() ?? '';
    const day = this.timeSelectionStartDateTime.peek() as Date;
    const selected = this.selectedTime.peek();
    // When the clocks go back an hour comes twice, and the operator has chosen one of the two.
    if (selected && text === timeText(selected) && startOfDay(selected).getTime() === day.getTime())
      return selected;
    const time = parseTimeOfDay(text);
    if (!time) return null;
    const date = new Date(day);
    date.setHours(time.hours, time.minutes, time.seconds);
    // When they go forward there is an hour that never comes.
    return date.getHours() === time.hours ? date : null;
  }

  private goToMonth(step: number): void {
    const start = this.dateSelectionStartDateTime.peek() as Date;
    this.showMonth(new Date(start.getFullYear(), start.getMonth() + step, 1));
  }

  private showMonth(date: Date): void {
    const [year, month] = [date.getFullYear(), date.getMonth()];
    const shown = this.dateSelectionStartDateTime.peek();
    if (shown?.getFullYear() === year && shown.getMonth() === month) return;
    this.dateSelectionStartDateTime(new Date(year, month, 1));
    const typeOf = (day: Date, index: number) => {
      if (index < 7) return Constants.DATE_TIME_DATE_SELECTION_CELL_TYPE_HEADER;
      return day.getMonth() === month
        ? Constants.DATE_TIME_DATE_SELECTION_CELL_TYPE_DATE
        : Constants.DATE_TIME_DATE_SELECTION_CELL_TYPE_PLACEHOLDER;
    };
    this.dateSelectionViewModels(
      calendarOf(date).map((day, index) => new DateSelectionViewModel(typeOf(day, index), day)),
    );
  }

  private showDay(date: Date): void {
    this.selectedDate(date);
    this.timeSelectionStartDateTime(date);
    this.showTimes();
  }

  /** The times of the day; of very many, those around the selected one. */
  private showTimes(): void {
    const times = timesOf(this.timeSelectionStartDateTime.peek() as Date, this.step);
    const next = times.findIndex((time) => time.getTime() >= Number(this.selectedTime.peek()));
    const start = Math.max(Math.min(next - MAX_TIMES / 2, times.length - MAX_TIMES), 0);
    const shown = times.slice(start, start + MAX_TIMES);
    this.timeSelectionViewModels(shown.map((time) => new TimeSelectionViewModel(time)));
  }

  /** Shows the entries next to the selected time. */
  private scrollTimeSelection(): void {
    const selected = Number(this.selectedTime.peek());
    const reach = (this.step * Constants.MILLSEC_IN_SEC) / 2;
    const times = this.timeSelectionViewModels.peek();
    const isAtEnd = !(selected > Number(times[0]?.dateTime) && selected < Number(times.at(-1)?.dateTime));
    if (times.length === MAX_TIMES && isAtEnd) this.showTimes();
    for (const { dateTime, scrollIntoView } of this.timeSelectionViewModels.peek()) {
      // The entry may have been there before, but out of view.
      scrollIntoView(false);
      scrollIntoView(Math.abs(dateTime.getTime() - selected) <= reach);
    }
  }

  /** Seconds between two entries of the list of times. */
  private get step(): number {
    const interval = this.dateTime.format.timeSelectionInterval.peek();
    return interval >= 1 ? interval : DEFAULT_STEP;
  }
}

function write(parameter: PointParamViewModel, value: number, displayValue: string): void {
  const { source, metaData } = parameter;
  const publish = (value: PointValue, text?: string | null) =>
    bus.publish(Constants.TOPIC_COMMAND_CUSTOM, {
      source,
      parameters: { customAction: Constants.TOPIC_CUSTOM_COMMAND_WRITEVALUE, value },
      metaData,
      displayValue: text ?? '',
      onCompleteCb: parameter.showWritten(value),
    } satisfies WriteValueCommandMessage);
  enterValue(parameter, value, displayValue, publish);
}

function dateTimeText(date: Date): string {
  const pattern = `${Constants.DATE_TIME_SHORT_DATE_FORMAT} ${Constants.DATE_TIME_SHORT_TIME_FORMAT}`;
  return SorvikTsLocalisation.instance.formatDate(date, pattern);
}
