import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { parseDateTime } from './parseDateTime.ts';

const DAYS_SHOWN = 42;
const MINUTES_BETWEEN_TIMES = 30;
const HOUR = 3_600_000;
/** In pixels, from the edges of the window. */
const MARGIN = 8;

/**
 * A calendar and a list of times that help to fill a text input. The input keeps the focus, so everything can be typed as
 * well, and whoever owns it decides when its text counts.
 */
export class DateTimePicker {
  /** To be put beside the input. */
  readonly element = document.createElement('div');
  private readonly month = document.createElement('span');
  private readonly days = document.createElement('div');
  private readonly times = document.createElement('div');
  private readonly today = document.createElement('button');
  /** The first of the month on view. */
  private firstDay = new Date();
  /** The last choice, which stands in while the input's text is no date and time. */
  private time = 0;
  private openedWith = 0;

  constructor(
    private readonly input: HTMLInputElement,
    private readonly localisation: SorvikTsLocalisation,
    private readonly format: string,
    /** Called after a day with false, since its time may follow, and after a time with true. */
    private readonly onChosen: (isComplete: boolean) => void,
  ) {
    const { element, month, days, times, today } = this;
    element.className = 'date-time-picker';
    element.popover = 'manual';
    const header = divOf('date-time-picker-header', [
      button('‹', () => this.turnMonth(-1), 'Previous month'),
      month,
      button('›', () => this.turnMonth(1), 'Next month'),
    ]);
    days.className = 'date-time-picker-days';
    times.className = 'date-time-picker-times';
    Object.assign(today, { type: 'button', tabIndex: -1, className: 'date-time-picker-today' });
    today.addEventListener('click', () => this.choose(this.onDay(new Date())));
    element.append(divOf('date-time-picker-calendar', [header, days, today]), times);
    element.addEventListener('mousedown', (event) => event.preventDefault());
    element.addEventListener('click', (event) => event.stopPropagation());
    input.addEventListener('input', () => this.showTime(this.value ?? this.time));
  }

  /** In milliseconds; null while the text is no date and time. */
  get value(): number | null {
    const time = parseDateTime(this.input.value, this.format, (time) => this.write(time));
    if (time === null) return null;
    // When the clocks are set back, an hour comes twice: the one nearer to the time that is changed is meant.
    const again = time + HOUR;
    const isNearer = Math.abs(again - this.openedWith) < Math.abs(time - this.openedWith);
    return isNearer && this.write(again) === this.write(time) ? again : time;
  }

  open(time: number): void {
    this.openedWith = time;
    const today = document.createElement('bdi');
    today.textContent = this.localisation.getLocalisedDateStringFromDate(Date.now());
    this.today.replaceChildren('Today - ', today);
    this.showTime(time);
    this.element.showPopover();
    const { width, height } = this.element.getBoundingClientRect();
    const { left, top, bottom } = this.input.getBoundingClientRect();
    const { style } = this.element;
    // On a phone it is in the middle, with what little room it leaves on both sides.
    const room = Math.max(0, innerWidth - width);
    const margin = Math.min(MARGIN, room / 2);
    style.left = `${Math.max(margin, Math.min(left, room - margin))}px`;
    style.top = `${top >= height ? top - height : Math.max(0, Math.min(bottom, innerHeight - height))}px`;
    this.times.querySelector('.selected')?.scrollIntoView({ block: 'center' });
  }

  close(): void {
    this.element.hidePopover();
  }

  private write(time: number): string {
    return this.localisation.getLocalisedDateTimeStringFromDate(time);
  }

  private choose(time: number, isComplete = false): void {
    this.input.value = this.write(time);
    this.showTime(time);
    this.onChosen(isComplete);
  }

  private turnMonth(months: number): void {
    this.firstDay.setMonth(this.firstDay.getMonth() + months);
    this.showDays();
  }

  private showTime(time: number): void {
    this.time = time;
    const date = new Date(time);
    this.firstDay = new Date(date.getFullYear(), date.getMonth(), 1);
    this.showDays();
    this.showTimes();
  }

  private showDays(): void {
    const { firstDay, localisation } = this;
    this.month.textContent = localisation.formatDate(firstDay, 'MMMM YYYY');
    const lead = (firstDay.getDay() - firstWeekday(localisation.culture) + 7) % 7;
    const cells = Array.from({ length: DAYS_SHOWN }, (_, index) => {
      const day = new Date(firstDay.getFullYear(), firstDay.getMonth(), 1 - lead + index);
      const cell = button(String(day.getDate()), () => this.choose(this.onDay(day)));
      cell.classList.toggle('other-month', day.getMonth() !== firstDay.getMonth());
      cell.classList.toggle('selected', day.toDateString() === new Date(this.time).toDateString());
      return cell;
    });
    const weekdays = cells.slice(0, 7).map((_, index) => {
      const name = document.createElement('span');
      name.textContent = localisation.formatDate(
        new Date(firstDay.getFullYear(), firstDay.getMonth(), 1 - lead + index),
        'dd',
      );
      return name;
    });
    this.days.replaceChildren(...weekdays, ...cells);
  }

  private showTimes(): void {
    const date = new Date(this.time);
    // By the clock: a day on which the clocks change has an hour more or less.
    const minutes = 60 * date.getHours() + date.getMinutes();
    const buttons = Array.from({ length: (24 * 60) / MINUTES_BETWEEN_TIMES }, (_, index) => {
      const start = index * MINUTES_BETWEEN_TIMES;
      const time = new Date(date).setHours(0, start, 0, 0);
      const text = this.localisation.getLocalisedShortTimeStringFromDate(time);
      const choice = button(text, () => this.choose(time, true));
      choice.classList.toggle('selected', start <= minutes && minutes < start + MINUTES_BETWEEN_TIMES);
      return choice;
    });
    this.times.replaceChildren(...buttons);
  }

  /** The chosen time of day on another day. */
  private onDay(day: Date): number {
    const time = new Date(this.value ?? this.time);
    return time.setFullYear(day.getFullYear(), day.getMonth(), day.getDate());
  }
}

/** The keyboard never reaches it: whoever types has the input. */
function button(text: string, onClick: () => void, title = ''): HTMLButtonElement {
  const element = document.createElement('button');
  Object.assign(element, { type: 'button', tabIndex: -1, textContent: text, title });
  element.addEventListener('click', onClick);
  return element;
}

function divOf(className: string, children: readonly Element[]): HTMLElement {
  const div = document.createElement('div');
  div.className = className;
  div.append(...children);
  return div;
}

/** 0 is Sunday. */
function firstWeekday(culture: string): number {
  const locale = new Intl.Locale(culture) as Intl.Locale & { getWeekInfo?(): { firstDay: number } };
  return (locale.getWeekInfo?.().firstDay ?? 1) % 7;
}
