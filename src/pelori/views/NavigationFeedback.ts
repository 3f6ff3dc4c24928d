import ko from 'knockout';
import { FailedToLoadViewNotification } from '#pelori/notices/NotificationViewModels.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { isPressedByKeyboard, showBusy } from '#pelori/page/showBusy.ts';
import type { InputContext } from '#pelori/page/ViewContext.ts';

/** Where the keyboard goes on from display to display: the arrows to the neighbours, and the fields beside the display. */
const LASTING_PLACES = '.nextPrev > :enabled:not(.opensMenu), #pinPane :is(input, select)';

/** What the operator learns of the newest navigation beside the display itself. */
export class NavigationFeedback {
  /** The server owes the page a display. */
  readonly isWaiting = ko.observable(false);
  private endBusy = () => {};
  private isByKeyboard = false;

  begin(request: InputContext): void {
    this.end();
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
    const name = point === Constants.POINT_TOPLEVEL_ASSET ? null : point;
    bus.publish(Constants.TOPIC_SHOW_NOTIFICATION, new FailedToLoadViewNotification(name, reason));
  }

  private end(): void {
    bus.publish(Constants.TOPIC_NAVIGATING, null);
    this.endBusy();
    this.isByKeyboard = false;
    this.isWaiting(false);
  }
}
