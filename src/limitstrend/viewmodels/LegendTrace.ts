import ko from 'knockout';
import type { EditedObservable } from '#limitstrend/bindings/TextEditOvelkoBindingHandler.ts';
import { PriorityEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import type { DecodedAlarm } from './AlarmUtils.ts';
import type { LimitsTrendLegendViewModel } from './LimitsTrendLegendViewModel.ts';
import type { MenuEntry } from './MenuEntry.ts';

/** Fields are absent where the plot has no such thing; a value is null while it is bad. */
export interface LegendCurrentValue {
  value?: number | null;
  alarm?: DecodedAlarm | null;
  /** The target range. */
  low?: number | null;
  high?: number | null;
}

const ALARM_ICONS: Readonly<Record<number, string>> = {
  [PriorityEnum.Low]: 'alarm-low',
  [PriorityEnum.High]: 'alarm-high',
  [PriorityEnum.Urgent]: 'alarm-urgent',
  [PriorityEnum.Critical]: 'alarm-critical',
};

/** The legend's row of one value plot. What the operator changes in it goes to the plot. */
export class LegendTrace {
  readonly traceId: number;
  /** Whether the plot has a point and a parameter; only then has it values. */
  valid = false;
  readonly selected = ko.observable(false);
  readonly visible = ko.observable(false);
  readonly color = ko.observable<string | null>(null);
  /** A text while it comes from the operator. */
  readonly scaleLow = this.observeScaleEnd(true);
  readonly scaleHigh = this.observeScaleEnd(false);
  readonly point = ko.observable<string | null>(null);
  readonly param = ko.observable<string | null>(null);
  readonly units = ko.observable<string | null>(null);
  readonly description = ko.observable<string | null>(null);
  readonly targetRangeName = ko.observable<string | null>(null);
  /** At the reference line: undefined without one, null where the plot has no value. */
  readonly referenceValue = ko.observable<number | null | undefined>();
  readonly currentValue = ko.observable<LegendCurrentValue>({});
  readonly availableParams = ko.observableArray<MenuEntry>();
  /** Frames the current value: the alarm's colour or, without an alarm, that of a value outside its target range. */
  readonly limitColor = ko.pureComputed(() => this.getLimitColor());
  /** Class of the symbol that tells the same without colour. */
  readonly limitIcon = ko.pureComputed(() =>
    this.activeAlarm ? ALARM_ICONS[this.activeAlarm.priority] : this.exceedance,
  );
  readonly alarmColor = ko.pureComputed(() =>
    this.viewModel.getAlarmColor(this.activeAlarm?.priority ?? null),
  );
  readonly toggleClicks = { single: this.onSelectionToggled, double: this.onPointNavigation };
  /** For cells with something to edit: a click there selects the plot, but never deselects it. */
  readonly selectClicks = { single: this.onSelected, double: this.onPointNavigation };
  private readonly isReadOnly = ko.observable(false);

  constructor(
    private readonly viewModel: LimitsTrendLegendViewModel,
    plot: LimitsTrendTraceData,
  ) {
    this.traceId = plot.id;
    // A value that stays the same touches nothing on the page.
    this.currentValue.equalityComparer = isSameValue;
    this.update(plot);
    this.sendChanges();
  }

  get rowNr(): number {
    return this.traceId + 1;
  }

  get pointAndParamReadOnly(): boolean {
    return this.isReadOnly();
  }

  update(plot: LimitsTrendTraceData): void {
    const valid = Boolean(plot.point && plot.param);
    this.valid = valid;
    this.isReadOnly(plot.pointAndParamReadOnly);
    this.selected(plot.selected);
    this.visible(plot.visible);
    this.color(plot.color || 'transparent');
    this.point(plot.point || null);
    this.param(plot.param || null);
    this.description(plot.description || null);
    this.units((valid && plot.units) || null);
    this.targetRangeName((valid && plot.limitName) || null);
    this.setScale(this.viewModel.getScale(plot));
    if (!valid || !plot.visible) this.currentValue({});
  }

  setScale([low, high]: TrendRange): void {
    this.scaleLow(this.valid ? low : null);
    this.scaleHigh(this.valid ? high : null);
  }

  // What the operator does

  onSelected(): void {
    if (this.valid && this.visible()) this.viewModel.onSelectionChanged(this.traceId, false);
  }

  onSelectionToggled(): void {
    if (this.valid && this.visible()) this.viewModel.onSelectionChanged(this.traceId, true);
  }

  onPointNavigation(): void {
    this.viewModel.navigateToPointDetail(this.point());
  }

  onTraceColorClicked(_row: LegendTrace, event: Event): void {
    const icon = (event.currentTarget ?? event.target) as Element;
    const { left, top, height } = icon.getBoundingClientRect();
    const x = left + globalThis.scrollX;
    const y = top + globalThis.scrollY + height + 2;
    this.viewModel.colorPicker.show(this.color() ?? '', x, y, height + 4, (color) => this.color(color));
  }

  onTraceVisibleClicked(): void {
    this.visible(!this.visible());
  }

  /** Opens the host's dialog once the click is over. The focus waits in the editor beside the button. */
  onTracePointButtonClicked(_row: LegendTrace, event: Event): void {
    setTimeout(() =>
      this.viewModel.pointBrowser.show((name) => {
        if (name) this.point(name);
      }),
    );
    const button = (event.currentTarget ?? event.target) as Element;
    button.parentElement?.querySelector<HTMLElement>('.edit')?.focus();
  }

  setParamsList(): void {
    if (this.availableParams().length === 0) this.viewModel.setAvailableParamsToLegendTrace(this);
  }

  onParamSelected(_row: LegendTrace, _event: Event, entry?: MenuEntry): void {
    if (entry) this.param(entry.label);
  }

  /** A page's own legend hands it to the station, which calls it without the row. */
  readonly onParamSelectedViaId = (id: number): void => {
    const entry = this.availableParams().find((param) => param.id === id);
    if (entry) this.param(entry.label);
  };

  private observeScaleEnd(isLow: boolean): EditedObservable<number | string | null> {
    const refuse = (text: string) => this.viewModel.refuseScaleEnd(this.traceId, text, isLow);
    return Object.assign(ko.observable<number | string | null>(null), { refuse });
  }

  private sendChanges(): void {
    const { traceId, viewModel } = this;
    this.visible.subscribe((visible) => {
      if (!visible) viewModel.onSelectTrace(traceId, false);
      viewModel.onTraceVisibilityChanged(traceId, visible);
    });
    this.color.subscribe((color) => viewModel.onTraceColorChanged(traceId, color));
    this.point.subscribe((point) => {
      viewModel.onTracePointChanged(traceId, point?.trim() || null);
      this.availableParams([]);
    });
    this.param.subscribe((param) => {
      if (viewModel.onTraceParamChanged(traceId, param?.trim() || null)) {
        viewModel.setAvailableParamsToLegendTrace(this);
      }
    });
    this.scaleLow.subscribe((low) => viewModel.onTraceScaleChanged(traceId, low, null));
    this.scaleHigh.subscribe((high) => viewModel.onTraceScaleChanged(traceId, null, high));
  }

  private get activeAlarm(): DecodedAlarm | null {
    const { alarm } = this.currentValue();
    return this.visible() && alarm?.isInAlarm && alarm.priority > PriorityEnum.Journal ? alarm : null;
  }

  private get exceedance(): 'above-range' | 'below-range' | null {
    const { value, low, high } = this.currentValue();
    if (!this.visible() || value == null) return null;
    if (low != null && value < low) return 'below-range';
    return high != null && value > high ? 'above-range' : null;
  }

  private getLimitColor(): string | null {
    const alarm = this.activeAlarm;
    if (!alarm) return this.exceedance ? this.viewModel.getExceedanceColor() : 'transparent';
    const isDark = !alarm.isAcknowledged && !this.viewModel.blinkOn();
    return isDark ? 'transparent' : this.viewModel.getAlarmColor(alarm.priority);
  }
}

function isSameValue(one: LegendCurrentValue | undefined, other: LegendCurrentValue | undefined): boolean {
  const fields = ({ value, low, high, alarm }: LegendCurrentValue = {}) => [
    value,
    low,
    high,
    alarm?.priority,
    alarm?.isInAlarm,
    alarm?.isAcknowledged,
  ];
  const others = fields(other);
  return fields(one).every((field, index) => Object.is(field, others[index]));
}
