import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import {
  TraceFlagEnum,
  TrendPersistTypeEnum,
  TrendQueryPacketType,
  TrendQueryType,
} from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { RuntimeDataPacket } from '#limitstrend/models/runtimeData.ts';
import { SafeArrayUtils } from '#limitstrend/models/SafeArrayUtils.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { toPlotDataRecord, toTrendDataRecord } from './dataRecords.ts';
import { describeFailure } from './describeFailure.ts';
import { ModelChangeHandlers } from './ModelChangeHandlers.ts';
import type {
  PlotDataArguments,
  TrendDataArguments,
  TrendDataBinding,
  TrendDataObject,
  TrendDataReceiver,
} from './TrendDataObject.ts';
import { TrendDataObjectRequests } from './TrendDataObjectRequests.ts';

/** By the element that gets the samples. */
const dataModels = new WeakMap<object, LimitsTrendDataModel>();

/** All elements share them: a browser may keep the functions of a property longer than its element. */
const runtimeDataProperties = Object.getOwnPropertyDescriptors({
  set dataValue(data: unknown) {
    const packet = dataModels.get(this)?.dataCache.variantDataToJsData(data);
    if (packet) this.dataValueV2 = packet;
  },
  set dataValueV2(packet: RuntimeDataPacket) {
    dataModels.get(this)?.setRuntimeData(packet);
  },
});

type PageEvent = Event & { getAttribute(name: string): unknown };

/** Connects a limits trend element and its models with the trend data object that feeds them. */
export class LimitsTrendDataObjectHelper {
  private _limitsTrendDataModel!: LimitsTrendDataModel;
  private _limitsTrendElement!: TrendDataBinding & TrendDataReceiver;
  private _trendDataObject: TrendDataObject | null = null;
  private requests!: TrendDataObjectRequests;
  private handlers!: ModelChangeHandlers;
  private readonly detachments: (() => void)[] = [];
  private isDisposed = false;
  private readonly log = trendLog(this._logger);

  constructor(private readonly _logger: LimitsTrendLogger) {}

  /** The element becomes a `TrendDataReceiver`. It has a `TrendDataBinding` one task later at the latest. */
  initialize(dataModel: LimitsTrendDataModel, element: object): void {
    this._limitsTrendDataModel = dataModel;
    this._limitsTrendElement = element as TrendDataBinding & TrendDataReceiver;
    this.createBindables();
    const later = (task: () => void) => this.asyncQueue(task);
    this.requests = new TrendDataObjectRequests(dataModel, () => this._trendDataObject, this._logger);
    this.handlers = new ModelChangeHandlers(dataModel, this.requests, later, this._logger);
    this.handlers.addListeners();
    // A template binds an element only once it is in the page, and thus initialised.
    this.asyncQueue(() => {
      this.findDataObject();
      this.resolveDelayedBindings();
    });
    this.attachToPage('blink', (event) =>
      dataModel.alarmData.blinkSignal.dispatch(Boolean((event as PageEvent).getAttribute('OnBlink'))),
    );
    this.attachToPage('operatorchange', () => {
      this.log.info`LimitsTrendDataObjectHelper::onoperatorchange .. called`;
      dataModel.onOperatorChange();
    });
  }

  /** Whoever takes the element out of the page for good calls this, or the page keeps it. */
  dispose(): void {
    this.isDisposed = true;
    this.handlers?.dispose();
    this._limitsTrendDataModel?.dispose();
    for (const detach of this.detachments.splice(0)) detach();
  }

  createBindables(): void {
    this.log.info`LimitsTrendDataObjectHelper::createBindables .. entered.`;
    const element = this._limitsTrendElement;
    dataModels.set(element, this._limitsTrendDataModel);
    const members = {
      setTrendData: (...settings: TrendDataArguments) => this.setTrendData(settings),
      setPlotData: (...settings: PlotDataArguments) => this.setPlotData(settings),
      listQueryReply: (item: number, names: unknown, trendNumber?: number, packetPosition?: number) =>
        this.listQueryReply(item, names, trendNumber, packetPosition),
      localToUTCReply: () => this.log.info`LimitsTrendDataObjectHelper::localToUTCReply`,
    };
    Object.assign(Object.defineProperties(element, runtimeDataProperties), members);
    this.log.info`LimitsTrendDataObjectHelper::createBindables .. returned.`;
  }

  findDataObject(): void {
    this.log.info`LimitsTrendDataObjectHelper::findDataObject .. getting DataObject from the trend element.`;
    try {
      this._trendDataObject = this._limitsTrendElement.Binding.DataObjects.Item(0);
      this.log.info`LimitsTrendDataObjectHelper::findDataObject .. got DataObject from the trend element.`;
    } catch (error) {
      const failure = describeFailure(error);
      this.log
        .error`LimitsTrendDataObjectHelper::findDataObject .. failed to get DataObject from the trend element. Error=${failure}`;
    }
  }

  /** Tells the host that the element is ready for its settings. */
  resolveDelayedBindings(): void {
    this.log.info`LimitsTrendDataObjectHelper::resolveBindings .. calling ResolveDelayedBinding.`;
    try {
      this._limitsTrendElement.ResolveDelayedBinding();
    } catch (error) {
      this.log
        .error`LimitsTrendDataObjectHelper::resolveBindings .. failed to call ResolveDelayedBinding method on the trend element. Error=${describeFailure(error)}`;
    }
  }

  /** Runs a task after the present one, in the order of the calls. */
  asyncQueue(task: () => void): void {
    setTimeout(() => {
      if (!this.isDisposed) task();
    });
  }

  private setTrendData(settings: TrendDataArguments): void {
    const dataModel = this._limitsTrendDataModel;
    const { sessionConfigData: session } = dataModel;
    const record = toTrendDataRecord(settings);
    const oleDate = settings[5] ?? 0;
    const isInSession = (record.persistType ?? 0) >= TrendPersistTypeEnum.InRangeOnly;
    if (isInSession) session.updateTrendValues(record, oleDate);
    dataModel.setTrendData(record);
    if (isInSession) session.applyTrendValues(this.requests.getTrendFlags(), record, oleDate);
  }

  private setPlotData(settings: PlotDataArguments): void {
    const dataModel = this._limitsTrendDataModel;
    const { sessionConfigData: session, limitsTrendTraces: traces } = dataModel;
    const record = toPlotDataRecord(settings);
    const isInSession = dataModel.persistType >= TrendPersistTypeEnum.InRangeOnly;
    if (isInSession) session.updateTraceValues(record);
    dataModel.setTraceData(record);
    if (!isInSession) return;
    const selected = record.traceFlags & TraceFlagEnum.LastTrace ? traces.firstSelected : null;
    session.applyTraceValues(record, selected != null, selected?.id ?? 0);
  }

  private listQueryReply(item: number, names: unknown, trendNumber?: number, packetPosition?: number): void {
    const { paramsQueries, trendsQueries, trendNumberQueries } = this.handlers;
    if (item === TrendQueryType.ParameterNames) {
      this.log.info`LimitsTrendDataObjectHelper::listQueryReply .. param names: ${names}`;
      paramsQueries.reply(true, names as string | null);
    } else if (item === TrendQueryType.TrendNames) {
      const titles = SafeArrayUtils.safeArrayToJsArray(names) as readonly string[] | null;
      if (!titles)
        this.log
          .error`LimitsTrendDataObjectHelper::listQueryReply .. can not convert trend names to js array.`;
      this.log
        .info`LimitsTrendDataObjectHelper::listQueryReply .. packetPosition: ${packetPosition}, trend titles: ${titles?.join() ?? ''}`;
      trendsQueries.reply(packetPosition === TrendQueryPacketType.Last, titles, packetPosition);
    } else if (item === TrendQueryType.TrendNumberForName) {
      this.log.info`LimitsTrendDataObjectHelper::listQueryReply .. trend number: ${trendNumber}`;
      trendNumberQueries.reply(true, trendNumber);
    }
  }

  /** Only the station's page has these events. */
  private attachToPage(event: string, listener: (event: Event) => void): void {
    try {
      const page = SorvikUtils.getPage();
      if (!page?.attachEvent) throw new Error('The page has no station events');
      page.attachEvent(`on${event}`, listener);
      this.detachments.push(() => page.detachEvent?.(`on${event}`, listener));
    } catch (error) {
      this.log
        .error`LimitsTrendDataObjectHelper::initialize .. error attaching handler to '${event}' event on Page element. Error: ${error}`;
    }
  }
}
