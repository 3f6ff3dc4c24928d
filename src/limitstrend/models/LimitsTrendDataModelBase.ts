import { announced } from '#trend/models/announced.ts';
import { DataModel } from '#trend/models/DataModel.ts';
import { TrendQueryPacketType } from './LimitsTrendConstants.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';

/** Takes the titles of one packet of a reply and its `TrendQueryPacketType`. */
export type TrendTitlesCallback = (
  titles: readonly string[] | null,
  packetPosition: number | undefined,
) => void;
export type TrendNumberCallback = (trendNumber: number | undefined) => void;

/**
 * The settings of a limits trend, each raised under its own name with the new value, and the titles of the host's trends:
 * `trendTitles` is raised when they are there, `requestTrendsList` (callback) and `requestTrendNumberForName` (title,
 * callback) ask the bridge.
 */
export abstract class LimitsTrendDataModelBase extends DataModel {
  declare protected readonly _logger: LimitsTrendLogger;
  @announced trendId: number | null | undefined = null;
  /** The kind of trend, in a word for the operator. */
  @announced trendType: string | null = null;
  @announced targetRangeName: string | null = null;
  /** One of the host's numbered trends, whose title and type come from the host. */
  @announced systemTrend = false;
  @announced persistType = 0;
  @announced configurationChanged = false;
  @announced configurationSaveAllowed = false;
  @announced showTraceLabelInSelectionDropdown = true;
  @announced showTraceDescriptionInSelectionDropdown = false;
  private _trendTitles: string[] | null = null;
  private _trendTitlesRequestInProgress = false;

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
}
