import ko from 'knockout';
import { log } from '#pelori/page/log.ts';
import { AppBase, type RootViewModel } from './AppBase.ts';

export interface ScadaControlRoot extends RootViewModel {
  readonly table: {
    /** Removes the rows and gives the server's cursor up. */
    clearTable(): void;
    /** Lets the table ask for its rows again. */
    reopenTable(): void;
    dispose(): void;
  };
}

/** The application of a page that shows one table: the summary of the SCADA controllers. */
export class ScadaControlApp extends AppBase<ScadaControlRoot> {
  protected override initialise(): void {
    this.enableDetectConsoleDegraded();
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
