/*
 * Keeps the drawn poles in step with the pole collections of the data model. The factory must be
 * set through initialize before a collection reports a pole, since a new pole gets its flag from
 * there. Additions and removals run from the collections to the plugin. A move reported through
 * onPositionChanged is written into the pole, and the pole's own signal leads back here, to the
 * flag and to the plugin.
 */
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { chartOf } from '#trend/extras/chartOf.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { FlagPole, FlagPoleCollection, FlagPoleType } from '#trend/models/FlagPole.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { TrazelsFlagPolesPlugin } from '#trend/plugins/TrazelsFlagPolesPlugin.ts';
import type { ViewModelFactory } from './ViewModelFactory.ts';

/** Connects the annotations and the event details with the plugin that draws their poles. */
export class FlagPolesViewModel {
  protected _plugin: TrazelsFlagPolesPlugin | null = null;
  protected _factory!: ViewModelFactory;
  private readonly log = trendLog(this._logger);

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  initialize(plugin: TrazelsFlagPolesPlugin, factory: ViewModelFactory): void {
    this._plugin = plugin;
    this._factory = factory;
  }

  subscribeToDataModelEvents(): void {
    // Listens to the collections present at this moment; one created later is not followed, and a
    // second call attaches another set of listeners.
    for (const collection of this.collections) {
      collection.added.add((pole) => this.addPole(pole));
      collection.removed.add((id) => this._plugin?.onFlagPoleRemoved(id));
    }
  }

  get trazel(): TrazelExtended {
    return chartOf(this._dataModel);
  }

  get plugin(): TrazelsFlagPolesPlugin | null {
    return this._plugin;
  }

  get dataModel(): DataModel {
    return this._dataModel;
  }

  /** Moves the pole's data, from where the change comes back to its elements. */
  onPositionChanged(id: string, date: number, y: number | null): void {
    // The id does not tell the pole's type, so the collections are searched in turn and the first
    // match wins. An unknown id is logged and changes nothing.
    const pole = this.collections.map((collection) => collection.item(id)).find((item) => item !== null);
    if (!pole) {
      this.log.error`Unable to find flag pole data model for id : ${id}`;
      return;
    }
    pole.date = date;
    pole.y = y;
  }

  /** What a flag shows takes another size now. */
  contentChanged(id: string): void {
    this._plugin?.onFlagPoleContentChanged(id);
  }

  /** Takes the pole off the chart; its data stay. */
  remove(id: string): void {
    this._plugin?.onFlagPoleRemoved(id);
  }

  /** Empty where the style sheet decides, as is the width. */
  getColor(poleType: FlagPoleType): string {
    return this._dataModel.flagPoleDataModels[poleType]?.lineColor ?? '';
  }

  getLineWidth(poleType: FlagPoleType): string {
    const width = this._dataModel.flagPoleDataModels[poleType]?.lineWidth;
    // A width of 2 gives 2px and 0 gives 0px; only an unset width or a missing collection gives
    // the empty text.
    return width == null ? '' : `${width}px`;
  }

  private get collections(): FlagPoleCollection[] {
    // The list is indexed by pole type and may have gaps.
    return this._dataModel.flagPoleDataModels.filter((collection) => collection !== undefined);
  }

  private addPole(pole: FlagPole): void {
    const flagViewModel = this._factory.createFlagViewModel(this, pole);
    this._plugin?.onFlagPoleAdded(pole.poleType, pole.id, pole.date, pole.y, flagViewModel);
    // The flag hears of a move before the plugin does. The factory may supply no flag, hence the
    // optional call.
    pole.positionChanged.add((date, y) => {
      flagViewModel?.onPositionChanged(date, y);
      this._plugin?.onFlagPoleChanged(pole.id, date, y);
    });
  }
}
