/*
 * Reads a display's settings from two sources and writes them to the data model. Style rules are
 * read through a temporary element that takes on one class after another, with a table that names
 * the class, the property and the reader for each value; the JSON attribute is parsed as it is.
 * `loadAndApplyToDataModel` first loads both and then applies the styles before the JSON, so that
 * the JSON can overrule them. What neither source sets keeps the value that the model already has.
 * Errors are logged and not thrown, so a bad setting doesn't stop the trend.
 */
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { AxisData } from '#trend/models/AxisData.ts';
import { trendLog } from '#trend/models/trendLog.ts';

const asText = (text: string) => text;
/**
 * Drops the unit: "2px" gives 2. "auto" gives undefined, which later leaves the model's value
 * alone.
 */
const asNumber = (text: string) => {
  const number = Number.parseFloat(text);
  return Number.isNaN(number) ? undefined : number;
};
/**
 * Gives a boolean for any text, so "hidden" and "collapse" are both false and the model's grid
 * visibility is always replaced.
 */
const asVisibility = (text: string) => text === 'visible';

/** Each value with the class whose rules set it, the style property that carries it, and how it is read. */
const PROBES = {
  chartBackgroundColor: ['custom-prop-chart', 'background-color', asText],
  xAxisBackgroundColor: ['custom-prop-axis-x', 'background-color', asText],
  xAxisLineColor: ['custom-prop-axis-x', 'color', asText],
  xAxisLabelColor: ['custom-prop-axis-x-label', 'color', asText],
  xAxisTickLineColor: ['custom-prop-axis-x-tick', 'color', asText],
  xAxisTickSize: ['custom-prop-axis-x-tick', 'width', asNumber],
  yAxisBackgroundColor: ['custom-prop-axis-y', 'background-color', asText],
  yAxisLineColor: ['custom-prop-axis-y', 'color', asText],
  yAxisLabelColor: ['custom-prop-axis-y-label', 'color', asText],
  yAxisTickLineColor: ['custom-prop-axis-y-tick', 'color', asText],
  yAxisTickSize: ['custom-prop-axis-y-tick', 'width', asNumber],
  xGridLineColor: ['custom-prop-grid-x', 'color', asText],
  xGridLineWidth: ['custom-prop-grid-x', 'width', asNumber],
  xGridLineVisible: ['custom-prop-grid-x', 'visibility', asVisibility],
  yGridLineColor: ['custom-prop-grid-y', 'color', asText],
  yGridLineWidth: ['custom-prop-grid-y', 'width', asNumber],
  yGridLineVisible: ['custom-prop-grid-y', 'visibility', asVisibility],
  trendToolBarHeight: ['custom-prop-toolsbar-pane-trend', 'height', asNumber],
  timeConfigToolBarHeight: ['custom-prop-toolsbar-pane-time', 'height', asNumber],
  verticalScrollbarWidth: ['custom-prop-vertical-scrollbar', 'width', asNumber],
  targetRangeFillColor: ['custom-prop-target-range-shade', 'background-color', asText],
  nonSelectedTraceAlpha: ['custom-prop-non-selected-trace', 'opacity', asNumber],
  exceedanceShadingAlpha: ['custom-prop-exceedance-shading', 'opacity', asNumber],
  selectedTraceBorderWidth: ['custom-prop-selected-trace-border', 'width', asNumber],
  exceedanceBorderWidth: ['custom-prop-exceedance-border', 'width', asNumber],
  valueLineWidth: ['custom-prop-value-line', 'width', asNumber],
  limitLineColor: ['custom-prop-limit-line', 'color', asText],
  limitLineWidth: ['custom-prop-limit-line', 'width', asNumber],
  otherLimitLineColor: ['custom-prop-other-limit-line', 'color', asText],
  otherLimitLineWidth: ['custom-prop-other-limit-line', 'width', asNumber],
  aimLineColor: ['custom-prop-aim-line', 'color', asText],
  aimLineWidth: ['custom-prop-aim-line', 'width', asNumber],
} as const satisfies Record<string, readonly [string, string, (text: string) => unknown]>;

/** What the page's style rules say; a value that they leave open is absent. */
type CustomCssProperties = {
  /**
   * Takes each value's type from what its reader returns. A new row in the table gets its key here
   * by itself, but reaches the model only through a line in `applyCssPropertiesToDataModel`.
   */
  [Name in keyof typeof PROBES]?: ReturnType<(typeof PROBES)[Name][2]>;
};

/**
 * Nothing checks the parsed JSON, hence `unknown`: each use compares with true or false. The last
 * two keys are read for the value axis only.
 */
interface AxisProperties {
  visible?: unknown;
  labelVisible?: unknown;
  markerLabelsVisible?: unknown;
  inPlaceRangeEditingEnabled?: unknown;
  showScrollbar?: unknown;
}

/**
 * A width counts only as a number; the text "2" is passed over.
 */
interface GridLineProperties {
  visible?: unknown;
  width?: unknown;
  style?: unknown;
}

/** The JSON of `data-trendproperties`. Only true is true and only false is false; a key of null counts as missing. */
interface CustomDataProperties {
  title?: unknown;
  toolBars?: {
    title?: {
      visible?: unknown;
      showTraceLabelInSelectionDropdown?: unknown;
      showTraceDescriptionInSelectionDropdown?: unknown;
    } | null;
    xAxis?: { visible?: unknown; showTimeSlider?: unknown } | null;
  } | null;
  axes?: { x?: AxisProperties | null; y?: AxisProperties | null } | null;
  gridLines?: { x?: GridLineProperties | null; y?: GridLineProperties | null } | null;
  referenceLine?: {
    enabled?: unknown;
    snapToValue?: unknown;
    showTraceLabel?: unknown;
    showTraceDescription?: unknown;
    showTraceUnit?: unknown;
    width?: unknown;
  } | null;
  legend?: { columns?: { targetRange?: { visible?: unknown } | null } | null } | null;
  widensScales?: unknown;
  fontAndColorLocation?: unknown;
}

/** Lengths in pixels, drawn and blank in turn. */
const LINE_PATTERNS = new Map<unknown, number[]>([
  ['dashed', [7, 3]],
  ['dotted', [2, 2]],
  ['dash dot', [7, 2, 2, 2]],
  ['dash dot dot', [7, 2, 2, 2, 2, 2]],
]);

/** Height in pixels of a time toolbar that the display wants without a style rule for its height. */
const TIME_TOOLBAR_HEIGHT = 40;

/**
 * A display's settings for one trend: style rules for the classes above, and the JSON text of `data-trendproperties`,
 * which wins. Both are read once, before anything is built.
 */
export class LimitsTrendCustomProperties {
  private dataModel!: LimitsTrendDataModel;
  private trendEl!: HTMLElement;
  /**
   * Set only while the style rules are being read.
   */
  private inspectorEl: HTMLElement | null = null;
  /**
   * Kept after it has been applied, because `applyToolBars` needs the time toolbar's height from
   * it once more.
   */
  private customCssProperties: CustomCssProperties = {};
  /**
   * Null stands for a missing attribute, for text that can't be parsed and for a JSON of null; the
   * JSON step then changes nothing.
   */
  private customDataProperties: CustomDataProperties | null = null;
  private readonly log = trendLog(this.logger);

  constructor(private readonly logger: LimitsTrendLogger) {}

  initialize(dataModel: LimitsTrendDataModel, trendEl: HTMLElement): void {
    this.dataModel = dataModel;
    this.trendEl = trendEl;
  }

  /**
   * The order of the last two steps decides who wins: with a rule of 30 pixels and a title toolbar
   * that is not visible, the height is first 30 and then 0.
   */
  loadAndApplyToDataModel(): void {
    this.loadCssProperties();
    this.loadDataProperties();
    this.applyCssPropertiesToDataModel();
    this.applyDataPropertiesToDataModel();
  }

  loadCssProperties(): void {
    this.log.debug`LimitsTrendCustomProperties::loadCssProperties .. called`;
    try {
      this.addCssInspectorElement();
      // For a rule `width: 2px` on `custom-prop-grid-y`, the row `yGridLineWidth` reads "2px" and
      // stores 2. One element serves all rows in turn.
      this.customCssProperties = Object.fromEntries(
        Object.entries(PROBES).map(([name, [className, property, read]]) => {
          const text = this.getCssPropertyForClass(property, className);
          return [name, text === undefined ? undefined : read(text)];
        }),
      );
    } catch (error) {
      // Drops the values of an earlier load as well, so after an error the style step leaves the
      // model as it is.
      this.customCssProperties = {};
      this.log.error`LimitsTrendCustomProperties::loadCssProperties .. error: ${error}`;
    } finally {
      // Runs after an error too, so the helper element never stays in the trend.
      this.removeCssInspectorElement();
    }
  }

  loadDataProperties(): void {
    // Cleared first, so that a missing or broken attribute can't leave the settings of an earlier
    // load in force.
    this.customDataProperties = null;
    const text = this.trendEl.getAttribute('data-trendproperties');
    if (text === null) {
      if (!this.dataModel.systemTrend) {
        this.log
          .error`LimitsTrendCustomProperties::loadDataProperties .. can not read the data-trendproperties`;
      }
      return;
    }
    try {
      // Any valid JSON is taken, even a number or a text; reading keys from those gives undefined,
      // so they act like an object without keys.
      this.customDataProperties = JSON.parse(text);
    } catch (error) {
      this.log
        .error`LimitsTrendCustomProperties::loadDataProperties .. error while parsing the data-trendproperties: ${error}`;
    }
  }

  applyCssPropertiesToDataModel(): void {
    this.log.debug`LimitsTrendCustomProperties::applyCssPropertiesToDataModel .. called`;
    const { customCssProperties: css, dataModel } = this;
    const { xAxis, yAxis } = dataModel.axes;
    // Here and below a value of undefined is skipped, so the model keeps its own.
    assignPresent(dataModel.traceCanvas, { backgroundColor: css.chartBackgroundColor });
    assignPresent(xAxis, {
      backgroundColor: css.xAxisBackgroundColor,
      lineColor: css.xAxisLineColor,
      labelColor: css.xAxisLabelColor,
      tickLineColor: css.xAxisTickLineColor,
      tickLineLength: css.xAxisTickSize,
      gridLineColor: css.xGridLineColor,
      gridLineWidth: css.xGridLineWidth,
      gridLinesVisible: css.xGridLineVisible,
    });
    assignPresent(yAxis, {
      backgroundColor: css.yAxisBackgroundColor,
      lineColor: css.yAxisLineColor,
      labelColor: css.yAxisLabelColor,
      tickLineColor: css.yAxisTickLineColor,
      tickLineLength: css.yAxisTickSize,
      gridLineColor: css.yGridLineColor,
      gridLineWidth: css.yGridLineWidth,
      gridLinesVisible: css.yGridLineVisible,
    });
    assignPresent(dataModel.limitsTrendTrendLayout, {
      topToolBarHeight: css.trendToolBarHeight,
      bottomToolBarHeight: css.timeConfigToolBarHeight,
      verticalScrollbarWidth: css.verticalScrollbarWidth,
    });
    // Some names differ between the two sides, such as `valueLineWidth` and `defaultLineWidth`, so
    // the pairs are written out.
    assignPresent(dataModel.limitsTrendTraces, {
      targetRangeFillColor: css.targetRangeFillColor,
      selectedBorderWidth: css.selectedTraceBorderWidth,
      exceedanceBorderWidth: css.exceedanceBorderWidth,
      nonSelectedTracesAlpha: css.nonSelectedTraceAlpha,
      exceedanceShadingAlpha: css.exceedanceShadingAlpha,
      defaultLineWidth: css.valueLineWidth,
      aimLineWidth: css.aimLineWidth,
      aimLineColor: css.aimLineColor,
      limitLineWidth: css.limitLineWidth,
      limitLineColor: css.limitLineColor,
      otherLimitLineWidth: css.otherLimitLineWidth,
      otherLimitLineColor: css.otherLimitLineColor,
    });
  }

  applyDataPropertiesToDataModel(): void {
    const data = this.customDataProperties;
    if (data === null) return;
    this.log.debug`LimitsTrendCustomProperties::applyDataPropertiesToDataModel .. called`;
    // An error ends the remaining steps, but what has been applied before it stays in the model.
    try {
      const { axes, limitsLegend } = this.dataModel;
      // Other types become text: a title of 7 gives "7". A missing title or null leaves the
      // model's title.
      if (data.title != null) this.dataModel.trendTitle = String(data.title);
      // Unlike most keys, a missing one is written as well: it sets false.
      this.dataModel.widensScales = data.widensScales === true;
      this.applyToolBars(data.toolBars);
      this.applyAxes(data.axes);
      applyGridLines(axes.xAxis, data.gridLines?.x);
      applyGridLines(axes.yAxis, data.gridLines?.y);
      this.applyReferenceLine(data.referenceLine);
      // Has three outcomes: a missing key or null keeps the model's value, true shows the columns,
      // and anything else hides them, even the text "true".
      const showTargetRange = data.legend?.columns?.targetRange?.visible;
      if (showTargetRange != null) limitsLegend.showTargetRangeColumns = showTargetRange === true;
    } catch (error) {
      this.log.error`LimitsTrendCustomProperties::applyDataPropertiesToDataModel .. error: ${error}`;
    }
    this.applyDataFontAndColorPropertiesToDataModel();
  }

  /** Displays may announce fonts and colours of their own, for which there are no keys. */
  applyDataFontAndColorPropertiesToDataModel(): void {
    if (this.customDataProperties?.fontAndColorLocation === 'inline') {
      this.log.debug`LimitsTrendCustomProperties::applyDataFontAndColorPropertiesToDataModel .. called`;
    }
  }

  getCssPropertyForClass(property: string, className: string): string | undefined {
    // The cast relies on `addCssInspectorElement` having run, which `loadCssProperties` sees to.
    const element = this.inspectorEl as HTMLElement;
    // An unchanged class keeps the styles that have been computed.
    if (element.className !== className) element.className = className;
    return this.getCssPropertyForElement(property, element);
  }

  getCssPropertyForElement(property: string, element: Element): string | undefined {
    try {
      // Gives the computed value, so lengths come in pixels and colours in resolved form. A text
      // colour without a rule is inherited from the trend and not empty.
      return getComputedStyle(element).getPropertyValue(property);
    } catch (error) {
      this.log.error`LimitsTrendCustomProperties::getCssPropertyForElement .. error: ${error}`;
      return undefined;
    }
  }

  /** Inside the trend, so that rules for it and for what is in it apply. */
  addCssInspectorElement(): void {
    // A second call keeps the element that is there, so no more than one is in the trend at a
    // time.
    if (this.inspectorEl) return;
    this.inspectorEl = document.createElement('div');
    // Besides hiding it, this keeps `auto` as the computed width and height. In a laid-out element
    // the browser would report the measured pixels, and a size without a rule would look like a
    // set one.
    this.inspectorEl.style.display = 'none';
    this.trendEl.append(this.inspectorEl);
  }

  removeCssInspectorElement(): void {
    // May be called when nothing was added, as the `finally` above can after an early error.
    this.inspectorEl?.remove();
    this.inspectorEl = null;
  }

  private applyToolBars(toolBars: CustomDataProperties['toolBars']): void {
    const { dataModel } = this;
    const { limitsTrendTrendLayout: layout, limitsTrendTimeData: timeData } = dataModel;
    const { title, xAxis } = toolBars ?? {};
    if (title != null) {
      // Only false changes the height; otherwise the height of the style rule or of the model
      // stays.
      if (title.visible === false) layout.topToolBarHeight = 0;
      dataModel.showTraceLabelInSelectionDropdown = title.showTraceLabelInSelectionDropdown === true;
      dataModel.showTraceDescriptionInSelectionDropdown =
        title.showTraceDescriptionInSelectionDropdown === true;
    }
    if (xAxis != null) {
      const isVisible = xAxis.visible !== false;
      // The fallback comes in only when the JSON has an `xAxis` entry: without a height rule, `{}`
      // there gives 40, while no entry at all leaves the height as it was.
      const height = this.customCssProperties.timeConfigToolBarHeight ?? TIME_TOOLBAR_HEIGHT;
      layout.bottomToolBarHeight = isVisible ? height : 0;
      // The slider belongs to the toolbar, so it is off whenever that is hidden, whatever its own
      // key says.
      timeData.showTimeSlider = isVisible && xAxis.showTimeSlider === true;
    }
  }

  private applyAxes(axes: CustomDataProperties['axes']): void {
    const { xAxis, yAxis } = this.dataModel.axes;
    const { x, y } = axes ?? {};
    applyAxis(xAxis, x);
    applyAxis(yAxis, y);
    if (y == null) return;
    // Reads the visibility that `applyAxis` has just set, so it must come after it. For a hidden
    // axis the model's value stays.
    if (yAxis.visible) yAxis.rangeEditEnabled = y.inPlaceRangeEditingEnabled === true;
    // Works for a hidden axis too. Other values don't restore a width; they leave the one from the
    // style rules.
    if (y.showScrollbar === false) this.dataModel.limitsTrendTrendLayout.verticalScrollbarWidth = 0;
  }

  private applyReferenceLine(line: CustomDataProperties['referenceLine']): void {
    if (line == null) return;
    const { hairlines } = this.dataModel;
    const isEnabled = line.enabled !== false;
    // Both flags follow `enabled`, and a missing key counts as enabled. When it is off, the
    // details below keep the model's values.
    hairlines.clickToAddHairline = isEnabled;
    hairlines.crosshairVisible = isEnabled;
    if (!isEnabled) return;
    hairlines.snap = line.snapToValue === true;
    hairlines.showTraceLabelWithCrosshair = line.showTraceLabel === true;
    hairlines.showTraceDescriptionWithCrosshair = line.showTraceDescription === true;
    hairlines.showTraceUnitWithCrosshair = line.showTraceUnit === true;
    // Only a number is taken; a text such as "2" leaves the width as it is.
    if (typeof line.width === 'number') hairlines.lineWidth = line.width;
  }
}

/**
 * The defaults differ: an empty object gives a visible axis without labels or tick labels. A
 * missing entry changes nothing.
 */
function applyAxis(axis: AxisData, properties: AxisProperties | null | undefined): void {
  if (properties == null) return;
  axis.visible = properties.visible !== false;
  // The label flags of a hidden axis keep what the model had.
  if (!axis.visible) return;
  axis.labelVisible = properties.labelVisible === true;
  axis.tickLabelVisible = properties.markerLabelsVisible === true;
}

function applyGridLines(axis: AxisData, properties: GridLineProperties | null | undefined): void {
  if (properties == null) return;
  // Replaces what the style rules said: an entry with only a width of 3 shows the lines even where
  // a rule hides them.
  axis.gridLinesVisible = properties.visible !== false;
  if (!axis.gridLinesVisible) return;
  if (typeof properties.width === 'number') axis.gridLineWidth = properties.width;
  // "dash dot" gives [7, 2, 2, 2], and a name without a pattern gives null; without a style the
  // model's value stays. The array is the one in the map, shared by all axes that use it, so it
  // must not be changed in place.
  if (properties.style != null) axis.gridLineStyle = LINE_PATTERNS.get(properties.style) ?? null;
}

/**
 * The type ties each name to a property of the target and its value type, so a misspelt name fails
 * to compile.
 */
function assignPresent<Target extends object>(
  target: Target,
  values: { [Name in keyof Target]?: Target[Name] | undefined },
): void {
  for (const [name, value] of Object.entries(values)) {
    // Only undefined is skipped; 0, false and null are written. `Object.assign` sets the property
    // in the ordinary way, so a setter on the target runs, and only for a value that is present.
    if (value !== undefined) Object.assign(target, { [name]: value });
  }
}
