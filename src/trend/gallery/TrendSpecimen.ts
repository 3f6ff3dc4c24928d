/*
 * Sets up a trend with hairline interaction switched on and puts text flags on its poles and
 * hairlines. A factory passed in at creation supplies the pole flags, whose text is read from the
 * models once, when their div is ready. Hairline flags come from a listener on the hairlines
 * model, and each remembers its own time so that it can follow its hairline.
 */
import { Trend } from '#trend/element/Trend.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import { type FlagPole, FlagPoleType } from '#trend/models/FlagPole.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';
import type { FlagPolesViewModel } from '#trend/viewmodels/FlagPolesViewModel.ts';
import type { FlagViewModel } from '#trend/viewmodels/FlagViewModel.ts';
import type { TrendViewModelSet } from '#trend/viewmodels/TrendViewModelSet.ts';
import { ViewModelFactory } from '#trend/viewmodels/ViewModelFactory.ts';

/** Gives notes and open events a plain flag. */
class FlaggingFactory extends ViewModelFactory {
  override createFlagViewModel(parent: FlagPolesViewModel, pole: FlagPole): FlagViewModel {
    return {
      flagDivReady(div) {
        const flag = document.createElement('div');
        flag.className = 'flag dragHandle';
        flag.textContent = textOf(pole, parent.dataModel);
        div.append(flag);
        // Reported only after the flag is in the div, so that the parent finds the new content
        // there.
        parent.contentChanged(pole.id);
      },
      onPositionChanged() {},
      cleanFlagDiv() {},
    };
  }
}

/** A trend with hairlines, whose parts the gallery can reach. */
export class TrendSpecimen extends Trend {
  override createdCallback(): void {
    super.createdCallback(undefined, new FlaggingFactory(Trend.logger, Trend.localisation));
    const { hairlines } = this._dataModel;
    hairlines.clickToAddHairline = true;
    hairlines.doubleClickToRemoveHairline = true;
    hairlines.mouseOverToSelectHairline = true;
    hairlines.showTraceLabelWithCrosshair = true;
    hairlines.showTraceUnitWithCrosshair = true;
    hairlines.addSignalListener('added', (_name, time: number) => this.flagHairline(time), null, 2);
  }

  get model(): DataModel {
    return this._dataModel;
  }

  get views(): TrendViewModelSet {
    return this._viewModels;
  }

  override get activeTrazelsPlugins(): TrendPlugin[] {
    return [this._trazelsPlugins.hairlines, ...super.activeTrazelsPlugins];
  }

  private flagHairline(added: number): void {
    const flag = document.createElement('div');
    flag.className = 'flag';
    let time = added;
    const show = () => {
      flag.textContent = Trend.localisation.getLocalisedTimeStringFromDate(time);
    };
    show();
    this._dataModel.hairlines.addSignalListener('changed', (_name, oldTime: number, newTime: number) => {
      // Every flag hears of every moved hairline and picks out its own by the old time: a flag at
      // 1000 follows 1000 to 1500 and then answers only to 1500. A flag outside the document no
      // longer follows.
      if (oldTime !== time || !flag.isConnected) return;
      time = newTime;
      show();
    });
    this._trazelsPlugins.hairlines.getFlagDivForHairline(time)?.append(flag);
  }
}

function textOf({ id, poleType }: FlagPole, { annotations, eventDetails, events }: DataModel): string {
  // Only a missing text becomes 'Note'; an empty one stays empty.
  if (poleType === FlagPoleType.Annotation) return annotations.item(id)?.text ?? 'Note';
  const range = eventDetails.item(id)?.getSelectAreaRange() ?? [0, 0];
  return events
    .eventsInRange(range)
    .map(({ description }) => description)
    .join('\n');
}
