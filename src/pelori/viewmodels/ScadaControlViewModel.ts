import { StringTable } from '#pelori/StringTable.ts';
import type { PagePart } from './ContentViewModelBase.ts';
import { RootViewModel } from './RootViewModel.ts';
import { TabularViewModel } from './TabularViewModel.ts';

/** A page with one table: the summary of the SCADA controllers. */
export class ScadaControlViewModel extends RootViewModel {
  override readonly consoleDegradedErrorMsg = StringTable.translateString('scadaconsoledegraded');
  readonly table = new TabularViewModel();

  constructor(tableDefinition: PagePart) {
    super();
    this.table.initialise(tableDefinition);
  }
}
