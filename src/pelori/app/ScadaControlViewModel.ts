/*
 * Builds the root view model around one table. The fields are set as soon as super() returns, so
 * the table exists when the constructor hands it the definition; ScadaControlApp later clears,
 * reopens and disposes of this same table.
 */
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { NotificationZoneViewModel } from '#pelori/notices/NotificationZoneViewModel.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { TabularViewModel } from '#pelori/tables/TabularViewModel.ts';
import { RootViewModel } from '#pelori/views/RootViewModel.ts';

/** A page with one table: the summary of the SCADA controllers. */
export class ScadaControlViewModel extends RootViewModel {
  override readonly consoleDegradedErrorMsg = StringTable.translateString('scadaconsoledegraded');
  readonly table = new TabularViewModel();
  readonly notificationZoneViewModel = new NotificationZoneViewModel();

  constructor(tableDefinition: PagePart) {
    super();
    this.table.initialise(tableDefinition);
  }
}
