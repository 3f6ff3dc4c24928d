import { KeepAliveIntervalMs } from '#notifications/interfaces/IConstants.ts';

export const PageState = {
  /** Another page is on its way; the one on show is the old one. */
  Asked: 0,
  Live: 1,
  /** The server refuses, is silent or has ended the subscription. */
  Lost: 2,
} as const;
export type PageState = (typeof PageState)[keyof typeof PageState];

/**
 * Knows whether the page on show is the one that was asked for last, and still kept current. The confirmation of a
 * change and its page come in either order, and pages from before the change may come first.
 */
export class PageLiveness {
  private state: PageState = PageState.Asked;
  private isPageDue = true;
  private unconfirmed = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly report: (state: PageState) => void) {}

  onSubscribe(): void {
    this.unconfirmed = 0;
    this.awaitPage();
  }

  onChange(): void {
    this.unconfirmed++;
    this.awaitPage();
  }

  onChangeConfirmed(): void {
    this.unconfirmed--;
    this.settle();
  }

  onPage(): void {
    this.isPageDue = false;
    this.settle();
  }

  /** The server still keeps the subscription. False when the page is overdue all the same. */
  onKeptAlive(): boolean {
    this.settle();
    return this.state !== PageState.Lost;
  }

  onTrouble(): void {
    this.set(PageState.Lost);
  }

  /** The operator asks again. */
  restart(): void {
    this.set(PageState.Asked);
  }

  dispose(): void {
    clearTimeout(this.timer);
  }

  private awaitPage(): void {
    this.isPageDue = true;
    if (this.state === PageState.Live) this.set(PageState.Asked);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.set(PageState.Lost), KeepAliveIntervalMs);
  }

  private settle(): void {
    if (this.isPageDue || this.unconfirmed) return;
    clearTimeout(this.timer);
    this.set(PageState.Live);
  }

  private set(state: PageState): void {
    if (state === this.state) return;
    this.state = state;
    this.report(state);
  }
}
