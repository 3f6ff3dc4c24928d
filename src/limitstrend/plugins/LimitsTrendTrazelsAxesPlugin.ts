import { TrazelsAxesPlugin } from '#trend/plugins/TrazelsAxesPlugin.ts';
export class LimitsTrendTrazelsAxesPlugin extends TrazelsAxesPlugin {}
