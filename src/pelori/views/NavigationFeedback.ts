import ko from 'knockout';
import { FailedToLoadViewNotification } from '#pelori/notices/NotificationViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { isPressedByKeyboard, showBusy } from '#pelori/page/showBusy.ts';
import type { InputContext } from '#pelori/page/ViewContext.ts';

/** Where the keyboard goes on from display to display: the arrows to the neighbours, and the fields beside the display. */
const LASTING_PLACES = '.nextPrev > :enabled:not(.opensMenu), #pinPane :is(input, select)';

/** Until a display that the server has failed to tell is asked for again, in ms. */
const RETRY_PAUSE = 30_000;

/** What the operator learns of the newest navigation beside the display itself. */
export class NavigationFeedback {
  /** The server owes the page a display. */
  readonly isWaiting = ko.observable(false);
  private endBusy = () => {};
  private askAgain = () => {};
  private retry: ReturnType<typeof setTimeout> | undefined;
  private isByKeyboard = false;

  /** @param askAgain runs a while after the server has failed: there may be nobody to press anything */
  begin(request: InputContext, askAgain: () => void): void {
    this.reset();
    this.askAgain = askAgain;
    bus.publish(Constants.TOPIC_NAVIGATING, request);
    this.endBusy = showBusy();
    this.isByKeyboard = isPressedByKeyboard();
    this.isWaiting(true);
    // What was asked for before no longer matters.
    bus.publish(Constants.TOPIC_HIDE_NOTIFICATION, FailedToLoadViewNotification.SOURCE_ID);
  }

  /** The display has changed: the keyboard goes on from its heading, unless it is at a place that lasts. */
  complete(): void {
    const { activeElement } = document;
    const isAtLastingPlace = activeElement?.matches(LASTING_PLACES) && activeElement.checkVisibility();
    if (this.isByKeyboard && !isAtLastingPlace) document.querySelector('h1')?.focus();
    this.end();
  }

  fail(point: string | null | undefined, reason: FailedToLoadViewNotification['reason']): void {
    this.end();
    if (reason === 'cannotConnectToServerHelp') this.retry = setTimeout(this.askAgain, RETRY_PAUSE);
    const name = point === Constants.POINT_TOPLEVEL_ASSET ? null : point;
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, new FailedToLoadViewNotification(name, reason));
  }

  end(): void {
    this.reset();
    bus.publish(Constants.TOPIC_NAVIGATING, null);
  }

  private reset(): void {
    clearTimeout(this.retry);
    this.endBusy();
    this.isByKeyboard = false;
    this.isWaiting(false);
  }
}
