/*
 * Drives the drop-down bindings in a browser: kyvDropDown, which opens a pane that stands in the
 * markup, and kyvHeaderDropDownButton, which fills a popup from a template. Each test puts its
 * markup into the body, binds it, and then acts by mouse, keyboard or bus message. What counts is
 * what an operator would notice, such as visibility, focus and position. Bindings, timers and
 * options are put back after each test, since the tests share one page.
 */
import '#pelori/tables/listControls.css';
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';

beforeEach(async () => {
  BindingsRegistry.register();
  // The boxes expected further down are worked out for this window size.
  await page.viewport(600, 900);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // The option is static, so it would outlast the test that sets it and keep the popups from the
  // next ones.
  EquipmentAppOptions.hideHeaderDropdownsPlugin = false;
  // Must come before the children are removed, as it disposes of their bindings too. Without it
  // Knockout would refuse to bind the body a second time.
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

function bind(viewModel: object, html: string): void {
  document.body.innerHTML = html;
  ko.applyBindings(viewModel, document.body);
}

const find = (selector: string) => document.querySelector(selector) as HTMLElement;
/**
 * By default checkVisibility disregards the visibility property, and a pane hidden by it would
 * count as shown.
 */
const isShown = (selector: string) => find(selector).checkVisibility({ visibilityProperty: true });

const PANE = `<button id="trigger" data-bind="kyvDropDown: { pane: 'pane', enabled: enabled, autoHeight: true }">Assets</button>
  <div id="pane" class="slidingPanelPane"><button>One</button><button disabled>Two</button><button>Three</button></div>
  <button id="after">After</button>`;

// The steps run with and without a rule that hides the pane by visibility. A browser gives no
// focus to an element hidden in that way, so the pane has to be visible before the focus moves to
// its first button.
test.each(['', '#pane { visibility: hidden }'])(
  'the keyboard opens a pane, walks through it and leaves it: %s',
  async (style) => {
    bind({ enabled: true }, `${PANE}<style>${style}</style>`);
    const focused = () => document.activeElement?.textContent;
    const look = () => ({
      isOpen: isShown('#pane'),
      isAnnouncedOpen: find('#trigger').ariaExpanded,
      class: find('#trigger').className,
      focused: focused(),
    });
    const closed = { isOpen: false, isAnnouncedOpen: 'false', class: '' };
    expect(look()).toMatchObject(closed);
    find('#trigger').focus();
    await userEvent.keyboard('{Enter}');
    expect(look()).toEqual({
      isOpen: true,
      isAnnouncedOpen: 'true',
      class: 'headerTitleBlockActive',
      focused: 'One',
    });
    const steps = [];
    for (const key of ['{ArrowDown}', '{ArrowDown}', '{ArrowUp}']) {
      await userEvent.keyboard(key);
      steps.push(focused());
    }
    // The disabled button is passed over and the ends are joined: down from One gives Three, down
    // again One, and up from there Three.
    expect(steps).toEqual(['Three', 'One', 'Three']);
    await userEvent.keyboard('{Escape}');
    // Escape gives the focus back to the trigger, whereas Tab below closes the pane and lets the
    // focus go on to what follows it.
    expect(look()).toEqual({ ...closed, focused: 'Assets' });
    await userEvent.keyboard(' ');
    await userEvent.keyboard('{ArrowUp}');
    await userEvent.tab();
    expect(look()).toMatchObject({ isOpen: false, focused: 'After' });
  },
);

test('a pane stays while the mouse is near, and until a press elsewhere', () => {
  // The clock is replaced before the pane opens, so that the closing delay runs on it.
  vi.useFakeTimers();
  bind({ enabled: true }, PANE);
  // As in a browser, mouseenter and mouseleave do not bubble, but mousedown does and can be
  // noticed further up.
  const point = (selector: string, type: string) =>
    find(selector).dispatchEvent(new MouseEvent(type, { bubbles: type === 'mousedown' }));
  find('#trigger').click();
  point('#trigger', 'mouseleave');
  // The pane closes 800 ms after the mouse has left. Entering the pane at 700 ms calls that off,
  // and leaving it starts a full 800 anew: still open at 799, closed one later.
  vi.advanceTimersByTime(700);
  point('#pane', 'mouseenter');
  vi.advanceTimersByTime(2000);
  expect(isShown('#pane')).toBe(true);
  point('#pane', 'mouseleave');
  vi.advanceTimersByTime(799);
  expect(isShown('#pane')).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isShown('#pane')).toBe(false);

  find('#trigger').click();
  // A press inside the pane must not count as one elsewhere, or its buttons would vanish under the
  // mouse.
  point('#pane', 'mousedown');
  expect(isShown('#pane')).toBe(true);
  point('#after', 'mousedown');
  expect(isShown('#pane')).toBe(false);
});

test('a disabled trigger opens nothing; a navigation closes what is open', () => {
  const enabled = ko.observable(false);
  bind({ enabled }, PANE);
  find('#trigger').click();
  expect(isShown('#pane')).toBe(false);
  for (const topic of [
    Constants.TOPIC_COMMAND_NAVIGATEINTERNAL,
    Constants.EVENT_SELECTION_CHANGED,
  ] as const) {
    enabled(true);
    find('#trigger').click();
    expect(isShown('#pane')).toBe(true);
    // Disabled again while open: the trigger then opens nothing, but a navigation must still close
    // the pane.
    enabled(false);
    // One payload serves both topics, whose message types differ; hence the cast.
    bus.publish(topic, { command: {}, caller: null } as never);
    expect(isShown('#pane')).toBe(false);
  }
});

// Each box is x, y, width and height in the window of 600 by 900. The trigger ends at 50 + 30 = 80
// and the pane starts at 79. From 500, a width of 200 would pass the edge, so the pane moves left
// to 392 and ends at 592. A width of 700 fits nowhere and starts at 0, and a height of 700 is cut
// to 656.
test.each([
  { name: 'a long pane', left: 10, width: 200, height: 700, box: [10, 79, 200, 656] },
  { name: 'a pane at the edge', left: 500, width: 200, height: 600, box: [392, 79, 200, 600] },
  { name: 'a pane that is too wide', left: 10, width: 700, height: 10, box: [0, 79, 700, 10] },
])('$name stays within the window', ({ left, width, height, box }) => {
  // The wrapper is positioned, so an absolutely placed pane counts from its corner at 20, 20,
  // while the box is measured from the window's corner.
  bind({ enabled: true }, `<div style="position: absolute; inset: 20px">${PANE}</div>`);
  find('#trigger').style.cssText = `position: fixed; top: 50px; left: ${left}px; height: 30px`;
  // Appended, so that inline styles the pane already has remain.
  find('#pane').style.cssText +=
    `width: ${width}px; max-width: none; height: ${height}px; box-sizing: border-box`;
  find('#trigger').click();
  const [x, y, shownWidth, shownHeight] = box;
  const place = { x, y, width: shownWidth, height: shownHeight };
  expect(find('#pane').getBoundingClientRect()).toMatchObject(place);
});

test('a pane in its trigger closes for the messages of its own source alone', () => {
  const choose = vi.fn();
  const control = { choose };
  // Here the pane is a child found by its class, where the other tests name an id. The two event
  // names stand in one string, parted by a space.
  bind(
    { control },
    `<div id="sort" data-bind="kyvDropDown: { pane: 'menu', dropDownPaneIsChild: true, selectionEventSource: control, selectionEventName: 'sortchanged directionchanged' }">
      <button>Sort</button><div class="menu"><button data-bind="click: control.choose">Flow</button></div></div>`,
  );
  for (const topic of ['sortchanged', 'directionchanged'] as const) {
    find('#sort > button').click();
    // A message from another caller and the click on the choice itself both leave the pane open;
    // the same topic with the control as caller closes it.
    bus.publish(topic, { caller: {} });
    find('.menu > button').click();
    expect(isShown('.menu')).toBe(true);
    bus.publish(topic, { caller: control });
    expect(isShown('.menu')).toBe(false);
  }
  expect(choose).toHaveBeenCalledTimes(2);
});

test('a pane that is missing is reported', () => {
  // Both elements are reported, so the failure of the first does not keep the second from being
  // bound.
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  bind({}, `<i data-bind="kyvDropDown: {}"></i><i data-bind="kyvDropDown: { pane: 'none' }"></i>`);
  expect(exception.mock.calls.map(([error]) => (error as Error).message)).toEqual([
    'kyvDropDown requires the the pane element selector',
    'kyvDropDown unable to find pane element none',
  ]);
});

/**
 * With clickBubble off, a click on an entry does not reach the popup by bubbling, so closing
 * cannot depend on that. The button comes from a foreach, which lets a test remove it again.
 */
const POPUP = `<script type="text/html" id="links"><!-- ko foreach: $data --><button data-bind="text: $data, click: $root.open, clickBubble: false"></button><!-- /ko --></script>
  <div data-bind="foreach: buttons"><button class="menuButton" data-bind="kyvHeaderDropDownButton: { templateName: 'links', data: $root.links }">Menu</button></div>`;

test('a header button opens a menu of its own, which any choice closes', async () => {
  const links = ko.observableArray(['Trend']);
  const open = vi.fn();
  const buttons = ko.observableArray([1]);
  bind({ links, open, buttons }, POPUP);
  expect(find('.popup').textContent).toBe('');
  await userEvent.click(find('.menuButton'));
  // Added while the menu is open, to show that it follows its data.
  links.push('Alarms');
  expect(find('.menuButton').className).toContain('headerDropDownButtonActive');
  await userEvent.click(page.getByRole('button', { name: 'Alarms' }));
  expect(open.mock.calls[0]?.[0]).toBe('Alarms');
  expect(isShown('.popup')).toBe(false);
  // The popup has to go with its button, or it would be left behind in the page.
  buttons([]);
  expect(find('.popup')).toBeNull();
});

// A choice is something that acts when pressed: a link, a button, a menu item, or an element with
// a click handler or command. Headings and fields are none, nor is a button with aria-expanded,
// which opens something more. A field inside an element with a handler still counts as a field.
test.each([
  { item: '<h2>Views</h2>', isChoice: false },
  { item: '<label>Find <input /></label>', isChoice: false },
  { item: '<input tabindex="0" />', isChoice: false },
  { item: '<p onclick="">Find <input /></p>', isChoice: false },
  { item: '<button aria-expanded="false">More</button>', isChoice: false },
  { item: '<a href="#"><b>Trend</b></a>', isChoice: true },
  { item: '<button><b>Trend</b></button>', isChoice: true },
  { item: '<p role="menuitem" tabindex="-1">Trend</p>', isChoice: true },
  { item: '<p data-bind="click: () => {}">Trend</p>', isChoice: true },
  { item: '<p onclick="">Trend</p>', isChoice: true },
  { item: '<p data-bind="kyvInvokeCommand: { command: {} }">Trend</p>', isChoice: true },
  { item: '<p data-bind="kyvInvokeCommand: { command: {} }">Trend</p>', isChoice: true, key: '{Enter}' },
  { item: '<p data-bind="kyvInvokeCommand: { command: {} }">Trend</p>', isChoice: true, key: ' ' },
])('only a choice closes a menu: $item $key', async ({ item, isChoice, key }) => {
  const script = `<script type="text/html" id="links">${item}</script>`;
  bind({ links: [], buttons: [1] }, POPUP.replace(/<script.*script>/, script));
  await userEvent.click(find('.menuButton'));
  const pressed = find('.popupContent').firstElementChild as HTMLElement;
  // The item stops its own click and, if it is a choice, leaves the page at once. The menu has to
  // close all the same, so it can rely neither on the click coming up to it nor on the item still
  // being in place.
  const press = vi.fn((event: Event) => {
    event.stopImmediatePropagation();
    if (isChoice) pressed.remove();
  });
  pressed.addEventListener('click', press);
  // The command's element must take the focus and turn Enter or Space into a click, as press
  // listens for clicks alone.
  if (key) {
    pressed.focus();
    await userEvent.keyboard(key);
  } else await userEvent.click(pressed.querySelector('b, input') ?? pressed);
  expect(press).toHaveBeenCalled();
  expect(isShown('.popup')).toBe(!isChoice);
});

test('a host may do without the menus of the header', () => {
  EquipmentAppOptions.hideHeaderDropdownsPlugin = true;
  bind({ links: [], buttons: [1] }, POPUP);
  find('.menuButton').click();
  expect(find('.popup')).toBeNull();
});
