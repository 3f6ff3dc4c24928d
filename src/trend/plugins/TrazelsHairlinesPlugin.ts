import type { ChartEventHandlers, ClickEvent, DrawEvent } from '#chart/ChartPlugin.ts';
import { type Corner, type DragPhase, trackDrag } from '#core/utils/trackDrag.ts';
import type { ClosestTraceHit } from '#trend/extras/closestTrace.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendGestureContext } from '#trend/extras/TrendGestureContext.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { HairlinesViewModel } from '#trend/viewmodels/HairlinesViewModel.ts';
import { Crosshair } from './Crosshair.ts';
import { contains } from './contains.ts';
import { positionedDiv } from './positionedDiv.ts';
import { stackElements } from './stackElements.ts';
import type { TrendPlugin } from './TrendPlugin.ts';
import { type ValueDivs, ValueLabels } from './ValueLabels.ts';

interface HairlineElements {
  /** The hairline's time, by which its collection knows it. */
  xval: number;
  selected: boolean;
  dragged: boolean;
  startDragDate: number;
  lineDiv: HTMLElement;
  /** Empty; a derived trend shows a flag in it. */
  flagDiv: HTMLElement;
  valueDivs: ValueDivs;
}

const SECONDARY_BUTTON = 2;
/** Keeps a hairline at the end of the time axis in sight. */
const EDGE_WIDTH = 2;

const { clickDelay, fadeInTime } = TrendConstants.Hairline;

/**
 * Shows the hairlines as elements above the plot and lets the operator add, drag and remove them. Each change goes to their
 * collection first, whose signals then change the elements.
 */
export class TrazelsHairlinesPlugin implements TrendPlugin {
  /** The last one lies on top. */
  private _hairlines: HairlineElements[] = [];
  private _addHairlineTimer: number | undefined;
  private readonly valueLabels: ValueLabels;
  private readonly crosshair: Crosshair;

  constructor(
    protected readonly _viewModel: HairlinesViewModel,
    protected readonly _logger: TrendLogger,
  ) {
    this.valueLabels = new ValueLabels(_viewModel, _logger);
    this.crosshair = new Crosshair(_viewModel, this.valueLabels, () => this.draggedHairline() !== null);
  }

  initialize(): void {}

  toString(): string {
    return 'Custom Hairlines Plugin';
  }

  activate(chart: TrazelExtended): ChartEventHandlers<TrazelExtended> {
    this._hairlines = [];
    this.crosshair.attach(chart);
    this._viewModel.subscribeToDataModelEvents();
    const { traceCanvas } = this._viewModel.dataModel;
    // The toolbar over the plot has changed by then.
    traceCanvas.addSignalListener(['zoomed', 'panned'], () => this.updateHairlineDivPositions(), null, -1);
    // It stands still during a zoom, whose last picture is drawn before the zoom is over.
    traceCanvas.addSignalListener('zooming', (_name, isZooming: boolean) => {
      if (!isZooming) this.crosshair.setCrosshair(closestTraceOf(chart));
    });
    return {
      didDrawChart: this.didDrawChart,
      click: this.click,
      dblclick: this.dblclick,
      // Also one that is about to show.
      startPan: () => this.crosshair.mouseOut(),
      startZoom: () => this.crosshair.mouseOut(),
      mouseenter: (e) => this.crosshair.mouseEnter(e),
    };
  }

  destroy(): void {
    clearTimeout(this._addHairlineTimer);
    for (const hairline of this._hairlines) this.removeElements(hairline);
    this._hairlines = [];
    this.crosshair.destroy();
  }

  // What happens on the chart

  didDrawChart({ trazel }: DrawEvent<TrazelExtended>): void {
    if (this._hairlines.length > 0) {
      // The canvas has moved already: a line that glides after it would stand at a wrong time.
      for (const hairline of this._hairlines) this.setTransition(elementsOf(hairline), 0);
      this.updateHairlineDivPositions();
      this.attachHairlinesToChart();
      this.updateHairlineStyles();
    }
    this.crosshair.setCrosshair(closestTraceOf(trazel));
  }

  /** Adds a hairline, unless the click turns out to be the first of two. */
  click({ trazel, canvasx, canvasy, mouseEvent }: ClickEvent<TrazelExtended>): void {
    const { clickToAddHairline, snapHairlines } = this._viewModel;
    const isMouse = mouseEvent instanceof MouseEvent;
    const plot = trazel.plotArea;
    if (!clickToAddHairline || (isMouse && mouseEvent.button === SECONDARY_BUTTON)) return;
    if (!contains(plot, canvasx, canvasy) || this._addHairlineTimer !== undefined) return;
    // A finger leaves no pointer behind for the crosshair to follow.
    if (isMouse) this.crosshair.movePointer({ x: canvasx, y: canvasy });

    const time = snapHairlines ? trazel.rowTime(trazel.findClosestRow(canvasx)) : trazel.toTime(canvasx);
    if (time === null || !contains(plot, trazel.toCanvasX(Math.round(time)))) return;
    this._addHairlineTimer = window.setTimeout(() => {
      this._addHairlineTimer = undefined;
      this._viewModel.addHairline(Math.round(time));
    }, clickDelay);
  }

  dblclick(): void {
    clearTimeout(this._addHairlineTimer);
    this._addHairlineTimer = undefined;
  }

  // What happens to the hairlines

  onHairlineAdded(time: number): void {
    this._hairlines.push(this.createHairline(time));
    this.updateHairlineStyles();
    this.attachHairlinesToChart();
  }

  /** Runs once the flag has been filled, so that it is measured with its content. */
  onHairlineAddedAfter(_time: number): void {
    this.updateHairlineDivPositions();
  }

  onHairlineRemoved(time: number): void {
    const index = this._hairlines.findIndex(({ xval }) => xval === time);
    for (const hairline of index < 0 ? [] : this._hairlines.splice(index, 1)) this.removeElements(hairline);
  }

  /** Equal times mean that the hairline's values changed. */
  onHairlineChanged(oldTime: number, newTime: number): void {
    const hairline = this._hairlines.find(({ xval }) => xval === oldTime);
    if (!hairline) return;
    hairline.xval = newTime;
    this.setTransition(elementsOf(hairline), hairline.dragged ? 0 : fadeInTime);
    this.updateHairlineDivPositions([hairline]);
    this.updateHairlineStyles();
    this.attachHairlinesToChart();
  }

  onHairlineSelected(time: number, selected: boolean): void {
    const hairline = this._hairlines.find(({ xval }) => xval === time);
    if (!hairline || hairline.selected === selected) return;
    hairline.selected = selected;
    this.updateHairlineStyles();
    if (this._viewModel.valueLabelsVisibleForSelectedHairlineOnly)
      this.updateHairlineDivPositions([hairline]);
  }

  onCrosshairChanged(): void {
    this.crosshair.onCrosshairChanged();
  }

  /** The element for the flag of the hairline at exactly this time. */
  getFlagDivForHairline(time: number): HTMLElement | null {
    return this._hairlines.find(({ xval }) => xval === time)?.flagDiv ?? null;
  }

  // What the operator does to a hairline

  private hairlineWasMoused(hairline: HairlineElements, event: MouseEvent): void {
    // The click that removes a hairline still reaches its elements.
    if (!this._hairlines.includes(hairline)) return;
    const dragged = this.draggedHairline();
    if (dragged && dragged !== hairline) return;
    const isLeft = event.type === 'mouseleave';
    if (!isLeft) this.moveHairlineToTop(hairline);
    if (dragged || !this._viewModel.mouseOverToSelectHairline || event.type === 'click') return;
    const isOnOtherPart = [hairline.lineDiv, hairline.flagDiv].some((div) =>
      div.contains(event.relatedTarget as Node | null),
    );
    if (!isOnOtherPart) this._viewModel.selectHairline(hairline.xval, !isLeft);
  }

  private hairlineWasDragged(hairline: HairlineElements, phase: DragPhase, { left }: Corner): void {
    const { _viewModel: viewModel } = this;
    const { trazel } = viewModel;
    const oldTime = hairline.xval;
    if (phase === 'start') {
      this.crosshair.hideCrosshairDivs();
      hairline.dragged = true;
      hairline.startDragDate = oldTime;
      this.moveHairlineToTop(hairline);
      return;
    }
    let newTime = Math.round(trazel.toTime(left));
    let isPinned = false;
    if (phase === 'stop') {
      const { x, w } = trazel.plotArea;
      const rowTime = viewModel.snapHairlines ? trazel.rowTime(trazel.findClosestRow(left)) : null;
      if (rowTime !== null) newTime = Math.round(rowTime);
      isPinned = left === x || left === x + w;
      hairline.dragged = false;
      const isPointedAt = [hairline.lineDiv, hairline.flagDiv].some((div) => div.matches(':hover'));
      if (viewModel.mouseOverToSelectHairline && !isPointedAt) viewModel.selectHairline(oldTime, false);
      viewModel.hairlineDragFinished(hairline.startDragDate, newTime);
    }
    viewModel.updateHairline(oldTime, newTime);
    if (isPinned) viewModel.pinHairline(newTime, true);
    this.crosshair.movePointer(null);
  }

  private draggedHairline(): HairlineElements | null {
    return this._hairlines.find(({ dragged }) => dragged) ?? null;
  }

  // Elements

  private createHairline(time: number): HairlineElements {
    const { _viewModel: viewModel } = this;
    const line = document.createElement('div');
    line.className = 'trazel-hairline-line';
    line.style.borderLeftColor = viewModel.getHairlineColor();
    line.style.borderLeftWidth = viewModel.getHairlineLineWidth();
    const hairline: HairlineElements = {
      xval: time,
      selected: false,
      dragged: false,
      startDragDate: 0,
      lineDiv: positionedDiv('trazel-hairline'),
      flagDiv: positionedDiv('hairline-flag-container'),
      valueDivs: new Map(),
    };
    const { lineDiv, flagDiv } = hairline;
    lineDiv.append(line);
    lineDiv.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
    for (const div of [lineDiv, flagDiv]) {
      trackDrag(div, {
        bounds: () => {
          const { x, y, w } = viewModel.trazel.getInsideAxesArea();
          return { left: x, top: y, right: x + w, bottom: y };
        },
        onDrag: (phase, corner) => this.hairlineWasDragged(hairline, phase, corner),
      });
      for (const type of ['click', 'mouseenter', 'mouseleave'] as const) {
        div.addEventListener(type, (event) => this.hairlineWasMoused(hairline, event));
      }
      if (viewModel.doubleClickToRemoveHairline) {
        div.addEventListener('dblclick', () => viewModel.removeHairline(hairline.xval));
      }
    }
    return hairline;
  }

  private removeElements({ lineDiv, flagDiv, valueDivs }: HairlineElements): void {
    lineDiv.remove();
    flagDiv.remove();
    this.valueLabels.removeValueDivs(valueDivs);
  }

  private updateHairlineDivPositions(hairlines: readonly HairlineElements[] = this._hairlines): void {
    const { _viewModel: viewModel, valueLabels } = this;
    const { trazel, valueLabelsVisibleForSelectedHairlineOnly: isSelectedOnly } = viewModel;
    const area = trazel.getInsideAxesArea();
    const right = area.x + area.w;
    // All are measured before one is moved, so that the page is laid out once.
    const toolbar = toolbarSize(trazel.element);
    const flags = hairlines.map(({ flagDiv }) => ({
      width: flagDiv.offsetWidth,
      height: flagDiv.offsetHeight,
    }));
    const values = hairlines.map((hairline, index) => {
      const { xval, selected, lineDiv, flagDiv, valueDivs } = hairline;
      const x = trazel.toCanvasX(xval);
      const isVisible = contains(area, x);
      for (const { style } of [lineDiv, flagDiv]) {
        style.left = `${x}px`;
        style.top = `${area.y}px`;
        style.visibility = isVisible ? 'visible' : 'hidden';
      }
      if (right - x <= EDGE_WIDTH) lineDiv.style.left = `${right - EDGE_WIDTH}px`;
      lineDiv.style.height = `${area.h}px`;

      const flag = flagDiv.firstElementChild as HTMLElement | null;
      const { width: flagWidth = 0 } = flags[index] ?? {};
      const room = right - toolbar.width;
      // Beside the toolbar, away from its line, it could seem to tell the time of another one.
      const isBeneath = (x > room && this._hairlines.length > 1) || flagWidth > room - area.x;
      const flagTop = isBeneath ? toolbar.height : 0;
      if (flag) {
        flag.style.left = `${-Math.max(x + flagWidth - (isBeneath ? right : room), 0)}px`;
        flag.style.top = `${flagTop}px`;
        flag.style.visibility = flagWidth < area.w ? '' : 'hidden';
      }

      const shown = (isVisible && (selected || !isSelectedOnly) && viewModel.getHairlineValues(xval)) || [];
      valueLabels.updateAndShowValueDivs(shown, valueDivs, this.crosshair._crosshairLine);
      return { shown, flagTop };
    });
    for (const [index, { valueDivs }] of hairlines.entries()) {
      const { shown = [], flagTop = 0 } = values[index] ?? {};
      const { height = 0 } = flags[index] ?? {};
      valueLabels.measureAndPositionValueDivs(shown, valueDivs, height && flagTop + height);
    }
  }

  private updateHairlineStyles(): void {
    for (const { selected, lineDiv, flagDiv } of this._hairlines) {
      for (const div of [lineDiv, flagDiv]) div.classList.toggle('selected', selected);
    }
  }

  /** Above the layer that takes the plot's input, each flag above its line. */
  private attachHairlinesToChart(): void {
    const elements = this._hairlines.flatMap(({ lineDiv, flagDiv }) => [lineDiv, flagDiv]);
    stackElements(this._viewModel.trazel.graphElement, elements);
  }

  private moveHairlineToTop(hairline: HairlineElements): void {
    if (this._hairlines.at(-1) === hairline) return;
    this._hairlines = [...this._hairlines.filter((other) => other !== hairline), hairline];
    this.attachHairlinesToChart();
  }

  private setTransition(elements: readonly HTMLElement[], durationMs: number): void {
    const move = `${durationMs}ms ease-in-out`;
    for (const { style } of elements)
      style.transition = durationMs === 0 ? 'none' : `left ${move}, top ${move}`;
  }
}

/** What the buttons in the plot's corner take of it; nothing while none is shown. */
function toolbarSize(chart: HTMLElement): { width: number; height: number } {
  const toolbar = chart.querySelector<HTMLElement>('.floating-toolbar');
  const container = toolbar?.offsetWidth ? toolbar.parentElement : null;
  return { width: container?.offsetWidth ?? 0, height: container?.offsetHeight ?? 0 };
}

function elementsOf({ lineDiv, flagDiv, valueDivs }: HairlineElements): HTMLElement[] {
  return [lineDiv, flagDiv, ...Array.from(valueDivs.values(), ({ div }) => div)];
}

/** The trace near the pointer, which the plot interaction finds. */
function closestTraceOf({ gestureContext }: TrazelExtended): ClosestTraceHit | null {
  return (gestureContext as TrendGestureContext).closestTrace ?? null;
}
