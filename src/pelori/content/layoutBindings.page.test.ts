/*
 * Binds small pieces of markup to view models and checks in a real browser what an operator meets:
 * sections that open and close, a screen that covers the console, and an area that is scrolled by
 * dragging. Each test fills the page body through one helper, and the clean-up releases that body
 * so that the next test can bind it again.
 */
import '#pelori/page/bindings.css';
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { StationAutomation } from '#core/interop/StationAutomation.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { CollapsibleViewModelBase } from '#pelori/sections/CollapsibleViewModelBase.ts';
import { DragScrollBinding } from '#pelori/shapes/DragScrollBinding.ts';

beforeEach(() => {
  BindingsRegistry.register();
  ko.bindingHandlers.kyvDragScroll = DragScrollBinding;
});

afterEach(() => {
  // Comes before the children are removed: Knockout finds what is bound below the body only while
  // it is still there. A body that stays bound would make the next applyBindings throw.
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

function bind(viewModel: object, html: string): void {
  document.body.innerHTML = html;
  ko.applyBindings(viewModel, document.body);
}

const find = (selector: string) => document.querySelector(selector) as HTMLElement;
/**
 * Looks at the element's own display alone; one inside a hidden parent would still count as shown.
 */
const isShown = (selector: string) => getComputedStyle(find(selector)).display !== 'none';

const SECTION = `<section data-bind="kyvCollapsible: $data">
  <div class="header">Pumps <span class="expandCollapseArrow"></span></div><div class="content">P-101</div></section>`;

/**
 * Has what the collapsible binding works with here. It starts closed, so a test sees the first
 * opening as a change.
 */
class Section {
  readonly isVisible = ko.observable(false);
  readonly isExpandable: ko.Observable<boolean>;
  constructor(isExpandable: boolean) {
    this.isExpandable = ko.observable(isExpandable);
  }
  toggleVisible() {
    this.isVisible(!this.isVisible());
  }
}

test('mouse and keyboard open and close a section', async () => {
  bind(new Section(true), SECTION);
  const state = () => [isShown('.content'), find('.header').ariaExpanded, find('.header').className];
  const closed = [false, 'false', 'header sectionHeader expandable'];
  const open = [true, 'true', 'header sectionHeader expandable expanded'];
  expect(state()).toEqual(closed);
  await userEvent.click(find('.header'));
  expect(state()).toEqual(open);
  // Goes to the element with the focus, which the click before has given to the header.
  await userEvent.keyboard('{Enter}');
  expect(state()).toEqual(closed);
  await userEvent.keyboard(' ');
  expect(state()).toEqual(open);
});

test('a section that is not expandable follows its view model alone', async () => {
  const section = new Section(false);
  bind(section, SECTION);
  await userEvent.click(find('.header'));
  expect(isShown('.content')).toBe(false);
  expect(find('.header').className).toBe('header sectionHeader');
  // The header can't be reached with the Tab key either, as there is nothing to operate.
  expect(find('.header').tabIndex).toBe(-1);
  section.toggleVisible();
  expect(isShown('.content')).toBe(true);
});

test('a section without a header is open, and opens again with the section', () => {
  // Without a header nobody could open the content by hand, so it has to be open as soon as it is
  // bound.
  const section = new CollapsibleViewModelBase();
  bind(section, '<section data-bind="kyvCollapsible: $data">P-101</section>');
  expect(section.isVisible()).toBe(true);
  section.setSectionVisible(false);
  section.setSectionVisible(true);
  expect(section.isVisible()).toBe(true);
});

test('a degraded console takes every click and says why', () => {
  const showMessage = vi.spyOn(StationAutomation, 'showMessageZoneText').mockReturnValue(null);
  const visible = ko.observable(true);
  const message = ko.observable('Degraded');
  const screen = { visible, message };
  bind({ screen }, '<button>Start</button><p data-bind="kyvTranslucentScreen: screen"></p>');
  // A point just inside the button's corner. The topmost element there is the one that a click
  // would hit.
  const { left, top } = find('button').getBoundingClientRect();
  const topmost = () => document.elementFromPoint(left + 1, top + 1);
  expect(topmost()?.className).toBe('translucentScreen');
  message('Still degraded');
  find('.translucentScreen').click();
  visible(false);
  expect(topmost()).toBe(find('button'));
  const texts = showMessage.mock.calls.map(([text]) => text);
  // One text for each step above: on binding, on the new message, on the click, and an empty one
  // when the screen goes.
  expect(texts).toEqual(['Degraded', 'Still degraded', 'Still degraded', '']);
  // Hiding leaves the element in the page, and neither message nor click has added a second.
  expect(document.querySelectorAll('.translucentScreen')).toHaveLength(1);
});

test('a drag on a link scrolls the area around it and follows no link', async () => {
  bind(
    {},
    `<div class="scrollArea" style="height: 200px; overflow: auto"><div style="height: 350px"></div>
      <a href="#followed" data-bind="kyvDragScroll: $data">Link</a><div style="height: 900px"></div></div>`,
  );
  // Counts the clicks that get through to the link, and keeps the page from going to its target.
  const onClick = vi.fn((event: Event) => event.preventDefault());
  const link = find('a');
  link.addEventListener('click', onClick);
  const area = find('.scrollArea');
  // The link stands 350 px down, so this brings it to 50 px below the top of the 200 px area,
  // where the pointer can reach it.
  area.scrollTop = 300;
  const dragBy = (distance: number) =>
    userEvent.dragAndDrop(link, document.body, {
      sourcePosition: { x: 5, y: 5 },
      targetPosition: { x: 5, y: link.getBoundingClientRect().top + 5 + distance },
    });

  const result = () => ({ scrollTop: area.scrollTop, clicks: onClick.mock.calls.length });
  await dragBy(3);
  // A movement of 3 px is still a click and scrolls nothing.
  expect(result()).toEqual({ scrollTop: 300, clicks: 1 });
  await dragBy(120);
  // Dragging down by 120 takes the area back from 300 to 180. The link moves along under the
  // pointer, so the browser would report a click at the end; the count must stay at 1.
  expect(result()).toEqual({ scrollTop: 180, clicks: 1 });
  await userEvent.click(link);
  // The click held back after the drag must not cost the operator the next one.
  expect(result()).toEqual({ scrollTop: 180, clicks: 2 });
});
