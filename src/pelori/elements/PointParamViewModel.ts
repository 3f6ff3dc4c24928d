import ko from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { CommandConfig, type CommandData } from '#pelori/commands/CommandConfig.ts';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { WriteResult } from '#pelori/data/ServerDataProxy.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { PointParamViewModelBase } from './PointParamViewModelBase.ts';
import {
  assign,
  definePropertyGroup,
  flag,
  number,
  type PointValue,
  readTypedValue,
  type TypedValue,
  text,
  typedValue,
} from './PropertyGroup.ts';
import { type Entry, UndecidedEntries } from './UndecidedEntries.ts';
import { WrittenValue } from './WrittenValue.ts';

/** A cell of a table's update. Each group holds fields by name; numbers and truth values may come as texts. */
export interface CellData {
  source?: { value?: TypedValue | null; quality?: unknown; [field: string]: unknown } | null;
  format?: object | null;
  behavior?: object | null;
  command?: CommandData | null;
}

const Source = definePropertyGroup({
  dataRefPoint: text('', 'point'),
  dataRefParam: text('', 'param'),
  /** Bad, with a configuration error, and read-only. */
  quality: { default: 0x0204 as number },
  value: typedValue,
  /** The server's text for the value. */
  text: { default: null as string | null },
  /** The level that the operator needs for the command. */
  securityLevel: number(2),
  rangeLow: typedValue,
  rangeHigh: typedValue,
  alarm: number(null),
  /** Alarm word; 0 for no alarm. */
  mostImportantAlarm: number(0),
  status: number(null),
  units: text(null),
  /** One of `DataTypes`. */
  presentationType: number(null),
});

const Format = definePropertyGroup({
  indicateScanState: flag(true),
  indicateBadState: flag(false),
  indicateNaNState: flag(false),
  numericDisplayFormat: text('%.2f'),
  dateTimeFormat: number(4),
  dateFormat: number(0),
  timeFormat: number(0),
  durationFormat: number(1),
  timeFormatMSec: flag(false),
  /** A two-state value is shown and written inverted. */
  inverseLogic: flag(false),
  visibleRangeLow: number(null),
  visibleRangeHigh: number(null),
  /** Where bars start. */
  rangeOrigin: number(null),
  icon: text(null),
  fillColor: text(null),
  /** Separated by blanks. */
  styleClass: text(null),
  /** Position of a trend's first sample in the history. */
  parameterOffset: number(null),
  parameterOffsetCount: number(null),
  /** Seconds between two samples. */
  parameterOffsetInterval: number(null),
  autoScaleTrend: flag(false),
  /** The station's own data connection feeds the element. */
  fromGenericDataProvider: flag(false),
  label: text('...'),
  colorBreakpoints: text(null),
  /** For example "0:Stopped,1:Running". */
  stateMapping: text(null),
  isPointParam: flag(false),
  highlight: flag(false),
  /** Characters. */
  contentWidth: number(4),
  /** Seconds between two entries of a list of times. */
  timeSelectionInterval: number(900),
});

const Behavior = definePropertyGroup({
  enableFaceplate: flag(false),
  enablePopup: flag(false),
  /** A click on a read-only element leads to the parameter's view. */
  enableParameterView: flag(true),
  parameterLinkedViewName: text('ParameterTrend'),
  popupDisplayFile: text(''),
});

const MetaData = definePropertyGroup({
  label: text(''),
  /** Characters. */
  width: number(4),
  units: text(null),
  parentName: text('', 'name'),
  helpSummary: text(null),
  helpDetails: text(null),
});

/** What the commands of the station's context menu are about; what is left out stays. */
interface CurrentEquippointChangedMessage {
  equippoint?: string;
  equippointtitle?: string;
  param?: string;
  paramViewName?: string;
  command?: { parentContext?: NavigationContext | null };
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.EVENT_CURRENT_EQUIPPOINT_CHANGED]: CurrentEquippointChangedMessage;
  }
}

/** One parameter of a point: its value and quality, how to show it and what a click does. */
export class PointParamViewModel extends PointParamViewModelBase {
  /** Good, but there is no data for the operator. */
  static readonly QUALITY_HIDDEN = 0x1c0;

  /** From the column; no update changes it. */
  readonly metaData = new MetaData();
  readonly source = Object.assign(new Source(), {
    /** The type with which the server last sent a value of the parameter; empty when it sent none. */
    _types: { value: '' },
  });
  readonly format = new Format();
  readonly behavior = new Behavior();
  readonly command = new CommandConfig();

  /** The server's last quality word. The next one may leave out the security, which then stays as it was in this one. */
  private sentQuality = this.source.quality.peek();
  private isConcealed = false;
  /** Null when the value is the server's. */
  private written: WrittenValue | null = null;
  private writing?: ko.Observable<boolean>;
  private readonly undecided = new UndecidedEntries();

  constructor() {
    super();
    const check = this.commitChange;
    this.commitChange = (value, displayValue) =>
      this.undecided.isChecking ? check.call(this, value, displayValue) : this.enter(value, displayValue);
  }

  /** @param data a column, or a record with a `format` and a `behavior` of its own */
  override initialise(data?: object | null): void {
    const { format, behavior } = (data ?? {}) as { format?: object; behavior?: object };
    this.metaData.update(data);
    this.format.update(format);
    this.behavior.update(behavior);
  }

  override onDataUpdate(
    cell: CellData | null | undefined,
    parentContext: NavigationContext | null = null,
    isDataComplete = false,
  ): void {
    if (!cell) return;
    const { format, behavior, command } = cell;
    const source = this.written ? this.keepWritten(this.written, cell.source, isDataComplete) : cell.source;
    const { value } = source ?? {};
    const isRevealed = this.isConcealed && !isDataComplete && value != null;
    const quality = source?.quality ?? (isRevealed ? this.sentQuality : null);
    if (isRevealed || isDataComplete) this.isConcealed = false;
    const notifyAlways = isDataComplete && source != null;
    if (value?.type != null) this.source._types.value = ConvUtil.toString(value.type);
    else if (!this.isAbout(source, isDataComplete)) this.source._types.value = '';

    // The command comes first, so that whoever is notified of the data finds the one that belongs to it.
    if (isDataComplete) this.resetCommand();
    this.command.onDataUpdate(command, parentContext, command?.action ? this.source.securityLevel : null);

    if (quality != null) {
      this.sentQuality = IpsQualityUtils.processUnchangedSecurityInQuality(
        this.sentQuality,
        ConvUtil.toNumber(quality),
      );
      assign(this.source.quality, this.sentQuality, notifyAlways);
    } else if (isDataComplete) {
      assign(this.source.quality, PointParamViewModel.QUALITY_HIDDEN, notifyAlways);
    }
    if (value?.text != null) assign(this.source.text, ConvUtil.toString(value.text, null), notifyAlways);
    else if (isDataComplete) assign(this.source.text, null, notifyAlways);

    if (isDataComplete) {
      this.source.replace(source);
      this.format.replace(format);
      this.behavior.replace(behavior);
    } else {
      this.source.update(source);
      this.format.update(format);
      this.behavior.update(behavior);
    }
    // Some may not have heard of it yet.
    if (isRevealed) this.source.value.valueHasMutated();
  }

  override reset(): void {
    this.endWriting();
    this.source.reset();
    this.sentQuality = this.source.quality.peek();
    this.format.reset();
    this.behavior.reset();
    this.resetCommand();
  }

  override hide(): void {
    this.onDataUpdate({}, null, true);
  }

  conceal(): void {
    this.isConcealed = true;
    this.source.quality(PointParamViewModel.QUALITY_HIDDEN);
  }

  override primaryParameter(): PointParamViewModel {
    return this;
  }

  override dispose(): void {
    this.endWriting();
  }

  /** The value that is shown was entered here, and the server hasn't confirmed it yet. */
  get isWriting(): ko.Observable<boolean> {
    this.writing ??= ko.observable(false);
    return this.writing;
  }

  override isConfigured(): boolean {
    return this.source.dataRefPoint() !== '' && this.source.dataRefParam() !== '';
  }

  /**
   * Writes what the operator entered for the value as it is shown. Whatever is entered passes here: a subclass can check
   * it first, and call this for what may be written. One that does so later best gives a promise.
   */
  commitChange(newValue: PointValue, displayValue?: string | null): void {
    const entry = this.undecided.take(newValue);
    const reference = referenceTo(this.source);
    if (entry && entry.reference !== reference) {
      log.warn`PointParamViewModel::commitChange | ref ${entry.reference} | newValue ${newValue} | not written, since the element now shows ${reference}`;
      return;
    }
    if (entry?.write) entry.write(newValue, displayValue);
    else {
      const written = this.format.inverseLogic.peek() ? invert(newValue) : newValue;
      this.writeValue(written, displayValue, this.source._types.value);
    }
  }

  /** Has `commitChange` decide on a value, and gives its answer. The value may be written in a way of its own. */
  enter(value: PointValue, displayValue?: string | null, write?: Entry['write']): unknown {
    const entry = { value, reference: referenceTo(this.source), write };
    return this.undecided.check(entry, () => this.commitChange(value, displayValue));
  }

  /** The value is shown at once, and taken back when the server refuses it. */
  writeValue(value: PointValue, displayValue: string | null | undefined, valueType: string): void {
    ServerDataProvider.proxy().writePointData(
      this.source.dataRefPoint.peek(),
      this.source.dataRefParam.peek(),
      value,
      valueType,
      this.metaData.label.peek(),
      displayValue,
      this.units.peek() ?? '',
      this.showWritten(value),
    );
  }

  /** Shows a value that is on its way to the server. What this gives must hear the answer: a refusal takes it back. */
  showWritten(value: PointValue): (result: WriteResult | null | undefined) => void {
    const { source } = this;
    const reference = referenceTo(source);
    const confirmed = { value: source.value.peek(), text: source.text.peek() };
    this.written ??= new WrittenValue(confirmed, (shown, isWaiting) => {
      // An element may still show what was typed last.
      assign(source.text, shown.text, true);
      assign(source.value, shown.value);
      this.isWriting(isWaiting);
    });
    const answer = this.written.write(value);
    return (result) => {
      const status = ConvUtil.toNumber(result?.status, Constants.ERROR_STATE_VALID_STATE);
      const isAccepted = status === Constants.ERROR_STATE_VALID_STATE;
      if (!isAccepted) {
        log.warn`PointParamViewModel::commitChange | ref ${reference} | newValue ${value} | write failed, code ${status}`;
      }
      answer(status === Constants.ERROR_STATE_UNKNOWN_ERROR ? null : isAccepted);
    };
  }

  /** What a bar or an arrow needs to draw the value in its range. */
  get indicator(): object {
    const { source, format } = this;
    return {
      value: source.value,
      quality: source.quality,
      min: source.rangeLow,
      max: source.rangeHigh,
      visibleMin: format.visibleRangeLow,
      visibleMax: format.visibleRangeHigh,
      origin: format.rangeOrigin,
      indicateScanState: format.indicateScanState,
      indicateBadState: format.indicateBadState,
      indicateNaNState: format.indicateNaNState,
      fillColor: format.fillColor,
    };
  }

  protected override valueUnits(): string | null {
    return this.source.units();
  }

  protected override hasData(): boolean {
    return IpsQualityUtils.getQualityState(this.source.quality()) !== IpsQualityUtils.STATE_HIDDEN;
  }

  private resetCommand(): void {
    this.command.reset();
    // A new record: the previous command may still be under way with the old one.
    this.command.parameters = {};
  }

  /** The server's record, with the written value in the place of one that may be older. */
  private keepWritten(
    written: WrittenValue,
    source: CellData['source'],
    isDataComplete: boolean,
  ): typeof source {
    const { value } = source ?? {};
    // An update that leaves the next parameter's value out means the server's last.
    if (!this.isAbout(source, isDataComplete)) written.takeBack();
    else if (value === undefined && !isDataComplete) return source;
    else {
      const text = ConvUtil.toString(value?.text, isDataComplete ? null : written.told.text);
      if (written.keepsBack({ value: readTypedValue(value), text })) {
        const [data, text] = [this.source.value.peek(), this.source.text.peek()];
        return { ...source, value: { type: value?.type, data, text } as TypedValue };
      }
    }
    this.endWriting();
    return source;
  }

  /** Whether an update is about the parameter that the element shows, and not about the next one in its place. */
  private isAbout(source: CellData['source'], isDataComplete: boolean): boolean {
    const { point = source?.dataRefPoint, param = source?.dataRefParam } = source ?? {};
    if (!isDataComplete && point == null && param == null) return true;
    const { dataRefPoint, dataRefParam } = this.source;
    const isSame = (name: unknown, current: string) => (name ?? (isDataComplete ? '' : current)) === current;
    return isSame(point, dataRefPoint.peek()) && isSame(param, dataRefParam.peek());
  }

  private endWriting(): void {
    if (!this.written) return;
    this.written.end();
    this.written = null;
    this.isWriting(false);
  }
}

function referenceTo({ dataRefPoint, dataRefParam }: PointParamViewModel['source']): string {
  return `${dataRefPoint.peek()}.${dataRefParam.peek()}`;
}

function invert(value: PointValue): number {
  return ConvUtil.toNumber(value, Number.NaN) === 0 ? 1 : 0;
}
