/*
 * Simulates the data source of a limits trend, with values computed from time alone, so that
 * history, live samples and repeated requests agree. The trend's requests arrive as property
 * writes and method calls; they are noted, applied to `settings` or `plots`, and where a reply is
 * due, `answer` collects the messages and hands them to `deliver`. Live samples from `tick` and
 * `pass` skip `deliver` and go straight to the trend. `attach` has to come first, because it sets
 * the receiver that messages are sent to. Times are milliseconds inside, seconds for the curves
 * and OLE dates at the border to the trend.
 */
import type {
  PlotDataArguments,
  RuntimeDataArray,
  TrendDataArguments,
  TrendDataBinding,
  TrendDataObject,
  TrendDataReceiver,
} from '#limitstrend/bridge/TrendDataObject.ts';
import {
  AxisRangeEditingPositionEnum,
  DAY_IN_MILLISEC,
  PriorityEnum,
  RuntimeFlagsEnum,
  TraceFlagEnum,
  TraceTypeProtocolEnum,
  TrendFlagEnum,
  TrendPersistTypeEnum,
  TrendQueryPacketType,
  TrendQueryType,
  TrendTypeEnum,
  ViewFlagEnum,
} from '#limitstrend/models/LimitsTrendConstants.ts';

type Range = [low: number, high: number];
/**
 * Takes seconds since 1970, not milliseconds. Null means that there is no value at that time.
 */
type Curve = (seconds: number) => number | null;

interface Plot {
  id: number;
  type: number;
  /** The value plot of a limit. */
  ref: number;
  point: string;
  param: string;
  description: string;
  units: string;
  /**
   * The whole span of the point, which counts as 0 to 100 when the trend works in percent.
   */
  range: Range;
  /**
   * The part of the range on display. It is kept in the point's own units in percent mode too;
   * `sendPlot` and `PlotRequestChangeRange` convert at the border.
   */
  scale: Range;
  /** Red is the lowest byte. */
  color: number;
  enabled: boolean;
  value: Curve;
}

const { Aim, LimitLow, LimitHigh, StandardLimit, AdvancedLimit } = TraceTypeProtocolEnum;

/** Where the target range of each value plot lies, low and high; the other limits follow from it. */
const TARGETS: readonly (Curve[] | null)[] = [
  [(t) => (t % 7200 < 3600 ? 54 : 58), (t) => (t % 7200 < 3600 ? 68 : 72)],
  [() => 1.6, () => 2.1],
  null,
];

/**
 * The first argument is both the plot's id and its index in `TARGETS`, so the two lists must keep
 * the same order. These objects also serve `sourceOf` as templates and must stay unchanged.
 */
const VALUES = [
  valuePlot(0, 'TIC101', 'Reactor temperature', '°C', [0, 120], 0xd28f3f, (t) => 62 + 9 * Math.sin(t / 700)),
  valuePlot(1, 'PIC204', 'Column pressure', 'bar', [0, 4], 0x1f84c4, (t) => 1.8 + 0.35 * Math.sin(t / 1300)),
  // Fails for four minutes in every ninety.
  valuePlot(2, 'FI330', 'Feed flow', 'm³/h', [0, 400], 0x669e4d, (t) =>
    t % 5400 < 240 ? null : 240 + 55 * Math.sin(t / 2100),
  ),
];

/**
 * `sendSettings` flattens the pairs into all intervals followed by all averages: 5000, 60000,
 * 360000, 3600000, 0, 0, 1, 1.
 */
const INTERVALS: readonly [milliseconds: number, averages: number][] = [
  [5000, 0],
  [60_000, 0],
  [360_000, 1],
  [3_600_000, 1],
];

/**
 * The index is the period's id, so a new entry in the middle would renumber those after it. Entry
 * 0 is the one that `ChartRequestCustomTimePeriod` selects.
 */
const PERIODS: readonly [label: string, seconds: number][] = [
  ['Custom', 3600],
  ['20 Minutes', 1200],
  ['1 Hour', 3600],
  ['8 Hours', 28_800],
  ['1 Day', 86_400],
];

/**
 * Feeds a limits trend from a small plant that gives the same values for the same time. It does what the trend asks
 * of it and keeps every request in `calls`.
 */
export class TrendDataObjectDouble implements TrendDataObject {
  readonly calls: [member: string, ...args: unknown[]][] = [];
  /**
   * Every answer passes here, so that a test can hold it back, repeat or drop it. It tells what was true when it was asked
   * for; only current values are always the present ones.
   */
  deliver: (answer: () => void) => void = (answer) => answer();
  /** The plant's clock, in milliseconds since 1970. Samples lie on whole intervals. */
  now = Date.UTC(2024, 0, 15, 12);
  /**
   * Value plots are copied because `changePlot` writes into them and the templates are shared by
   * all instances. Sorting puts ids 0 to 2 before the limits, which start at 32; `sendPlots` takes
   * its first and last plot from this order.
   */
  readonly plots: Plot[] = VALUES.flatMap((plot) => [{ ...plot }, ...limitPlots(plot)]).sort(
    (a, b) => a.id - b.id,
  );
  /**
   * The window ends at `date` and holds `numSamples` samples, both ends included: 720 steps of 5
   * seconds make the hour of period 2. `date` copies the clock once, so whoever sets `now`
   * afterwards must set `date` as well.
   */
  readonly settings = {
    flags: TrendFlagEnum.Realtime | TrendFlagEnum.Multirange,
    scale: [0, 100] as Range,
    interval: 5000,
    numSamples: 721,
    date: this.now,
    periodId: 2,
    timeLocation: AxisRangeEditingPositionEnum.Right as number,
    currentTrace: 0,
    viewFlags: (ViewFlagEnum.LegendVisible | ViewFlagEnum.LegendPositionBottom) as number,
    persistType: TrendPersistTypeEnum.InTrendTable as TrendPersistTypeEnum,
    securityLevel: 0,
    zoom: [0, 1, 0, 1] as [number, number, number, number],
    legend: [25, 30] as [width: number, height: number],
  };
  private trend!: TrendDataReceiver;
  /**
   * Runs a message at once, except while `answer` has put a collector in its place.
   */
  private send: (message: () => void) => void = (message) => message();

  /** Makes this object the element's; do it before the element is initialised. */
  attach(element: object): void {
    const binding: TrendDataBinding = {
      Binding: { DataObjects: { Item: () => this } },
      // Settings, plots and history form a single answer, so a test that holds it back holds the
      // whole start.
      ResolveDelayedBinding: () => {
        this.note('ResolveDelayedBinding');
        this.answer(() => {
          this.sendSettings();
          this.sendPlots();
          this.sendHistory(this.enabledPlots, this.settings.numSamples, this.now);
        });
      },
    };
    // The element itself becomes the receiver. Its methods are looked up only when a message runs,
    // so they may be added after this call.
    this.trend = Object.assign(element, binding) as object as TrendDataReceiver;
  }

  /** Lets time pass up to the next sample. */
  tick(): void {
    // From 12,000 at an interval of 5000 this passes 3000, to 15,000. A clock that stands on a
    // sample moves a full interval.
    this.pass(this.newestSample + this.settings.interval - this.now);
  }

  /** Lets time pass, and sends each sample that is due. */
  pass(milliseconds: number): void {
    const end = this.now + milliseconds;
    // Starts from the last sample already due. With an interval of 5000, passing 10,000 from
    // 12,000 sends the samples at 15,000 and 20,000 and leaves the clock at 22,000.
    for (let date = this.newestSample; date + this.settings.interval <= end; ) {
      date += this.settings.interval;
      // The clock stands at the sample while it is sent, so a request that the trend makes in
      // response sees that time.
      this.now = date;
      // Only a live window moves along; a window on the past stays, though the samples are still
      // sent.
      if (this.settings.flags & TrendFlagEnum.Realtime) this.settings.date = date;
      this.sendSamples(RuntimeFlagsEnum.RealTimeUpdate, this.enabledPlots, [date]);
    }
    this.now = end;
    this.sendCurrentValues();
  }

  /** What the trend asked for since the last time, one line for each request. */
  takeCalls(): string[] {
    // Empties the array in place. An entry reads like `TimeLocation 1`; null and undefined
    // arguments leave an empty place.
    return this.calls.splice(0).map((call) => call.join(' '));
  }

  /**
   * The arguments are positional and are gathered right away; only the call waits. A held answer
   * therefore reports the settings of the moment at which it was made.
   */
  sendSettings(): void {
    const { settings } = this;
    const data: TrendDataArguments = [
      settings.flags,
      ...settings.scale,
      settings.interval,
      settings.numSamples,
      toOleDate(settings.date),
      settings.periodId,
      settings.timeLocation,
      settings.currentTrace,
      settings.viewFlags,
      settings.persistType,
      17,
      'Reactor 1',
      'Limits trend',
      TrendTypeEnum.LimitTrend,
      [],
      [...INTERVALS.map(([interval]) => interval), ...INTERVALS.map(([, averages]) => averages)],
      [...PERIODS.map(([label]) => label), ...PERIODS.map(([, seconds]) => seconds)],
      ...settings.zoom,
      settings.securityLevel,
      ...settings.legend,
      0,
      'Normal operation',
    ];
    this.send(() => this.trend.setTrendData(...data));
  }

  /**
   * Marks the first and the last plot, so the trend can tell where the series begins and ends. A
   * single plot would carry both marks.
   */
  sendPlots(): void {
    const { FirstTrace, LastTrace } = TraceFlagEnum;
    for (const [index, plot] of this.plots.entries()) {
      const isLast = index === this.plots.length - 1;
      this.sendPlot(plot, (index === 0 ? FirstTrace : 0) | (isLast ? LastTrace : 0));
    }
  }

  // Requests

  get Date(): number {
    return toOleDate(this.settings.date);
  }

  set Date(date: number) {
    this.note('Date', date);
    this.changeSettings(this.moveTo(date));
  }

  get Flags(): number {
    return this.settings.flags;
  }

  set Flags(flags: number) {
    this.note('Flags', flags);
    // Nonzero only if the flag goes from off to on. The window then jumps to the newest sample;
    // flags that keep the trend live leave its date alone.
    const turnsLive = flags & ~this.settings.flags & TrendFlagEnum.Realtime;
    this.changeSettings({ flags, ...(turnsLive && { date: this.newestSample }) });
  }

  get ViewInfo(): number {
    return this.settings.viewFlags;
  }

  /**
   * Stored without an answer, as are the time location, the zoom and the legend's size; the next
   * settings message reports it.
   */
  set ViewInfo(viewFlags: number) {
    this.note('ViewInfo', viewFlags);
    this.settings.viewFlags = viewFlags;
  }

  get TimeLocation(): number {
    return this.settings.timeLocation;
  }

  set TimeLocation(position: number) {
    this.note('TimeLocation', position);
    this.settings.timeLocation = position;
  }

  /**
   * A negative date keeps the window's end and flags. Otherwise `moveTo` supplies both. The bias
   * is only recorded.
   */
  ChartRequestCustomTimePeriod(position: number, date: number, bias: number, numSamples: number): void {
    this.note('ChartRequestCustomTimePeriod', position, date, bias, numSamples);
    this.changeSettings({ periodId: 0, numSamples, ...(date >= 0 && this.moveTo(date)) });
  }

  ChartRequestChangeTimePeriod(periodId: number, flags: number, date: number, bias: number): void {
    this.note('ChartRequestChangeTimePeriod', periodId, flags, date, bias);
    const seconds = PERIODS[periodId]?.[1] ?? 0;
    // Both ends of the period are samples, hence the one extra: 20 minutes at 5000 give 241. An
    // unknown period counts as 0 seconds and gives 1.
    const numSamples = Math.round((seconds * 1000) / this.settings.interval) + 1;
    this.changeSettings({ periodId, flags, numSamples, ...(date && { date: fromOleDate(date) }) });
  }

  ChartRequestChangeSampleInterval(interval: number, flags: number, date: number, bias: number): void {
    this.note('ChartRequestChangeSampleInterval', interval, flags, date, bias);
    // The length must be taken before the interval changes, since it is what stays the same. An
    // hour of 721 samples at 5000 becomes 61 at 60,000.
    const period = this.settings.interval * (this.settings.numSamples - 1);
    const numSamples = Math.round(period / interval) + 1;
    this.changeSettings({ interval, flags, numSamples, ...(date && { date: fromOleDate(date) }) });
  }

  /**
   * Trace -1 asks for all enabled plots, and date 0 for the samples up to now. A disabled plot
   * gets no history, but the current values still follow.
   */
  ChartRequestRuntimeData(traceId: number, numSamples: number, date: number): void {
    this.note('ChartRequestRuntimeData', traceId, numSamples, date);
    const plots = this.enabledPlots.filter(({ id }) => traceId === -1 || id === traceId);
    // Remembers the interval of the request. If another one is set before delivery, the samples
    // would lie on the wrong grid, so the answer is dropped.
    const { interval } = this.settings;
    this.answer(
      () => this.sendHistory(plots, numSamples, date ? fromOleDate(date) : this.now),
      () => interval === this.settings.interval,
    );
  }

  /**
   * The plot keeps its id, colour, parameter and enabled state; the rest comes from the new point,
   * with its scale back at the full range.
   */
  PlotRequestChangePointName(traceId: number, point: string): void {
    this.note('PlotRequestChangePointName', traceId, point);
    this.changePlot(traceId, sourceOf(point));
  }

  PlotRequestChangeParamName(traceId: number, param: string): void {
    this.note('PlotRequestChangeParamName', traceId, param);
    this.changePlot(traceId, { param });
  }

  PlotRequestChangeColor(traceId: number, color: number): void {
    this.note('PlotRequestChangeColor', traceId, color);
    this.changePlot(traceId, { color });
  }

  PlotRequestChangeEnabled(traceId: number, enabled: number): void {
    this.note('PlotRequestChangeEnabled', traceId, enabled);
    this.changePlot(traceId, { enabled: enabled === 1 });
  }

  PlotRequestChangeRange(traceId: number, low: number, high: number): void {
    this.note('PlotRequestChangeRange', traceId, low, high);
    // In percent mode the limits arrive as percent of the plot's range: 25 to 75 on a range of 0
    // to 120 are stored as 30 to 90.
    const range = this.isPercent && this.plots.find(({ id }) => id === traceId)?.range;
    // Trace -1 means the common scale, which is stored as given and not answered.
    if (traceId === -1) this.settings.scale = [low, high];
    else this.changePlot(traceId, { scale: range ? fromPercent(range, [low, high]) : [low, high] });
  }

  /**
   * Replies depend on the arguments alone, so they go to `deliver` without being collected first.
   * Other query types are noted and get no reply.
   */
  ListQueryForChart(queryType: number, name: string): void {
    this.note('ListQueryForChart', queryType, name);
    const { First, Last } = TrendQueryPacketType;
    this.deliver(() => {
      if (queryType === TrendQueryType.ParameterNames) {
        this.trend.listQueryReply(queryType, `PV|SP|OP|MODE|${name}.DESC`);
      } else if (queryType === TrendQueryType.TrendNames) {
        // The names come in two packets, so the trend has to join them and wait for the one marked
        // as last.
        this.trend.listQueryReply(queryType, ['Reactor 1', 'Reactor 2'], 0, First);
        this.trend.listQueryReply(queryType, ['Boiler house'], 0, Last);
      } else if (queryType === TrendQueryType.TrendNumberForName) {
        // The number is the length of the name: 'Boiler house' gives 12, and both reactors give 9.
        this.trend.listQueryReply(queryType, null, name.length);
      }
    });
  }

  ChartRequestServerStateUpdateAndEcho(): void {
    this.note('ChartRequestServerStateUpdateAndEcho');
    this.answer(() => {
      this.sendSettings();
      this.sendPlots();
    });
  }

  ChartRequestPlotSelected(traceId: number, selected: number): void {
    this.note('ChartRequestPlotSelected', traceId, selected);
    this.settings.currentTrace = traceId;
    const { CurrentPlotSelected } = TrendFlagEnum;
    this.settings.flags = (this.settings.flags & ~CurrentPlotSelected) | (selected && CurrentPlotSelected);
  }

  /**
   * Changes no stored scale and sends nothing; plots sent from now on carry their scale in the new
   * form.
   */
  ChartRequestChangePercentMode(percent: number): void {
    this.note('ChartRequestChangePercentMode', percent);
    this.settings.flags = (this.settings.flags & ~TrendFlagEnum.Percent) | (percent && TrendFlagEnum.Percent);
  }

  ChartRequestSplitterPosition(width: number, height: number): void {
    this.note('ChartRequestSplitterPosition', width, height);
    this.settings.legend = [width, height];
  }

  OnZoomLevelChanged(...zoom: [number, number, number, number]): void {
    this.note('OnZoomLevelChanged', ...zoom);
    this.settings.zoom = zoom;
  }

  ChartRequestSave(...save: unknown[]): void {
    this.note('ChartRequestSave', ...save);
  }

  private note(member: string, ...args: unknown[]): void {
    this.calls.push([member, ...args]);
  }

  private get enabledPlots(): Plot[] {
    return this.plots.filter(({ enabled }) => enabled);
  }

  private get isPercent(): boolean {
    return (this.settings.flags & TrendFlagEnum.Percent) !== 0;
  }

  private get newestSample(): number {
    return this.sampleAt(this.now);
  }

  /**
   * Samples lie on multiples of the interval since 1970, so 12,345 at 5000 gives 10,000. A new
   * interval moves the whole grid.
   */
  private sampleAt(date: number): number {
    return Math.floor(date / this.settings.interval) * this.settings.interval;
  }

  /** Makes an answer of all that is sent meanwhile. One that no longer fits when it is delivered is dropped. */
  private answer(make: () => void, fits = () => true): void {
    const messages: (() => void)[] = [];
    const { send } = this;
    // While `make` runs, messages are stored instead of sent. Their contents are fixed here, not
    // at delivery.
    this.send = (message) => messages.push(message);
    make();
    this.send = send;
    // `send` is back to normal by now, so a message that sends something itself reaches the trend
    // directly. The list is kept, which lets a test deliver the answer twice.
    this.deliver(() => {
      if (fits()) for (const message of messages) message();
    });
  }

  /** A window ends at a sample; only one that ends at the newest is live. */
  private moveTo(oleDate: number): Pick<TrendDataObjectDouble['settings'], 'date' | 'flags'> {
    const date = this.sampleAt(fromOleDate(oleDate));
    const { flags, interval, numSamples } = this.settings;
    // A window that reaches into the future is live as long as it starts no later than now. An
    // hour's window ending in 30 minutes is live; one ending in two hours isn't.
    const isLive = date >= this.newestSample && date - interval * (numSamples - 1) <= this.now;
    const { Realtime } = TrendFlagEnum;
    return { date, flags: (flags & ~Realtime) | (isLive ? Realtime : 0) };
  }

  /**
   * Applies the change at once and answers with settings only; the trend has to ask for the
   * samples of the new window itself.
   */
  private changeSettings(settings: Partial<TrendDataObjectDouble['settings']>): void {
    Object.assign(this.settings, settings);
    this.answer(() => this.sendSettings());
  }

  /**
   * An unknown trace changes nothing and gets no answer. A known one is sent alone, without first
   * or last mark.
   */
  private changePlot(traceId: number, change: Partial<Plot>): void {
    const plot = this.plots.find(({ id }) => id === traceId);
    if (!plot) return;
    Object.assign(plot, change);
    this.answer(() => this.sendPlot(plot));
  }

  /**
   * Only the scale turns into percent; the range goes out in units. A scale of 1 to 3 on a range
   * of 0 to 4 is sent as 25 to 75.
   */
  private sendPlot(plot: Plot, seriesFlags = 0): void {
    const data: PlotDataArguments = [
      plot.id,
      plot.type,
      plot.ref,
      plot.point,
      plot.param,
      plot.description,
      plot.units,
      ...(this.isPercent ? toPercent(plot.range, plot.scale) : plot.scale),
      ...plot.range,
      0,
      0,
      TraceFlagEnum.Valid | (plot.enabled ? TraceFlagEnum.Enabled : 0) | seriesFlags,
      plot.color,
      null,
    ];
    this.send(() => this.trend.setPlotData(...data));
  }

  /** The trend may have dropped its current values with the samples of another window or plot, so they come again. */
  private sendHistory(plots: readonly Plot[], numSamples: number, end: number): void {
    // There are no samples beyond the clock, so a window that ends in the future is filled from
    // the newest one backwards.
    const newest = this.sampleAt(Math.min(end, this.now));
    const dates = Array.from({ length: numSamples }, (_, index) => newest - index * this.settings.interval);
    this.sendSamples(RuntimeFlagsEnum.LastDataPacket, plots, dates);
    // Wrapped in a message so that the values are read at delivery. Called directly, they would be
    // those of the time of the request.
    this.send(() => this.sendCurrentValues());
  }

  private sendCurrentValues(): void {
    const { CurrentValueUpdate, ContainsAlarmInformation } = RuntimeFlagsEnum;
    this.sendSamples(CurrentValueUpdate | ContainsAlarmInformation, this.enabledPlots, [this.now]);
  }

  /** The newest sample first. */
  private sendSamples(flags: number, plots: readonly Plot[], dates: readonly number[]): void {
    if (plots.length === 0) return;
    // Values lie plot by plot, each with all dates in turn: plot p at date d is at p *
    // dates.length + d. The alarms follow the same order.
    const values = plots.flatMap((plot) => dates.map((date) => plot.value(date / 1000)));
    const alarms = plots.flatMap((plot) => dates.map((date) => alarmWord(plot, date / 1000)));
    const data: RuntimeDataArray = [
      flags,
      plots.map(({ id }) => id),
      [[...dates, ...dates.map(() => 0)], values, alarms, alarms],
    ];
    this.send(() => {
      this.trend.dataValue = data;
    });
  }
}

function valuePlot(
  id: number,
  point: string,
  description: string,
  units: string,
  range: Range,
  color: number,
  value: Curve,
): Plot {
  const type = TraceTypeProtocolEnum.Value;
  const enabled = true;
  return {
    id,
    type,
    ref: id,
    point,
    param: 'PV',
    description,
    units,
    range,
    scale: range,
    color,
    enabled,
    value,
  };
}

/** Any point that isn't one of the first plots has a wave at a height of its own. */
function sourceOf(point: string): Partial<Plot> {
  // Looks in the templates rather than in `plots`, whose scales and points may have been changed
  // by requests.
  const known = VALUES.find((plot) => plot.point === point);
  if (known) {
    const { description, units, range, scale, value } = known;
    return { point, description, units, range, scale, value };
  }
  // The same name gives the same height, from 0 to 49, so the wave stays between 15 and 74, inside
  // the range. 'A' has code 65 and swings around 35.
  const height = [...point].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 50;
  const value: Curve = (t) => 20 + height + 5 * Math.sin(t / 900);
  return { point, description: point, units: '%', range: [0, 100], scale: [0, 100], value };
}

/** An aim line, the target range, and the standard and advanced limits around it. */
function limitPlots(plot: Plot): Plot[] {
  const [low, high] = TARGETS[plot.id] ?? [];
  if (!low || !high) return [];
  // Part 0 is the low end of the target and 1 the high end; others lie between or beyond. With a
  // target of 54 to 68, 0.5 gives 61, -0.5 gives 47 and 2 gives 82. The limits step whenever the
  // target does.
  const around = (part: number): Curve => {
    return (t) => (low(t) ?? 0) + part * ((high(t) ?? 0) - (low(t) ?? 0));
  };
  const limits: [type: number, name: string, part: number][] = [
    [Aim, 'Aim.Target', 0.5],
    [LimitLow, 'Normal.Target', 0],
    [LimitHigh, 'Normal.Target', 1],
    [LimitLow | StandardLimit, 'Low.Standard', -0.5],
    [LimitHigh | StandardLimit, 'High.Standard', 1.5],
    [LimitLow | AdvancedLimit, 'Low.Safe operation', -1],
    [LimitHigh | AdvancedLimit, 'High.Safe operation', 2],
  ];
  // Point, range, colour and `ref` come from the value plot, which ties the limit to it. Each plot
  // has a block of seven ids: 32 to 38 for plot 0, 39 to 45 for plot 1.
  return limits.map(([type, name, part], index) => ({
    ...plot,
    id: 32 + plot.id * limits.length + index,
    type,
    param: `$LIMITS.${name}`,
    value: around(part),
  }));
}

/** A high alarm, not yet acknowledged, above the target range. */
function alarmWord(plot: Plot, seconds: number): number {
  // Compares with the target at that very time: 70 on plot 0 is an alarm while the high end is 68,
  // but not in the next hour, when it is 72. Limit plots have no alarms, and a missing value
  // counts as 0.
  const high = plot.type === TraceTypeProtocolEnum.Value && TARGETS[plot.id]?.[1]?.(seconds);
  const isInAlarm = high && (plot.value(seconds) ?? 0) > high;
  return isInAlarm ? 0x400 | (PriorityEnum.High << 4) : 0;
}

function toPercent([bottom, top]: Range, scale: Range): Range {
  return scale.map((end) => (100 * (end - bottom)) / (top - bottom)) as Range;
}

/**
 * The inverse of `toPercent`; 25 percent of 0 to 400 is 100.
 */
function fromPercent([bottom, top]: Range, percent: Range): Range {
  return percent.map((end) => bottom + (end / 100) * (top - bottom)) as Range;
}

function toOleDate(time: number): number {
  return time / DAY_IN_MILLISEC + 25_569;
}

/**
 * Rounding removes the error of the day fraction. A result just below a sample would otherwise be
 * floored by `sampleAt` to the one before.
 */
function fromOleDate(date: number): number {
  return Math.round((date - 25_569) * DAY_IN_MILLISEC);
}
