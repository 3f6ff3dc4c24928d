import type { Chart } from './Chart.ts';
import type { Area } from './ChartOptions.ts';
import type { GestureContext } from './GestureContext.ts';

/** What every chart event carries. */
export interface ChartEvent<C extends Chart = Chart> {
  trazel: C;
  defaultPrevented: boolean;
  propagationStopped: boolean;
  preventDefault(): void;
  /** Keeps the event from the plugins that come later. */
  stopPropagation(): void;
}

/** Lets a plugin take a strip from the edge of the area that is still free; gives the strip's rectangle. */
export interface LayoutEvent<C extends Chart = Chart> extends ChartEvent<C> {
  reserveSpaceLeft(pixels: number): Area;
  reserveSpaceTop(pixels: number): Area;
  reserveSpaceRight(pixels: number): Area;
  reserveSpaceBottom(pixels: number): Area;
}

export interface DrawEvent<C extends Chart = Chart> extends ChartEvent<C> {
  canvas: HTMLCanvasElement;
  drawingContext: CanvasRenderingContext2D;
}

export interface ClickEvent<C extends Chart = Chart> extends ChartEvent<C> {
  canvasx: number;
  canvasy: number;
  mouseEvent: MouseEvent | TouchEvent;
}

export interface DoubleClickEvent<C extends Chart = Chart> extends ChartEvent<C> {
  canvasx: number | null;
  canvasy: number | null;
}

export interface GestureEvent<C extends Chart = Chart> extends ChartEvent<C> {
  event: MouseEvent | TouchEvent;
  context: GestureContext;
}

/** The chart's events, in the order of one redraw first. */
export interface ChartEvents<C extends Chart = Chart> {
  /** The plot area is being computed; not raised when the chart only draws again. */
  layout: LayoutEvent<C>;
  /** Options, data or size changed and are about to be drawn. */
  predraw: ChartEvent<C>;
  /** Before the series' lines. */
  preRender: DrawEvent<C>;
  /** After everything else. */
  didDrawChart: DrawEvent<C>;
  mouseenter: GestureEvent<C>;
  mousedown: GestureEvent<C>;
  click: ClickEvent<C>;
  dblclick: DoubleClickEvent<C>;
  startPan: ChartEvent<C>;
  startZoom: ChartEvent<C>;
}

/** A handler may ask for a narrower event than the chart promises, such as one of its own kind of chart. */
type ChartEventHandler<E> = { handle(event: E): void }['handle'];

export type ChartEventHandlers<C extends Chart = Chart> = {
  [Name in keyof ChartEvents<C>]?: ChartEventHandler<ChartEvents<C>[Name]>;
};

/** Something that draws on a chart or listens to it. Of several plugins the last one gets an event first. */
export interface ChartPlugin {
  /** The plugin's display name. */
  toString(): string;
  /** Called once, while the chart is built; gives the handlers, which run with the plugin as `this`. */
  activate(chart: Chart): ChartEventHandlers;
  /** Called when the chart is destroyed. */
  destroy?(): void;
}
