import ko from 'knockout';
import { Constants } from '#pelori/page/Constants.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { TabularViewModel } from './TabularViewModel.ts';

/** A table of one row, shown as a strip: what matters most above a display, or the totals under a table. */
export class BannerViewModel extends TabularViewModel {
  override navigationContext: string = Constants.NAV_CONTEXT_BANNER;
  readonly bannerTitle = ko.pureComputed(() => this.title() || StringTable.translateString('summary'));

  constructor() {
    super();
    this._scrollWindowSizeDesired(1);
    this.isVisible(true);
  }
}

/** The totals under a table. They have no header to open them by, so they are open whenever they are there. */
export class FooterViewModel extends BannerViewModel {
  override setSectionVisible(value: boolean, notify = true): void {
    super.setSectionVisible(value, notify);
    this.setVisible(value, notify);
  }
}
