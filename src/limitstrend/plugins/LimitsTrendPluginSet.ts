import type { TrendPluginSet } from '#trend/plugins/TrendPluginSet.ts';
import type { LimitsTrendTrazelsAxesPlugin } from './LimitsTrendTrazelsAxesPlugin.ts';
import type { LimitsTrendTrazelsScrollbarPlugin } from './LimitsTrendTrazelsScrollbarPlugin.ts';
import type { LimitsTrendTrazelsTimePlugin } from './LimitsTrendTrazelsTimePlugin.ts';

/** The chart plugins of one limits trend. */
export interface LimitsTrendPluginSet extends TrendPluginSet {
  axes: LimitsTrendTrazelsAxesPlugin;
  scrollbar: LimitsTrendTrazelsScrollbarPlugin;
  time: LimitsTrendTrazelsTimePlugin;
}
