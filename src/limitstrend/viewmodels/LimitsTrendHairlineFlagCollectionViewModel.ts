import ko from 'knockout';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { LimitsTrendHairlineFlagViewModel } from './LimitsTrendHairlineFlagViewModel.ts';
import type { LimitsTrendHairlinesViewModel } from './LimitsTrendHairlinesViewModel.ts';

/** Gives each hairline its flag. */
export class LimitsTrendHairlineFlagCollectionViewModel {
  private readonly flags = new Set<LimitsTrendHairlineFlagViewModel>();

  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  initialize(viewModel: LimitsTrendHairlinesViewModel): void {
    const { hairlines } = this._dataModel;
    // Between the making of the hairline's elements and their measuring.
    hairlines.addSignalListener('added', (_name, time: number) => this.add(time, viewModel), null, 2);
    // After the elements have gone.
    hairlines.addSignalListener('removed', (_name, time: number) => this.remove(time), null, 1);
    hairlines.addSignalListener('changed', (_name, time: number, newTime: number) =>
      this.flagAt(time)?.xval(newTime),
    );
    hairlines.addSignalListener('selected', (_name, time: number, selected: boolean) =>
      this.flagAt(time)?.selected(selected),
    );
  }

  private add(time: number, viewModel: LimitsTrendHairlinesViewModel): void {
    const place = viewModel.plugin?.getFlagDivForHairline(time);
    if (!place) return;
    place.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
    const flag = new LimitsTrendHairlineFlagViewModel(time, this._dataModel, this._localisation);
    this.flags.add(flag);
    ko.applyBindingsToNode(place, { template: { name: 'hairlineflag' } }, flag);
  }

  private remove(time: number): void {
    const flag = this.flagAt(time);
    if (!flag) return;
    flag.destroy();
    this.flags.delete(flag);
  }

  private flagAt(time: number): LimitsTrendHairlineFlagViewModel | undefined {
    return [...this.flags].find(({ xval }) => xval() === time);
  }
}
