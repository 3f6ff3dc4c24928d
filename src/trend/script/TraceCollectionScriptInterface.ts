import type { TraceCollectionData } from '#trend/models/TraceCollectionData.ts';
import type { TraceData } from '#trend/models/TraceData.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import { TraceScriptInterface } from './TraceScriptInterface.ts';
import { type ScriptNumber, toNumber } from './toNumber.ts';

/** The traces. Each keeps its object while it exists; one that was added without a signal gets it from `addEmptyTrace`. */
export class TraceCollectionScriptInterface {
  private readonly scriptTraces = new WeakMap<TraceData, TraceScriptInterface>();

  constructor(private readonly traces: TraceCollectionData) {
    traces.addSignalListener('added', (_name, id: number) => void this.wrap(traces.trace(id)));
  }

  /** Gives the trace of that id, new or not; without an id, a new one. Null when there is no room for it. */
  addEmptyTrace(traceId: ScriptNumber = null, fireAddedEvent = true): TraceScriptInterface | null {
    const id = toNumber(traceId);
    return this.trace(id) ?? this.wrap(this.traces.add(id, fireAddedEvent) ?? this.traces.trace(id));
  }

  removeTrace(id: ScriptNumber): boolean {
    return this.traces.remove(toNumber(id) ?? -1);
  }

  get count(): number {
    return this.traces.count;
  }

  trace(id: ScriptNumber): TraceScriptInterface | null {
    const trace = this.traces.trace(toNumber(id));
    return (trace && this.scriptTraces.get(trace)) ?? null;
  }

  /** The scale that all traces share in the single-scale mode. */
  getYAxisSingleScale(): TrendRange {
    return [...this.traces.getYAxisSingleScale()];
  }

  protected _createTrace(trace: TraceData): TraceScriptInterface {
    return new TraceScriptInterface(trace);
  }

  private wrap(trace: TraceData | null): TraceScriptInterface | null {
    if (!trace) return null;
    const scriptTrace = this.scriptTraces.get(trace) ?? this._createTrace(trace);
    this.scriptTraces.set(trace, scriptTrace);
    return scriptTrace;
  }
}
