import { Signal } from '#core/utils/Signal.ts';
import type { AnnotationCollectionData } from './AnnotationCollectionData.ts';
import type { FlagPole, FlagPoleType } from './FlagPole.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { TrendConstants } from './TrendConstants.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

export interface AnnotationState {
  id: string;
  y: number | null;
  date: number | null;
  title: string | null;
  text: string | null;
  expanded: boolean;
  showDetails: boolean;
  width: number | null;
  height: number | null;
  createdBy: string;
  lastModifiedBy: string;
  colorNumber: number;
}

/** A note that a user has placed on the plot. */
export class AnnotationData implements FlagPole, IPersistConfiguration {
  readonly positionChanged = new Signal<[date: number | null, y: number | null]>();
  expanded = true;
  showDetails = false;
  /** Size of the flag in pixels. */
  width: number | null = null;
  height: number | null = null;

  private _date: number | null = null;
  private _y: number | null = null;
  private _title: string | null = null;
  private _text: string | null = null;
  private _colorNumber: number = TrendConstants.DefaultAnnotationColor;
  private _createdBy: string;
  private _lastModifiedBy: string;
  private readonly log = trendLog(this.logger);

  constructor(
    private readonly collection: AnnotationCollectionData,
    private readonly logger: TrendLogger,
    readonly id: string,
  ) {
    this._createdBy = collection.username;
    this._lastModifiedBy = collection.username;
  }

  get date(): number | null {
    return this._date;
  }

  set date(date: number | null) {
    if (date === this._date) return;
    this._date = date;
    this.firePositionChanged();
  }

  get y(): number | null {
    return this._y;
  }

  set y(y: number | null) {
    if (y === this._y) return;
    this._y = y;
    this.firePositionChanged();
  }

  get poleType(): FlagPoleType {
    return this.collection.poleType;
  }

  delete(): void {
    this.collection.remove(this.id);
  }

  get title(): string | null {
    return this._title;
  }

  set title(title: string | null) {
    if (title === this._title) return;
    this._title = title;
    this.setLastModifiedBy(this.collection.username);
  }

  get text(): string | null {
    return this._text;
  }

  set text(text: string | null) {
    if (text === this._text) return;
    this._text = text;
    this.setLastModifiedBy(this.collection.username);
  }

  get createdBy(): string {
    return this._createdBy;
  }

  setCreatedBy(name: string): void {
    this._createdBy = name;
  }

  get lastModifiedBy(): string {
    return this._lastModifiedBy;
  }

  setLastModifiedBy(name: string): void {
    this._lastModifiedBy = name;
  }

  get colorNumber(): number {
    return this._colorNumber;
  }

  set colorNumber(colorNumber: number) {
    if (colorNumber === this._colorNumber) return;
    const count = TrendConstants.NumberOfAnnotationColors;
    if (!(colorNumber >= 0 && colorNumber < count)) {
      this.log
        .error`Value of ${colorNumber} passed is not within the acceptable annotation color range of 0-${count - 1}`;
      return;
    }
    this._colorNumber = colorNumber;
    this.setLastModifiedBy(this.collection.username);
  }

  firePositionChanged(): void {
    this.positionChanged.dispatch(this._date, this._y);
  }

  loadConfiguration(state: AnnotationState): void {
    this.y = state.y;
    this.date = state.date;
    this.title = state.title;
    this.text = state.text;
    this.expanded = state.expanded;
    this.showDetails = state.showDetails;
    this.width = state.width;
    this.height = state.height;
    this.colorNumber = state.colorNumber;
    this.setCreatedBy(state.createdBy);
    this.setLastModifiedBy(state.lastModifiedBy);
  }

  saveConfiguration(): AnnotationState {
    return {
      id: this.id,
      y: this._y,
      date: this._date,
      title: this._title,
      text: this._text,
      expanded: this.expanded,
      showDetails: this.showDetails,
      width: this.width,
      height: this.height,
      createdBy: this._createdBy,
      lastModifiedBy: this._lastModifiedBy,
      colorNumber: this._colorNumber,
    };
  }

  get persistName(): string {
    return this.id;
  }
}
