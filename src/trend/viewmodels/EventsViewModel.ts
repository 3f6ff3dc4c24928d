import type { Area, Range } from '#chart/ChartOptions.ts';
import { chartOf } from '#trend/extras/chartOf.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { AxisCollectionData } from '#trend/models/AxisCollectionData.ts';
import type { AxisData } from '#trend/models/AxisData.ts';
import type { AxisDataX } from '#trend/models/AxisDataX.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import { EventPriority } from '#trend/models/EventPriority.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import type { TrendEvent } from '#trend/models/TrendEventSource.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrazelsEventMarkersPlugin } from '#trend/plugins/TrazelsEventMarkersPlugin.ts';
import type { AxesViewModel } from './AxesViewModel.ts';
import type { CanvasPosition } from './CanvasPosition.ts';
import type { CanvasMarker, EventMarkerFactory } from './EventMarkerFactory.ts';
import { PlotInteractionRegion } from './PlotInteractionRegion.ts';
import type { PlotInteractionViewModel } from './PlotInteractionViewModel.ts';

/** A marker and the place of its middle. */
export interface CanvasEventMarker extends CanvasMarker {
  x: number;
  y: number;
  priority: EventPriority;
}

export interface CanvasEventMarkers {
  nonSelected: CanvasEventMarker[];
  selected: CanvasEventMarker[];
}

/** More events of low priority than these shrink to lines. */
const MOST_LOW_ICONS = 100;

/** Lays out the events in the lane below the plot and opens the details of those that the operator clicks. */
export class EventsViewModel {
  /** Height of the strip at the top of the lane that stays unpainted. */
  gapHeight = 0;
  backgroundColor = '#f7f7f7';
  selectAreaFillColor = 'rgba(208, 208, 208, 0.33)';
  selectAreaStrokeColor = 'rgba(160, 160, 160, 0.33)';
  selectAreaStrokeWidth = 2;
  selectedEventFillColor = 'rgba(176, 176, 176, 0.33)';
  selectedEventStrokeColor = 'rgba(64, 64, 64, 0.66)';
  selectedEventStrokeWidth = 2;

  protected _plugin: TrazelsEventMarkersPlugin | null = null;

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
    protected readonly _eventMarkerFactory: EventMarkerFactory,
  ) {
    const { events, eventDetails, trendLayout } = _dataModel;
    events.eventDataReplaced.add(() => _dataModel.trazel?.redrawGraph());
    trendLayout.addSignalListener('bottomLaneHeight', (_name, height: number) => {
      this.eventAxis.visible = height !== 0;
      _dataModel.trazel?.redrawGraph();
    });
    eventDetails.selectedEventsChanged.add(() => this.redrawLane());
    eventDetails.highlightedEventsChanged.add(() => this.redrawLane());
    _eventMarkerFactory.loaded.add(() => this.redrawLane());
  }

  initialize(
    plugin: TrazelsEventMarkersPlugin,
    axes: AxesViewModel,
    plotInteraction: PlotInteractionViewModel,
  ): void {
    this._plugin = plugin;
    this._dataModel.eventDetails.changed.add(() => this.redrawLane());
    axes.yTickLabelsVisibilityChanged.add((show) => plugin.setYLabelsVisibility(show));
    plotInteraction.addSignalListener(
      'leftClickOrTap',
      (_name, region: PlotInteractionRegion, position: CanvasPosition) => {
        if (region === PlotInteractionRegion.Event) this.openEventDetail(position.xPx);
      },
    );
  }

  get trazel(): TrazelExtended {
    return chartOf(this._dataModel);
  }

  get axes(): AxisCollectionData {
    return this._dataModel.axes;
  }

  get xAxis(): AxisDataX {
    return this.axes.xAxis;
  }

  get eventAxis(): AxisData {
    return this.axes.eventAxis;
  }

  /** 0 while there is no lane. */
  get bottomLaneHeight(): number {
    return this._dataModel.trendLayout.bottomLaneHeight;
  }

  getEventMarkerFactory(): EventMarkerFactory {
    return this._eventMarkerFactory;
  }

  selectedEventIds(): TrendEvent['id'][] {
    return this._dataModel.eventDetails.getSelectedEventIds();
  }

  eventsInRange(range: Range): TrendEvent[] {
    return this._dataModel.events.eventsInRange(range);
  }

  /** Draws the event lane again, but not the plot. */
  redrawLane(): void {
    if (this._dataModel.trazel?.trazelsReady && this.bottomLaneHeight > 0) this._plugin?.redraw(this.trazel);
  }

  /** The spans of the open event details; the circle around a single selected event says enough. */
  getSelectAreaRangesThatRequireDrawing(): Range[] {
    const selectedIds = this.selectedEventIds();
    return this._dataModel.eventDetails.getEventDetailRanges().filter((range) => {
      const [event, ...others] = this.eventsInRange(range);
      return !event || others.length > 0 || !selectedIds.includes(event.id);
    });
  }

  /** Where markers would cover each other to the pixel, only the first one is made. */
  generateCanvasEventData(
    [start, end]: Range,
    lane: Area,
    events: readonly TrendEvent[],
    selectedEventIds: readonly TrendEvent['id'][],
  ): CanvasEventMarkers {
    const outstanding = [...selectedEventIds];
    const areLowLines =
      events.filter((event) => priorityOf(event) === EventPriority.Low).length > MOST_LOW_ICONS;
    const markers: CanvasEventMarkers = { nonSelected: [], selected: [] };
    const lastX = {
      nonSelected: new Map<EventPriority, number>(),
      selected: new Map<EventPriority, number>(),
    };
    for (const event of events) {
      const priority = priorityOf(event);
      const x = lane.x + (lane.w * (event.timestamp - start)) / (end - start);
      const index = outstanding.indexOf(event.id);
      if (index >= 0) outstanding.splice(index, 1);
      const list = index >= 0 ? 'selected' : 'nonSelected';
      if (lastX[list].get(priority) === Math.round(x)) continue;
      lastX[list].set(priority, Math.round(x));
      const isLine = areLowLines && list === 'nonSelected' && priority === EventPriority.Low;
      const marker = this._eventMarkerFactory.getCanvasMarker(priority, isLine);
      markers[list].push({ ...marker, x, y: lane.y + lane.h / 2, priority });
    }
    return markers;
  }

  private openEventDetail(x: number): void {
    const { trazel } = this;
    const reach = TrendConstants.LaneTouchPadding;
    this._dataModel.eventDetails.add(trazel.toTime(x), trazel.toTime(x - reach), trazel.toTime(x + reach));
  }
}

/** An event of a priority that nobody knows still shows. */
function priorityOf({ priority }: TrendEvent): EventPriority {
  return Object.values(EventPriority).find((known) => known === priority) ?? EventPriority.Low;
}
