import ko, { type AllBindings, type MaybeObservable } from 'knockout';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import { EmbeddedPopupWindow } from './EmbeddedPopupWindow.ts';

const RETRY_DELAY_MS = 1500;

/** Lays a window of the station over the content area, from its element down. There is one at a time. */
export class FrameBinding {
  private static owner: HTMLElement | null = null;

  static init(
    element: HTMLElement,
    valueAccessor: () => { url: MaybeObservable<string> },
    _allBindings: AllBindings,
    viewModel: unknown,
  ): void {
    const area = document.getElementById('mainContent');
    if (!area) {
      log.error`FrameBinding::init | Failed to find mainContent element`;
      return;
    }
    if (FrameBinding.owner) {
      log.error`FrameBinding::init | An embedded popup window should not already exist`;
      return;
    }
    const url = ko.unwrap(valueAccessor().url);
    log.loop`FrameBinding::init | Initialising frame for url: ${url}`;

    let popup: EmbeddedPopupWindow | null = null;
    const subscriptions: BusSubscription[] = [];
    const open = () => {
      popup = FrameBinding.owner ? null : EmbeddedPopupWindow.Create(url, ...frameRectangle(element, area));
      if (!popup) return;
      // Only now: a frame that the station has refused must not keep another one out.
      FrameBinding.owner = element;
      subscriptions.push(
        bus.subscribe(Constants.EVENT_CONTENT_AREA_RESIZED, fit),
        bus.subscribe(Constants.TOPIC_DATA_UPDATE, fit),
        bus.subscribe(ContentViewModelBase.EVENT_DESTROY, ({ caller }) => {
          if (caller === viewModel) close();
        }),
      );
    };
    const fit = () => {
      const [left, top, width, height] = frameRectangle(element, area);
      const hasRoom = width > 0 && height > 0;
      if (hasRoom) popup?.setPosition(left, top, width, height);
      popup?.setVisible(hasRoom);
    };
    const close = () => {
      clearTimeout(retry);
      for (const subscription of subscriptions.splice(0)) subscription.dispose();
      popup?.close();
      popup = null;
      if (FrameBinding.owner === element) FrameBinding.owner = null;
    };
    open();
    const retry = popup ? undefined : setTimeout(open, RETRY_DELAY_MS);
    ko.utils.domNodeDisposal.addDisposeCallback(element, close);
  }
}

/** Left, top, width and height in the page: as wide as the area, from the element's top to the area's bottom. */
function frameRectangle(element: Element, area: Element): [number, number, number, number] {
  const { left, width, bottom } = area.getBoundingClientRect();
  const { top } = element.getBoundingClientRect();
  return [left + scrollX, top + scrollY, width, bottom - top];
}
