import type { TrazelsAxesPlugin } from './TrazelsAxesPlugin.ts';
import type { TrazelsCanvasFloatingToolbarPlugin } from './TrazelsCanvasFloatingToolbarPlugin.ts';
import type { TrazelsEventMarkersPlugin } from './TrazelsEventMarkersPlugin.ts';
import type { TrazelsFlagPolesPlugin } from './TrazelsFlagPolesPlugin.ts';
import type { TrazelsHairlinesPlugin } from './TrazelsHairlinesPlugin.ts';
import type { TrazelsPlotInteractionPlugin } from './TrazelsPlotInteractionPlugin.ts';

/** The chart plugins of one trend. */
export interface TrendPluginSet {
  axes: TrazelsAxesPlugin;
  hairlines: TrazelsHairlinesPlugin;
  flagPoles: TrazelsFlagPolesPlugin;
  plotInteraction: TrazelsPlotInteractionPlugin;
  canvasFloatingToolbar: TrazelsCanvasFloatingToolbarPlugin;
  events: TrazelsEventMarkersPlugin;
}
