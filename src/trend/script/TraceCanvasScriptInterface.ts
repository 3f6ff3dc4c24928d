import type { TraceCanvasData } from '#trend/models/TraceCanvasData.ts';
import { forwarding } from './forwarding.ts';

export class TraceCanvasScriptInterface extends forwarding<TraceCanvasData>()('backgroundColor') {}
