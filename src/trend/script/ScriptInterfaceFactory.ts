import type { DataModel } from '#trend/models/DataModel.ts';
import { AxisScriptInterface } from './AxisScriptInterface.ts';
import { HairlineCollectionScriptInterface } from './HairlineCollectionScriptInterface.ts';
import { LegendScriptInterface } from './LegendScriptInterface.ts';
import { ScriptInterfaceRoot } from './ScriptInterfaceRoot.ts';
import { TraceCanvasScriptInterface } from './TraceCanvasScriptInterface.ts';
import { TraceCollectionScriptInterface } from './TraceCollectionScriptInterface.ts';

export class ScriptInterfaceFactory {
  createScriptInterface(dataModel: DataModel): ScriptInterfaceRoot {
    const { axes, hairlines, legend, traceCanvas, traces } = dataModel;
    return new ScriptInterfaceRoot(
      dataModel,
      new TraceCollectionScriptInterface(traces),
      new TraceCanvasScriptInterface(traceCanvas),
      new AxisScriptInterface(axes.yAxis),
      new AxisScriptInterface(axes.xAxis),
      new LegendScriptInterface(legend),
      new HairlineCollectionScriptInterface(hairlines),
    );
  }
}
