import type { AxisCollectionData } from './AxisCollectionData.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { SignalBase } from './SignalBase.ts';

/** How one axis is drawn; sizes in pixels. Raises `visible`. */
export class AxisData extends SignalBase implements IPersistConfiguration {
  /** Fills the strip beside the plot that the axis stands in. */
  backgroundColor: string | null = null;
  lineColor = 'black';
  lineWidth = 1;
  /** Draws the line in the colour of the trace whose scale the axis shows. */
  useTraceColorForLine = false;
  /** The axis title. */
  labelVisible = true;
  /** Colour of every text on the axis. */
  labelColor = 'black';
  labelFontSize = 10;
  labelWidth = 60;
  tickLineColor = 'black';
  tickLineLength = 3;
  tickLabelVisible = true;
  useTraceColorForTickLabels = false;
  /** Saved and offered to scripts; the texts are drawn in `labelColor`. */
  tickLabelColor = 'black';
  tickLabelFontSize = 13;
  tickLabelWidth = 60;
  /** Adapts the spacing of the time labels to the chart's width. */
  responsiveTickLabels = false;
  gridLinesVisible = false;
  gridLineColor = 'grey';
  gridLineWidth = 1;
  /** Lengths alternately drawn and blank; null is a solid line. */
  gridLineStyle: number[] | null = null;

  private _visible = true;
  private _pixelsPerTickLabel = 60;
  private _tickLineWidth = 1;
  private _locked = false;

  constructor(protected readonly _axes: AxisCollectionData) {
    super();
  }

  get visible(): boolean {
    return this._visible;
  }

  set visible(visible: boolean) {
    if (visible === this._visible) return;
    this._visible = visible;
    this.signalChanged('visible', visible);
    this._axes.dataModel?.trazel?.redrawGraph();
  }

  /** The least distance between two time labels. */
  get pixelsPerTickLabel(): number {
    return this._pixelsPerTickLabel;
  }

  set pixelsPerTickLabel(pixels: number) {
    if (pixels === this._pixelsPerTickLabel) return;
    this._pixelsPerTickLabel = pixels;
    const chart = this._axes.dataModel?.trazel;
    chart?.updateOptions(this._axes.trazelOptions);
  }

  get tickLineWidth(): number {
    return this._tickLineWidth;
  }

  set tickLineWidth(width: number | null | undefined) {
    this._tickLineWidth = width ?? this._tickLineWidth;
  }

  get locked(): boolean {
    return this._locked;
  }

  set locked(locked: boolean) {
    if (locked === this._locked) return;
    this._locked = locked;
    this.lockedChanged(locked);
  }

  loadConfiguration(): void {}

  saveConfiguration(): object {
    return {
      visible: this.visible,
      backgroundColor: this.backgroundColor,
      lineColor: this.lineColor,
      lineWidth: this.lineWidth,
      useTraceColorForLine: this.useTraceColorForLine,
      tickLabelColor: this.tickLabelColor,
      tickLabelWidth: this.tickLabelWidth,
      tickLabelFontSize: this.tickLabelFontSize,
      useTraceColorForTickLabels: this.useTraceColorForTickLabels,
      tickLineColor: this.tickLineColor,
      tickLineWidth: this.tickLineWidth,
      tickLineLength: this.tickLineLength,
      gridLinesVisible: this.gridLinesVisible,
      gridLineColor: this.gridLineColor,
      gridLineWidth: this.gridLineWidth,
      locked: this.locked,
    };
  }

  get persistName(): string {
    return 'AxisData';
  }

  protected lockedChanged(_locked: boolean): void {}
}
