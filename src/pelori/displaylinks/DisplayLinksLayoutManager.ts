import { layOutPage } from './LayoutManager.ts';

/** Divides the page of display links into a header, the links and a footer. */
export class DisplayLinksLayoutManager {
  static layout: HTMLElement | null = null;

  static initialise(): void {
    DisplayLinksLayoutManager.layout ??= layOutPage();
  }

  static getState(): { southHidden: boolean } {
    return { southHidden: DisplayLinksLayoutManager.footer?.hidden !== false };
  }

  static initInnerLayout(): void {}

  /** The style sheet lays the panes out whenever the links change; other links begin at their top. */
  static resizeAll(): void {
    DisplayLinksLayoutManager.layout?.querySelector('.scrollArea')?.scrollTo(0, 0);
  }

  static showHighlightedLink(): void {
    const link = DisplayLinksLayoutManager.layout?.querySelector('.highlightDisplayLink');
    link?.scrollIntoView({ block: 'nearest' });
  }

  static showFooter(): void {
    if (DisplayLinksLayoutManager.footer) DisplayLinksLayoutManager.footer.hidden = false;
  }

  static hideFooter(): void {
    if (DisplayLinksLayoutManager.footer) DisplayLinksLayoutManager.footer.hidden = true;
  }

  private static get footer(): HTMLElement | null | undefined {
    return DisplayLinksLayoutManager.layout?.querySelector<HTMLElement>(':scope > .ui-layout-south');
  }
}
