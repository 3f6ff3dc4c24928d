import type { LegendData } from '#trend/models/LegendData.ts';
import { forwarding } from './forwarding.ts';

export class LegendScriptInterface extends forwarding<LegendData>()('minimized', 'dockPosition', 'visible') {}
