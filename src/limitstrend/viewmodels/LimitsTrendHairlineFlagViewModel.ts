import ko from 'knockout';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { chartOf } from '#trend/extras/chartOf.ts';

/** Tells a hairline's date and time. While it is selected, the arrow keys move the hairline from sample to sample. */
export class LimitsTrendHairlineFlagViewModel {
  /** The hairline's time, by which its collection knows it. */
  readonly xval: ko.Observable<number>;
  readonly selected = ko.observable(false);
  readonly date = ko.pureComputed(() => this.localisation.getLocalisedDateStringFromDate(this.xval()));
  readonly time = ko.pureComputed(() => this.localisation.getLocalisedTimeStringFromDate(this.xval()));

  constructor(
    time: number,
    private readonly dataModel: LimitsTrendDataModel,
    private readonly localisation: SorvikTsLocalisation,
  ) {
    this.xval = ko.observable(time);
    this.selected.subscribe((selected) => {
      const chart = chartOf(dataModel);
      if (selected) chart.addAndTrackEvent(document, 'keydown', this.onKeyDown);
      else chart.removeTrackedEvent(document, 'keydown', this.onKeyDown);
    });
  }

  toggleSelected(): void {
    this.dataModel.hairlines.select(this.xval(), !this.selected());
  }

  deleteHairline(): void {
    this.dataModel.hairlines.remove(this.xval());
  }

  destroy(): void {
    this.selected(false);
  }

  /** Wherever the focus is, unless the key has work to do there. */
  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const { hairlines } = this.dataModel;
    const target = event.target as HTMLElement;
    if (event.defaultPrevented || target.isContentEditable || target.matches?.('input, select, textarea'))
      return;
    if (event.key === 'ArrowLeft') hairlines.moveLeft(this.xval());
    else if (event.key === 'ArrowRight') hairlines.moveRight(this.xval());
  };
}
