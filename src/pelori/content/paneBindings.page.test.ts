/*
 * Checks the two bindings that deal with panes: the splitter, which sizes a pane and stores its
 * width in the station, and the frame, which lays a station window over part of the content area.
 * Both meet through the bus event for a resized content area, which the splitter publishes and the
 * window follows. Doubles stand in for the station, and the clean-up removes the subscription,
 * stubs and fake timers that a test may have left.
 */
import './responsive.css';
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { logLines } from '#hosts/faults/logLines.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';

const resized = vi.fn();
let subscription: BusSubscription;

beforeEach(async () => {
  await page.viewport(1000, 400);
  BindingsRegistry.register();
  subscription = bus.subscribe(Constants.EVENT_CONTENT_AREA_RESIZED, resized);
});

afterEach(() => {
  subscription.dispose();
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function bind(viewModel: object, html: string): void {
  // Without a margin, positions in the viewport equal distances from the left edge, and the
  // expected numbers can be compared directly.
  document.body.style.margin = '0';
  document.body.innerHTML = html;
  ko.applyBindings(viewModel, document.body);
}

const find = (selector: string) => document.querySelector(selector) as HTMLElement;

test('a splitter sets the width of its pane by pointer and keys, and the station keeps it', async () => {
  const station = new StationDouble().install();
  const visible = ko.observable(true);
  // The iframe fills the space to the right. It takes pointer events for its own document, so a
  // drag has to keep hold of the pointer while crossing it.
  const show = () =>
    bind(
      { visible },
      `<div style="display: flex; width: 1000px; height: 300px"><div id="pinPane" style="flex: none; width: 200px" data-bind="visible: visible"></div>
        <div class="splitterVertical" data-bind="kyvSplitter: { resizeSelector: '#pinPane', visible: visible }"></div><iframe style="flex: 1; border: 0"></iframe></div>`,
    );
  const stored = () => station.applicationDictionary.Item('pinPaneSplitterWidthState').Value;
  const width = () => find('#pinPane').offsetWidth;
  const dragTo = (x: number) =>
    userEvent.dragAndDrop(find('.splitterVertical'), document.body, {
      sourcePosition: { x: 3, y: 100 },
      targetPosition: { x, y: 100 },
    });
  try {
    show();
    // The pane's edge goes to the pointer. Were the distance added instead, a grip at 203 moved to
    // 659 would turn 200 into 656.
    for (const [x, expected] of [
      [659, 659],
      [250, 250],
    ] as const) {
      await dragTo(x);
      expect({ width: width(), stored: stored() }).toEqual({ width: expected, stored: `${expected}px` });
    }
    // The drag has left the focus on the splitter. Two steps right and one left make one step of
    // 16 px, from 250 to 266.
    await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowLeft}');
    expect({ width: width(), stored: stored() }).toEqual({ width: 266, stored: '266px' });
    await dragTo(990);
    // Far beyond the limit; the pane must not follow the pointer there.
    expect(width()).toBeLessThan(660);

    // Changed behind the splitter's back, while the pane still has 266 px. The pane takes it over
    // when it is shown again.
    station.applicationDictionary.Item('pinPaneSplitterWidthState').Value = '300px';
    for (const isVisible of [false, true]) {
      resized.mockClear();
      visible(isVisible);
      // Hiding and showing each change the room for the content, and each is announced once.
      expect(resized).toHaveBeenCalledOnce();
    }
    expect(width()).toBe(300);
    // The body has to be released first, as Knockout refuses to bind it twice.
    ko.cleanNode(document.body);
    station.applicationDictionary.Item('pinPaneSplitterWidthState').Value = '900px';
    show();
    // A stored width is limited too: 900 becomes 660.
    expect(width()).toBe(660);

    ko.cleanNode(document.body);
    station.applicationDictionary.Item('pinPaneSplitterWidthState').Value = '300px';
    bind(
      {},
      `<div style="display: flex"><div id="pinPane" style="flex: none; width: 200px"></div><i data-bind="kyvSplitter: { resizeSelector: '#pinPane' }"></i></div>`,
    );
    expect(width(), 'of a pane that is always shown').toBe(300);
  } finally {
    // Also after a failed expectation, so that the next test really has no station.
    station.remove();
  }
});

test('a splitter works without a station, and reports a pane that is missing', async () => {
  const errors = logLines('error');
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  bind(
    {},
    `<div style="display: flex"><div id="pane" style="width: 100px"></div>
      <i class="splitterVertical" data-bind="kyvSplitter: { resizeSelector: '#pane' }"></i><i data-bind="kyvSplitter: { resizeSelector: '#none' }"></i></div>`,
  );
  find('.splitterVertical').focus();
  await userEvent.keyboard('{ArrowLeft}');
  // One step to the left, 100 - 16, without anywhere to store it.
  expect(find('#pane').offsetWidth).toBe(84);
  expect(errors).toEqual([expect.stringContaining('matches selector #none')]);
  // The missing pane is a logged line, not an exception, and the other splitter still works.
  expect(exception).not.toHaveBeenCalled();
});

test("a station window covers the content area below its element for as long as the element's there", () => {
  // Comes before the binding, so that the timers it starts are already the fake ones.
  vi.useFakeTimers();
  vi.spyOn(PeloriFunctionalLogger, 'error').mockReturnValue();
  const popup = { SetPosition: vi.fn(), SetVisible: vi.fn(), Close: vi.fn() };
  const CreateEmbeddedPopupWindow = vi.fn().mockReturnValueOnce(null).mockReturnValue(popup);
  vi.stubGlobal('NVQPopupBehavior', { CreateEmbeddedPopupWindow });
  const frames = ko.observableArray(['refused', 'pump', 'second']);
  bind(
    { frames },
    `<div id="mainContent" style="margin: 20px 0 0 50px; width: 500px; height: 300px"><p style="margin: 0; height: 40px"></p>
      <!-- ko foreach: frames --><div data-bind="kyvFrame: { url: $data }"></div><!-- /ko --></div>`,
  );
  vi.advanceTimersByTime(1500);
  // The first element is refused a window and the second gets one. The third doesn't ask while
  // that is open.
  expect(CreateEmbeddedPopupWindow.mock.calls.map(([url]) => url)).toEqual(['refused', 'pump']);
  // Left is the margin of 50; top is 20 of margin plus 40 of paragraph; the height is what
  // remains, 300 - 40.
  expect(CreateEmbeddedPopupWindow).toHaveBeenLastCalledWith('pump', document, 50, 60, 500, 260);

  const resize = (height: number) => {
    find('#mainContent').style.height = `${height}px`;
    bus.publish(Constants.EVENT_CONTENT_AREA_RESIZED);
  };
  resize(0);
  resize(200);
  // An area without height hides the window rather than placing it, so just one position is set.
  expect(popup.SetVisible.mock.calls).toEqual([[false], [true]]);
  // The order is left, right, top, bottom: 50 + 500 = 550 and 20 + 200 = 220.
  expect(popup.SetPosition.mock.calls).toEqual([[50, 550, 60, 220]]);
  frames([]);
  expect(popup.Close).toHaveBeenCalledOnce();
  CreateEmbeddedPopupWindow.mockReturnValueOnce(null);
  frames(['late']);
  vi.advanceTimersByTime(1500);
  // A refused window is asked for again later, now with 200 - 40 = 160 as height.
  expect(CreateEmbeddedPopupWindow.mock.calls.slice(2)).toEqual([
    ['late', document, 50, 60, 500, 160],
    ['late', document, 50, 60, 500, 160],
  ]);
});
