import { TraceData } from '#trend/models/TraceData.ts';
import { LimitTypeEnum, TraceFlagEnum, TraceTypeEnum } from './LimitsTrendConstants.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';
import type { LimitsTrendTraceCollectionData } from './LimitsTrendTraceCollectionData.ts';

/** Every point has these parameters. */
const DEFAULT_PARAMS: readonly string[] = ['PV', 'OP', 'SP'];

/** A value plot, or the aim line or a limit line of one. Its collection announces its changes. */
export class LimitsTrendTraceData extends TraceData {
  /** A limit line's parameter, such as `$SP.High.Target`, with the names of the limit and of its type. */
  private static readonly _LIMIT_NAME_PATTERN = /\$[^.]*\.([^.]*)\.([^.]*)/;

  traceType: TraceTypeEnum = TraceTypeEnum.Value;
  /** Id of the value plot that an aim or limit line belongs to. */
  reference: number | null = null;
  /** `TraceFlagEnum` */
  flags = 0;
  /** Null for a value plot that the host has set up. */
  limitType: LimitTypeEnum | null = LimitTypeEnum.Target;
  /** The operator chose another point or parameter; until the host confirms it, what it sends is of the old one. */
  isUnconfirmed = false;
  /** Overrides that of the collection. */
  targetRangeFillColor: string | null = null;

  declare protected readonly _parent: LimitsTrendTraceCollectionData;
  protected override _visible = false;
  private _point: string | null = null;
  private _param: string | null = null;
  private _exceedanceBorderColor: string | null = null;
  private _availableParams: readonly (string | null)[] | null = null;
  /** Stands for the request under way, so that an answer about an earlier point can be told from it. */
  private paramsRequest: symbol | null = null;

  constructor(id: number, parent: LimitsTrendTraceCollectionData, logger: LimitsTrendLogger) {
    super(id, parent, logger);
  }

  get parent(): LimitsTrendTraceCollectionData {
    return this._parent;
  }

  get point(): string | null {
    return this._point;
  }

  set point(point: string | null) {
    if (point === this._point) return;
    this._point = point;
    this.setLabel();
    this.yAxisInfo.clearRanges();
    this._availableParams = null;
    this.paramsRequest = null;
    this._parent.firePointChanged(this.id);
  }

  get param(): string | null {
    return this._param;
  }

  set param(param: string | null) {
    if (param === this._param) return;
    this._param = param;
    this.setLabel();
    this.yAxisInfo.clearRanges();
    this._parent.fireParamChanged(this.id);
  }

  /** Aim and limit lines have those of their value plot. */
  override get units(): string | null {
    const isLine = this.traceType !== TraceTypeEnum.Value && this.reference !== this.id;
    const plot = isLine ? this._parent.trace(this.reference) : null;
    return plot ? plot.units : super.units;
  }

  override set units(units: string | null) {
    super.units = units;
  }

  /**
   * The parameters of the point: those of every point, then null as a separator, then its own. The first read asks for
   * its own, and `availableParams` tells when they are there.
   */
  get availableParams(): readonly (string | null)[] {
    if (!this._availableParams && !this.paramsRequest) this.requestParams();
    return this._availableParams ?? DEFAULT_PARAMS;
  }

  set availableParams(params: readonly (string | null)[] | null) {
    if (params === this._availableParams) return;
    this._availableParams = params;
    this._parent.fireAvailableParamsChanged(this.id);
  }

  get enabled(): boolean {
    return (this.flags & TraceFlagEnum.Enabled) !== 0;
  }

  set enabled(enabled: boolean) {
    this.flags = enabled ? this.flags | TraceFlagEnum.Enabled : this.flags & ~TraceFlagEnum.Enabled;
  }

  get pointAndParamReadOnly(): boolean {
    return (this.flags & TraceFlagEnum.PointAndParamReadOnly) !== 0;
  }

  /** Drawn where a value plot leaves its target range. */
  get exceedanceBorderColor(): string {
    return this._exceedanceBorderColor || this.color;
  }

  set exceedanceBorderColor(color: string | null) {
    this._exceedanceBorderColor = color;
  }

  get limitTypeName(): string {
    return this.traceType === TraceTypeEnum.Value ? '' : this.extractLimitTypeName(this._param);
  }

  /** A value plot has the name of its target limits. */
  get limitName(): string {
    if (this.traceType !== TraceTypeEnum.Value) return this.extractLimitName(this._param);
    const limit = this._parent
      .traces()
      .find(
        (trace) =>
          trace !== this &&
          trace.param != null &&
          trace.reference === this.id &&
          trace.limitType === LimitTypeEnum.Target,
      );
    return limit ? this.extractLimitName(limit.param) : '';
  }

  extractLimitName(param: string | null): string {
    return this.limitNamePart(param, 1);
  }

  extractLimitTypeName(param: string | null): string {
    return this.limitNamePart(param, 2);
  }

  /** Without a point or parameter, the trace goes by its `stringId`. */
  setLabel(): void {
    this.label = this._point == null || this._param == null ? '' : `${this._point}.${this._param}`;
  }

  override trazelsTrace(): boolean {
    return this.traceType === TraceTypeEnum.Value;
  }

  override shouldPersist(): boolean {
    return this.traceType === TraceTypeEnum.Value;
  }

  override saveConfiguration(): Record<string, unknown> {
    return { ...super.saveConfiguration(), point: this._point, param: this._param };
  }

  saveYAxisInfoConfiguration(): unknown {
    return this.yAxisInfo.saveConfiguration().yAxisScale;
  }

  private limitNamePart(param: string | null, group: 1 | 2): string {
    const match = LimitsTrendTraceData._LIMIT_NAME_PATTERN.exec(String(param));
    if (!match) this.log.error`Could not get limit name from ${param}`;
    return match?.[group] ?? '';
  }

  private requestParams(): void {
    const request = Symbol('parameters');
    this.paramsRequest = request;
    setTimeout(() => {
      if (this.paramsRequest !== request) return;
      this._parent.fireRequestParamsList(this.id, (names) => {
        this.log.debug`LimitsTrendTraceData::availableParams .. params=${names}`;
        if (this.paramsRequest !== request) return;
        this.paramsRequest = null;
        // A point without parameters of its own is an answer too; asking again would never end.
        this.availableParams = listParams(names ?? '');
      });
    });
  }
}

function listParams(names: string): (string | null)[] {
  const own = new Set(names.split('|').filter((name) => name && !DEFAULT_PARAMS.includes(name)));
  return [...DEFAULT_PARAMS, null, ...[...own].sort()];
}
