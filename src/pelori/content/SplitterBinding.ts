import ko, { type MaybeObservable } from 'knockout';
import { CoreStateManager } from '#core/interop/StateManager.ts';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { followDrags } from '#core/utils/followDrags.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { log } from '#pelori/page/log.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';

interface SplitterConfiguration {
  /** Finds the pane that the splitter resizes. */
  resizeSelector: string;
  /** The pane stays below this share of what holds it. */
  maxWidthPercent?: number;
  /** Whether the pane is shown. */
  visible?: MaybeObservable<boolean>;
}

const KEY_STEP_PX = 16;

/** Makes a bar set the width of the pane on its left, by mouse, finger or arrow keys. The station keeps the width. */
export class SplitterBinding {
  static init(bar: HTMLElement, valueAccessor: () => MaybeObservable<SplitterConfiguration>): void {
    const { resizeSelector, maxWidthPercent = 66 } = ko.unwrap(valueAccessor());
    const pane = document.querySelector<HTMLElement>(resizeSelector);
    if (!pane) {
      log.error`SplitterBinding::init | no element to resize found that matches selector ${resizeSelector}`;
      return;
    }
    bar.role = 'separator';
    bar.ariaOrientation = 'vertical';
    bar.tabIndex = 0;
    // Also a stored width, and after the window has become smaller.
    pane.style.maxWidth = `${maxWidthPercent}%`;

    const resize = (width: number) => {
      const percent = (width / (pane.parentElement?.clientWidth ?? 0)) * 100;
      if (width >= 0 && percent < maxWidthPercent) setWidth(bar, pane, width);
    };
    const endDrags = followDrags(bar, {
      onDrag: ({ clientX }) => resize(clientX - pane.getBoundingClientRect().left),
      onDragEnd: () => storeWidth(pane),
    });
    ko.utils.domNodeDisposal.addDisposeCallback(bar, endDrags);
    listenWhileBound<KeyboardEvent>(bar, 'keydown', (event) => {
      const step = { ArrowLeft: -KEY_STEP_PX, ArrowRight: KEY_STEP_PX }[event.key];
      if (!step) return;
      event.preventDefault();
      resize(pane.offsetWidth + step);
      storeWidth(pane);
    });
  }

  static update(bar: HTMLElement, valueAccessor: () => MaybeObservable<SplitterConfiguration>): void {
    const { resizeSelector, visible } = ko.unwrap(valueAccessor());
    const pane = document.querySelector<HTMLElement>(resizeSelector);
    const width = ConvUtil.toNumber(
      CoreStateManager.getInstance().getState(Constants.PINPANE_DICTIONARY_SPLITTER_WIDTH),
    );
    const isShown = ko.unwrap(visible);
    // The browser would lay the page out to measure a pane that isn't there.
    if (isShown === false) bus.publish(Constants.EVENT_CONTENT_AREA_RESIZED);
    else if (pane) setWidth(bar, pane, width > 0 ? width : null);
  }
}

/** Without a width, the pane keeps its own. */
function setWidth(bar: HTMLElement, pane: HTMLElement, width: number | null): void {
  if (width !== null) pane.style.width = `${width}px`;
  const whole = pane.parentElement?.clientWidth || 1;
  bar.ariaValueNow = String(Math.round((100 * pane.offsetWidth) / whole));
  bus.publish(Constants.EVENT_CONTENT_AREA_RESIZED);
}

function storeWidth({ style: { width } }: HTMLElement): void {
  if (!width || !sorvikEnvironmentExists()) return;
  try {
    CoreStateManager.getInstance().saveState(Constants.PINPANE_DICTIONARY_SPLITTER_WIDTH, width);
  } catch (error) {
    PeloriFunctionalLogger.exception(error, 'SplitterBinding::storeWidth');
  }
}
