import type { AxisData } from '#trend/models/AxisData.ts';
import { forwarding } from './forwarding.ts';

/** How an axis is drawn. Apart from `visible` and `locked`, a change shows with the chart's next drawing. */
export class AxisScriptInterface extends forwarding<AxisData>()(
  'visible',
  'backgroundColor',
  'lineColor',
  'lineWidth',
  'useTraceColorForLine',
  'tickLabelColor',
  'tickLabelWidth',
  'tickLabelFontSize',
  'tickLineColor',
  'tickLineWidth',
  'tickLineLength',
  'useTraceColorForTickLabels',
  'gridLinesVisible',
  'gridLineColor',
  'gridLineWidth',
  'locked',
) {}
