import type { Area } from '#chart/ChartOptions.ts';
import type { ChartEventHandlers } from '#chart/ChartPlugin.ts';
import { type Corner, type DragPhase, trackDrag } from '#core/utils/trackDrag.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import { FlagPoleType } from '#trend/models/FlagPole.ts';
import type { FlagPolesViewModel } from '#trend/viewmodels/FlagPolesViewModel.ts';
import type { FlagViewModel } from '#trend/viewmodels/FlagViewModel.ts';
import { positionedDiv } from './positionedDiv.ts';
import { stackElements } from './stackElements.ts';
import type { TrendPlugin } from './TrendPlugin.ts';

/** The area that holds a flag; the one inside the axes has the event lane in it. */
const FlagContainment = { InsideAxesArea: 1, TraceArea: 2 } as const;
type FlagContainment = (typeof FlagContainment)[keyof typeof FlagContainment];

interface FlagPoleEntry {
  id: string;
  xval: number | null;
  /** The flag's top edge, from 0 at the top of its area to 1 at the bottom. */
  yFraction: number | null;
  /** Only annotations have a line, and only they can be dragged. */
  lineDiv: HTMLElement | null;
  flagDiv: HTMLElement;
  flagContentChanged: boolean;
  containFlagTo: FlagContainment;
  flagViewModel: FlagViewModel | null;
  /** How far the pole stands from the left edge of what is dragged: a flag at the plot's right edge is pushed aside. */
  dragOffset: number;
}

interface Place {
  left: number;
  top: number;
  hidden: boolean;
}

/** Shows the poles of annotations and event details, with their flags, as elements above the plot. */
export class TrazelsFlagPolesPlugin implements TrendPlugin {
  /** The last one lies on top. */
  private _flagPoles: FlagPoleEntry[] = [];
  private lastSize = '';
  /** Unseen elements that bound the dragging, made for the first pole. */
  private pluginAreas: Record<FlagContainment, HTMLElement> | null = null;

  constructor(protected readonly _viewModel: FlagPolesViewModel) {}

  initialize(): void {}

  toString(): string {
    return 'Custom FlagPoles Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    this._flagPoles = [];
    this._viewModel.subscribeToDataModelEvents();
    return { didDrawChart: this.didDrawChart };
  }

  destroy(): void {
    for (const { lineDiv, flagDiv } of this._flagPoles) {
      lineDiv?.remove();
      flagDiv.remove();
    }
    this._flagPoles = [];
  }

  didDrawChart(): void {
    this.resizePluginAreas();
    this.updateFlagPoleDivPositions();
  }

  getDivForFlagPole(id: string): HTMLElement | null {
    return this._flagPoles.find((entry) => entry.id === id)?.flagDiv ?? null;
  }

  // What happens to the poles

  onFlagPoleAdded(
    poleType: FlagPoleType,
    id: string,
    date: number | null,
    y: number | null,
    flagViewModel: FlagViewModel | null,
  ): void {
    if (!this.pluginAreas) this.createPluginAreas();
    const entry = this.createFlagPole(poleType, id, date, y, flagViewModel);
    this._flagPoles.push(entry);
    flagViewModel?.flagDivReady(entry.flagDiv);
    this.attachFlagPoles();
    this.updateFlagPoleDivPositions();
  }

  onFlagPoleRemoved(id: string): void {
    const index = this._flagPoles.findIndex((entry) => entry.id === id);
    for (const { flagViewModel, lineDiv, flagDiv } of index < 0 ? [] : this._flagPoles.splice(index, 1)) {
      flagViewModel?.cleanFlagDiv();
      flagDiv.remove();
      lineDiv?.remove();
    }
  }

  onFlagPoleChanged(id: string, date: number | null, y: number | null): void {
    const entry = this._flagPoles.find((other) => other.id === id);
    if (!entry || (entry.xval === date && entry.yFraction === y)) return;
    entry.xval = date;
    entry.yFraction = y;
    this.updateFlagPoleDivPositions(id);
  }

  /** With the first content come the handles to drag the pole by. */
  onFlagPoleContentChanged(id: string): void {
    const entry = this._flagPoles.find((other) => other.id === id);
    if (!entry) return;
    if (!entry.flagContentChanged && entry.lineDiv) {
      this.makeDraggable(entry, entry.lineDiv);
      this.makeDraggable(entry, entry.flagDiv);
    }
    entry.flagContentChanged = true;
    this.updateFlagPoleDivPositions(id);
  }

  // Places

  /** Only the pole with this id, unless the chart's size changed. */
  private updateFlagPoleDivPositions(id?: string): void {
    if (this._flagPoles.length === 0) return;
    const { trazel } = this._viewModel;
    const size = `${trazel.width} ${trazel.height}`;
    const isResized = size !== this.lastSize;
    this.lastSize = size;
    const inside = trazel.getInsideAxesArea();
    const moved = this._flagPoles.filter((entry) => isResized || id === undefined || entry.id === id);
    // All are measured before one is moved, so that the page is laid out once.
    const sizes = moved.map(({ flagDiv }) => ({ w: flagDiv.offsetWidth, h: flagDiv.offsetHeight }));
    for (const [index, { xval, yFraction, containFlagTo, lineDiv, flagDiv }] of moved.entries()) {
      const area = containFlagTo === FlagContainment.TraceArea ? trazel.getTraceArea() : inside;
      const x = xval === null ? Number.NEGATIVE_INFINITY : trazel.toCanvasX(xval);
      const y = area.y + (yFraction ?? 0) * area.h;
      const place = this.repositionIfOverflowed(
        { x, y, ...(sizes[index] as { w: number; h: number }) },
        area,
      );
      if (lineDiv) {
        showAt(lineDiv, { ...place, left: x, top: inside.y });
        lineDiv.style.height = `${inside.h}px`;
      }
      showAt(flagDiv, place);
    }
  }

  /** Pushes a flag back over the right or the lower edge; one that stands out elsewhere, or is too big, is hidden. */
  repositionIfOverflowed(element: Area, container: Area): Place {
    const right = container.x + container.w;
    const bottom = container.y + container.h;
    const isTooFarLeft = element.x < container.x;
    const isTooHigh = element.y < container.y;
    return {
      left: isTooFarLeft ? container.x : Math.min(element.x, right - element.w),
      top: isTooHigh ? container.y : Math.min(element.y, bottom - element.h),
      hidden:
        isTooFarLeft ||
        isTooHigh ||
        element.x > right ||
        element.y > bottom ||
        element.w > container.w ||
        element.h > container.h,
    };
  }

  private createPluginAreas(): void {
    const create = (name: string) => {
      const area = positionedDiv(`flagPolePluginArea flagPolePluginArea-${name}`);
      area.style.pointerEvents = 'none';
      return this._viewModel.trazel.graphElement.appendChild(area);
    };
    this.pluginAreas = {
      [FlagContainment.TraceArea]: create('Trace'),
      [FlagContainment.InsideAxesArea]: create('InsideAxes'),
    };
    this.resizePluginAreas();
  }

  private resizePluginAreas(): void {
    if (!this.pluginAreas) return;
    const { trazel } = this._viewModel;
    const cover = ({ style }: HTMLElement, { x, y, w, h }: Area) =>
      Object.assign(style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
    cover(this.pluginAreas[FlagContainment.TraceArea], trazel.getTraceArea());
    cover(this.pluginAreas[FlagContainment.InsideAxesArea], trazel.getInsideAxesArea());
  }

  // Elements

  private createFlagPole(
    poleType: FlagPoleType,
    id: string,
    xval: number | null,
    yFraction: number | null,
    flagViewModel: FlagViewModel | null,
  ): FlagPoleEntry {
    const isAnnotation = poleType === FlagPoleType.Annotation;
    const entry: FlagPoleEntry = {
      id,
      xval,
      yFraction,
      lineDiv: isAnnotation ? this.createLine(poleType) : null,
      flagDiv: positionedDiv('trazel-flagpole-container'),
      flagContentChanged: false,
      containFlagTo: isAnnotation ? FlagContainment.InsideAxesArea : FlagContainment.TraceArea,
      flagViewModel,
      dragOffset: 0,
    };
    for (const div of [entry.lineDiv, entry.flagDiv]) {
      for (const type of ['click', 'mouseenter'] as const) {
        // A pointer that drags something across raises no pole.
        div?.addEventListener(type, ({ buttons }) => buttons === 0 && this.moveFlagPoleToTop(entry));
      }
    }
    return entry;
  }

  private createLine(poleType: FlagPoleType): HTMLElement {
    const line = document.createElement('div');
    line.className = 'trazel-flagpole-line dragHandle';
    line.style.borderLeftColor = this._viewModel.getColor(poleType);
    line.style.borderLeftWidth = this._viewModel.getLineWidth(poleType);
    const lineDiv = positionedDiv('trazel-flagpole');
    lineDiv.append(line);
    lineDiv.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
    return lineDiv;
  }

  private attachFlagPoles(): void {
    const elements = this._flagPoles.flatMap(({ lineDiv, flagDiv }) =>
      lineDiv ? [lineDiv, flagDiv] : [flagDiv],
    );
    stackElements(this._viewModel.trazel.graphElement, elements);
  }

  private moveFlagPoleToTop(entry: FlagPoleEntry): void {
    if (this._flagPoles.at(-1) === entry) return;
    this._flagPoles = [...this._flagPoles.filter((other) => other !== entry), entry];
    this.attachFlagPoles();
  }

  // Dragging

  private makeDraggable(entry: FlagPoleEntry, div: HTMLElement): void {
    trackDrag(div, {
      handle: '.dragHandle',
      bounds: () => {
        const area = this.pluginAreas?.[entry.containFlagTo] as HTMLElement;
        const { offsetLeft: left, offsetTop: top, offsetWidth, offsetHeight } = area;
        return {
          left,
          top,
          right: left + offsetWidth - div.offsetWidth,
          bottom: top + offsetHeight - div.offsetHeight,
        };
      },
      onDrag: (phase, corner) => this.flagPoleWasDragged(entry, div, phase, corner),
    });
  }

  /** The line takes the pole to another time, the flag to another height too. */
  private flagPoleWasDragged(entry: FlagPoleEntry, div: HTMLElement, phase: DragPhase, corner: Corner): void {
    const { trazel } = this._viewModel;
    if (phase === 'start') {
      this.moveFlagPoleToTop(entry);
      entry.dragOffset = entry.xval === null ? 0 : trazel.toCanvasX(entry.xval) - corner.left;
      return;
    }
    const { y, h } = trazel.getInsideAxesArea();
    const yFraction = div === entry.flagDiv ? (corner.top - y) / h : entry.yFraction;
    const time = Math.round(trazel.toTime(corner.left + entry.dragOffset));
    this._viewModel.onPositionChanged(entry.id, time, yFraction);
  }
}

/** A hidden element keeps its size, so that it can be measured. */
function showAt({ style }: HTMLElement, { left, top, hidden }: Place): void {
  style.left = `${left}px`;
  style.top = `${top}px`;
  style.visibility = hidden ? 'hidden' : 'visible';
}
