import { BannerViewModel } from './BannerViewModel.ts';

/** The totals under a table. They have no header to open them by, so they are open whenever they are there. */
export class FooterViewModel extends BannerViewModel {
  override setSectionVisible(value: boolean, notify = true): void {
    super.setSectionVisible(value, notify);
    this.setVisible(value, notify);
  }
}
