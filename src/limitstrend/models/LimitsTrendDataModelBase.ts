import { DataModel } from '#trend/models/DataModel.ts';
import { TrendQueryPacketType } from './LimitsTrendConstants.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';

/** Takes the titles of one packet of a reply and its `TrendQueryPacketType`. */
export type TrendTitlesCallback = (
  titles: readonly string[] | null,
  packetPosition: number | undefined,
) => void;
export type TrendNumberCallback = (trendNumber: number | undefined) => void;

interface Settings {
  trendId: number | null | undefined;
  trendType: string | null;
  targetRangeName: string | null;
  systemTrend: boolean;
  persistType: number;
  configurationChanged: boolean;
  configurationSaveAllowed: boolean;
  showTraceLabelInSelectionDropdown: boolean;
  showTraceDescriptionInSelectionDropdown: boolean;
}

/**
 * The settings of a limits trend, each raised under its own name with the new value, and the titles of the host's trends:
 * `trendTitles` is raised when they are there, `requestTrendsList` (callback) and `requestTrendNumberForName` (title,
 * callback) ask the bridge.
 */
export abstract class LimitsTrendDataModelBase extends DataModel {
  declare protected readonly _logger: LimitsTrendLogger;
  private readonly settings: Settings = {
    trendId: null,
    trendType: null,
    targetRangeName: null,
    systemTrend: false,
    persistType: 0,
    configurationChanged: false,
    configurationSaveAllowed: false,
    showTraceLabelInSelectionDropdown: true,
    showTraceDescriptionInSelectionDropdown: false,
  };
  private _trendTitles: string[] | null = null;
  private _trendTitlesRequestInProgress = false;

  get trendId(): number | null | undefined {
    return this.settings.trendId;
  }

  set trendId(id: number | null | undefined) {
    this.change('trendId', id);
  }

  /** As the operator sees it. */
  get trendType(): string | null {
    return this.settings.trendType;
  }

  set trendType(name: string | null) {
    this.change('trendType', name);
  }

  get targetRangeName(): string | null {
    return this.settings.targetRangeName;
  }

  set targetRangeName(name: string | null) {
    this.change('targetRangeName', name);
  }

  /** One of the host's numbered trends, whose title and type come from the host. */
  get systemTrend(): boolean {
    return this.settings.systemTrend;
  }

  set systemTrend(systemTrend: boolean) {
    this.change('systemTrend', systemTrend);
  }

  get persistType(): number {
    return this.settings.persistType;
  }

  set persistType(persistType: number) {
    this.change('persistType', persistType);
  }

  get configurationChanged(): boolean {
    return this.settings.configurationChanged;
  }

  set configurationChanged(changed: boolean) {
    if (!this.change('configurationChanged', changed)) return;
    this.log
      .warn`LimitsTrendDataModel::configurationChanged .. configuration has ${changed ? '' : 'not '}changed`;
  }

  get configurationSaveAllowed(): boolean {
    return this.settings.configurationSaveAllowed;
  }

  set configurationSaveAllowed(allowed: boolean) {
    if (!this.change('configurationSaveAllowed', allowed)) return;
    this.log
      .warn`LimitsTrendDataModel::configurationSaveAllowed .. configuration save is now ${allowed ? '' : 'not '}allowed`;
  }

  get showTraceLabelInSelectionDropdown(): boolean {
    return this.settings.showTraceLabelInSelectionDropdown;
  }

  set showTraceLabelInSelectionDropdown(show: boolean) {
    this.change('showTraceLabelInSelectionDropdown', show);
  }

  get showTraceDescriptionInSelectionDropdown(): boolean {
    return this.settings.showTraceDescriptionInSelectionDropdown;
  }

  set showTraceDescriptionInSelectionDropdown(show: boolean) {
    this.change('showTraceDescriptionInSelectionDropdown', show);
  }

  /** The titles of the host's trends. The first read asks for them, and `trendTitles` tells when they are there. */
  get trendTitles(): string[] | null {
    if (!this._trendTitles && !this._trendTitlesRequestInProgress) {
      this._trendTitlesRequestInProgress = true;
      setTimeout(() =>
        this.fireRequestTrendsList((titles, position) => this.addTrendTitles(titles, position)),
      );
    }
    return this._trendTitles;
  }

  set trendTitles(titles: string[] | null) {
    if (titles === this._trendTitles) return;
    this._trendTitles = titles;
    this.fireTrendTitlesChanged();
  }

  fireTrendTitlesChanged(): void {
    this.signalChanged('trendTitles');
  }

  fireRequestTrendsList(callback: TrendTitlesCallback): void {
    this.signalChanged('requestTrendsList', callback);
  }

  fireRequestTrendNumberForName(title: string, callback: TrendNumberCallback): void {
    this.signalChanged('requestTrendNumberForName', title, callback);
  }

  private addTrendTitles(titles: readonly string[] | null, packetPosition: number | undefined): void {
    this.log
      .debug`LimitsTrendDataModel::trendTitles .. titles=${String(titles)}, packetPosition=${packetPosition}`;
    if (packetPosition === TrendQueryPacketType.First) this._trendTitles = [];
    this._trendTitles?.push(...(titles ?? []));
    if (packetPosition === TrendQueryPacketType.Last) {
      this._trendTitlesRequestInProgress = false;
      this.fireTrendTitlesChanged();
    }
  }

  private change<Name extends keyof Settings>(name: Name, value: Settings[Name]): boolean {
    if (value === this.settings[name]) return false;
    this.settings[name] = value;
    this.signalChanged(name, value);
    return true;
  }
}
