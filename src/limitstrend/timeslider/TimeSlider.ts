import { pickGranularity } from '#chart/timeGranularities.ts';
import { calendarTimes } from '#chart/timeTicker.ts';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { repeatWhileHeld } from '#core/utils/repeatWhileHeld.ts';
import { trackDrag } from '#core/utils/trackDrag.ts';
import { addTo, fitScale, labelPattern, stepOf, type TimeRange, widen } from './timeScale.ts';

const SECOND = 1000;
/** Between the handles, in milliseconds. */
const SHORTEST_WINDOW = 5 * SECOND;
/** In pixels; a narrower bar would vanish between its handles. */
const NARROWEST_BAR = 24;
/** In pixels, for each pattern, in text of 12 px. */
const LABEL_WIDTH = { LTS: 88, 'll LT': 152, ll: 96 };

/** The owner hears of every change, and once more when the operator is done. */
export interface TimeSliderOwner {
  onChange(window: TimeRange): void;
  onFinish(): void;
}

/**
 * Shows a time window as a bar on a longer scale. The operator drags the bar or one of its ends, presses the track where the
 * window is to go, or steps it with the arrows.
 */
export class TimeSlider {
  private window: TimeRange;
  private scale: TimeRange;
  private wantedScale: TimeRange;
  private referenceDate: number | null = null;
  private trackWidth = 0;
  /** In pixels. */
  private textSize = 12;
  private readonly track = createElement('div', 'ts-track');
  private readonly bar = createElement('div', 'ts-bar');
  private readonly handles = [createHandle('From'), createHandle('To')] as const;
  private readonly referenceLine = createElement('div', 'timeslider-referenceline');
  private readonly labels = createElement('div', 'ts-labels');
  /** The exact window, on view while it is being moved. */
  private readonly value = createElement('div', 'ts-value');

  constructor(
    container: HTMLElement,
    from: number,
    to: number,
    private readonly owner: TimeSliderOwner,
  ) {
    this.window = [from, to];
    this.scale = widen(this.window);
    this.wantedScale = this.scale;
    const slider = createElement('div', 'ts-slider-container');
    this.track.append(this.bar, this.referenceLine, ...this.handles);
    slider.append(this.track, this.labels, this.value);
    container.classList.add('ts-container');
    container.append(this.createArrow('left', 'Earlier', -1), slider, this.createArrow('right', 'Later', 1));
    this.listen();
    // Ends with the track.
    new ResizeObserver(([entry]) => {
      this.trackWidth = entry?.contentRect.width ?? 0;
      this.textSize = Number.parseFloat(getComputedStyle(this.labels).fontSize);
      this.fitScale();
    }).observe(this.track);
  }

  /** The scale may become shorter, to leave the bar its width. A window without a second in it changes nothing. */
  setDateWindow(window: TimeRange, scale: TimeRange): void {
    if (Math.floor(window[0] / SECOND) >= Math.floor(window[1] / SECOND)) return;
    this.window = window;
    this.wantedScale = scale;
    this.fitScale();
  }

  /** Marks a date while the scale has it. */
  setReferenceLine(date: number | null): void {
    this.referenceDate = date;
    this.placeReferenceLine();
  }

  /** One step of the calendar earlier or later, also when the clocks change; the scale follows where it ends. */
  moveBar(direction: -1 | 1): void {
    const [count, unit] = stepOf(this.window);
    const [from, to] = this.window;
    const step = addTo(to, direction * count, unit) - to;
    const window: TimeRange = [from + step, to + step];
    if (window[0] < this.scale[0] || window[1] > this.scale[1]) {
      this.wantedScale = [this.scale[0] + step, this.scale[1] + step];
      this.window = window;
      this.fitScale();
    }
    this.change(window);
  }

  private listen(): void {
    const [from, to] = this.handles;
    const moveFrom = (time: number): TimeRange => {
      return [Math.min(Math.max(time, this.scale[0]), this.window[1] - SHORTEST_WINDOW), this.window[1]];
    };
    const moveTo = (time: number): TimeRange => {
      return [this.window[0], Math.max(Math.min(time, this.scale[1]), this.window[0] + SHORTEST_WINDOW)];
    };
    this.makeDraggable(from, moveFrom);
    this.makeDraggable(to, moveTo);
    this.makeDraggable(this.bar, (time) => this.startWindowAt(time));
    this.takeKeys(from, (count, unit) => moveFrom(addTo(this.window[0], count, unit)));
    this.takeKeys(to, (count, unit) => moveTo(addTo(this.window[1], count, unit)));
    this.track.addEventListener('click', ({ target, offsetX }) => {
      if (target !== this.track) return;
      const [start, end] = this.window;
      this.change(this.startWindowAt(this.toTime(offsetX) - (end - start) / 2));
      this.owner.onFinish();
    });
  }

  private makeDraggable(element: HTMLElement, move: (time: number) => TimeRange): void {
    trackDrag(element, {
      bounds: () => ({ left: 0, top: 0, right: this.trackWidth, bottom: 0 }),
      onDrag: (phase, { left }) => {
        if (phase === 'move') this.change(move(this.toTime(left)));
        else if (phase === 'stop') this.owner.onFinish();
      },
    });
  }

  private takeKeys(handle: HTMLElement, move: (...step: ReturnType<typeof stepOf>) => TimeRange): void {
    let isMoving = false;
    const finish = () => {
      if (isMoving) this.owner.onFinish();
      isMoving = false;
    };
    handle.addEventListener('keydown', (event) => {
      const direction = { ArrowLeft: -1, ArrowDown: -1, ArrowRight: 1, ArrowUp: 1 }[event.key];
      if (!direction) return;
      event.preventDefault();
      const [count, unit] = stepOf(this.window);
      isMoving = true;
      this.change(move(direction * count, unit));
    });
    handle.addEventListener('keyup', finish);
    handle.addEventListener('blur', finish);
  }

  /** The window as long as it is, within the scale. */
  private startWindowAt(time: number): TimeRange {
    const length = this.window[1] - this.window[0];
    const start = Math.max(this.scale[0], Math.min(time, this.scale[1] - length));
    return [start, start + length];
  }

  private change(window: TimeRange): void {
    this.window = window;
    this.placeWindow();
    this.owner.onChange(window);
  }

  /** In whole seconds. */
  private toTime(left: number): number {
    const [start, end] = this.scale;
    return Math.floor((start + (left / this.trackWidth) * (end - start)) / SECOND) * SECOND;
  }

  private toPercent(time: number): string {
    const [start, end] = this.scale;
    return `${(100 * (time - start)) / (end - start)}%`;
  }

  // What is on view

  private fitScale(): void {
    if (this.trackWidth === 0) return;
    this.scale = fitScale(this.window, this.wantedScale, Math.min(NARROWEST_BAR / this.trackWidth, 1));
    this.placeWindow();
    this.placeReferenceLine();
    this.placeLabels();
  }

  private placeWindow(): void {
    const [start, end] = this.scale;
    const texts = this.window.map((time) => this.format(time));
    for (const [index, handle] of this.handles.entries()) {
      const time = this.window[index] as number;
      handle.style.left = this.toPercent(time);
      handle.ariaValueMin = String(start);
      handle.ariaValueMax = String(end);
      handle.ariaValueNow = String(time);
      handle.ariaValueText = texts[index] as string;
    }
    this.bar.style.left = this.toPercent(this.window[0]);
    this.bar.style.width = `${(100 * (this.window[1] - this.window[0])) / (end - start)}%`;
    this.value.textContent = texts.join(' – ');
  }

  private placeReferenceLine(): void {
    const { referenceDate: date, scale } = this;
    this.referenceLine.hidden = date === null || date < scale[0] || date > scale[1];
    if (date !== null) this.referenceLine.style.left = this.toPercent(date);
  }

  /** At round times, as many as fit. */
  private placeLabels(): void {
    const [start, end] = this.scale;
    const width = (LABEL_WIDTH[labelPattern(this.scale)] * this.textSize) / 12;
    const granularity = pickGranularity(start, end, this.trackWidth, width);
    const margin = ((end - start) * width) / 2 / this.trackWidth;
    const times = granularity < 0 ? [] : calendarTimes(start + margin, end - margin, granularity);
    for (const [index, time] of times.entries()) {
      const label = this.labels.children[index] ?? this.labels.appendChild(document.createElement('span'));
      const text = this.format(time);
      if (label.textContent !== text) label.textContent = text;
      (label as HTMLElement).style.left = this.toPercent(time);
    }
    while (this.labels.children.length > times.length) this.labels.lastElementChild?.remove();
  }

  private format(time: number): string {
    return SorvikTsLocalisation.instance.formatDate(time, labelPattern(this.scale));
  }

  private createArrow(side: 'left' | 'right', title: string, direction: -1 | 1): HTMLElement {
    const arrow = createElement('button', `ts-arrow ts-arrow-${side}`);
    arrow.title = title;
    arrow.setAttribute('aria-label', title);
    repeatWhileHeld(
      arrow,
      () => this.moveBar(direction),
      () => this.owner.onFinish(),
    );
    const holder = createElement('div', 'ts-arrow-container');
    holder.append(arrow);
    return holder;
  }
}

function createHandle(label: string): HTMLElement {
  const handle = createElement('div', 'ts-handle');
  handle.role = 'slider';
  handle.tabIndex = 0;
  handle.ariaLabel = label;
  return handle;
}

function createElement(name: 'div' | 'button', className: string): HTMLElement {
  const element = document.createElement(name);
  element.className = className;
  return element;
}
