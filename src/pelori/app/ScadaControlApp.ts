import ko from 'knockout';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { log } from '#pelori/page/log.ts';
import { AppBase } from './AppBase.ts';
import { ScadaControlViewModel } from './ScadaControlViewModel.ts';
import { serveElements } from './serveElements.ts';

/** The application of a page that shows one table: the summary of the SCADA controllers. */
export class ScadaControlApp extends AppBase<ScadaControlViewModel> {
  constructor(tableDefinition: PagePart) {
    super(new ScadaControlViewModel(tableDefinition));
  }

  protected override initialise(): void {
    this.enableDetectConsoleDegraded();
  }

  protected override afterDomReady(): void {
    serveElements();
  }

  protected override startup(): void {
    const { isInDegradedMode, table } = this.rootViewModel;
    // A table that is open from the start asks for nothing before the server's data are ready.
    if (isInDegradedMode()) table.clearTable();
    else table.reopenTable();
    ko.applyBindings(this.rootViewModel);
  }

  protected override shutdown(): void {
    this.rootViewModel.table.dispose();
  }

  protected override degradedModeChanged(isInDegradedMode: boolean): void {
    super.degradedModeChanged(isInDegradedMode);
    const change = isInDegradedMode ? 'Entering' : 'Exiting';
    log.info`ScadaControlApp::degradedModeChanged | ${change} Telvane degraded mode`;
    if (isInDegradedMode) this.rootViewModel.table.clearTable();
    else this.rootViewModel.table.reopenTable();
  }
}
