import ko from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { RootLink, type RootLinkConfig } from './RootLink.ts';

interface DisplayLinkConfig extends RootLinkConfig {
  url?: string | null;
  allowDelete: boolean;
  blockOtp: boolean;
}

/** Leads to a display. */
export class DisplayLinkViewModel extends RootLink {
  override VIEW_TEMPLATE_NAME = 'displaylink';
  /** The address of the display; empty while the row is out of use. */
  url = '';
  /** The station shows the display. */
  readonly highlight = ko.observable(false);
  /** The display opens in the station's main window, not on the touch panel. */
  readonly blockOtp = ko.observable(false);
  /** The link is a favourite, which the operator may delete. */
  readonly allowDelete = ko.observable(false);
  /** The link was pressed, and the display hasn't come up yet. */
  readonly pulsate = ko.observable(false);

  override initialise(config: DisplayLinkConfig): void {
    super.initialise(config);
    this.leadTo(config.url ?? '', config.allowDelete, config.blockOtp);
  }

  /** Makes the row that of another link. */
  update(title: string, alarmGroup: string, url: string, allowDelete: boolean, blockOtp: boolean): void {
    this.change(title, alarmGroup, []);
    this.leadTo(url, allowDelete, blockOtp);
    this.pulsate(false);
  }

  override reset(): void {
    super.reset();
    this.leadTo('', false, false);
  }

  selectDisplayLink(): void {
    askStation('CurrentPage', (station) => station.currentPage(this.url));
  }

  private leadTo(url: string, allowDelete: boolean, blockOtp: boolean): void {
    const isOther = url !== this.url;
    this.url = url;
    this.allowDelete(allowDelete);
    // Whoever is about to delete the link that stood here hears of it, also when both are favourites.
    if (isOther) this.allowDelete.valueHasMutated();
    this.blockOtp(blockOtp);
  }
}

export function createDisplayLink(config: DisplayLinkConfig): DisplayLinkViewModel {
  return CellViewModelSelector.createViewModel('displaylink', config) as unknown as DisplayLinkViewModel;
}
