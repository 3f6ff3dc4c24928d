import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { TraceCanvasData } from '#trend/models/TraceCanvasData.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';

/** The plot; on a touch panel a drag pans it, elsewhere it draws a zoom rectangle. */
export class LimitsTrendTraceCanvasData extends TraceCanvasData {
  constructor(logger: TrendLogger) {
    super(logger);
    this.panMode = SorvikUtils.onOTP();
  }

  /** Changes the whole time window, out of a zoom if need be: in one, the trend asks for no samples of another window. */
  unzoomToChange(change: () => void): void {
    if (this.isZoomed('x')) this.resetZoom(change);
    else change();
  }
}
