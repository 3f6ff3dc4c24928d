import { expect, test, vi } from 'vitest';
import { CollapsibleViewModelBase } from './CollapsibleViewModelBase.ts';

type Change = (section: CollapsibleViewModelBase) => void;

function stateOf({ sectionVisible, isVisible }: CollapsibleViewModelBase): string {
  if (sectionVisible()) return isVisible() ? 'open' : 'closed';
  return isVisible() ? 'hidden, but open' : 'hidden';
}

test.each<{ name: string; before?: Change; change: Change; state: string; notified?: boolean[] }>([
  {
    name: 'opening a hidden section shows it',
    before: (section) => section.setSectionVisible(false),
    change: (section) => section.setVisible(true),
    state: 'open',
    notified: [true],
  },
  {
    name: 'hiding an open section closes it',
    before: (section) => section.setVisible(true, false),
    change: (section) => section.setSectionVisible(false),
    state: 'hidden',
    notified: [false],
  },
  {
    name: 'hiding while it is set up tells nobody',
    before: (section) => section.setVisible(true, false),
    change: (section) => section.setSectionVisible(false, false),
    state: 'hidden',
  },
  {
    name: 'showing a section leaves it closed',
    before: (section) => section.setSectionVisible(false),
    change: (section) => section.setSectionVisible(true),
    state: 'closed',
  },
  {
    name: 'showing a section that nobody could open opens it',
    before(section) {
      section.isExpandable(false);
      section.setSectionVisible(false);
    },
    change: (section) => section.setSectionVisible(true),
    state: 'open',
    notified: [true],
  },
  { name: 'no change tells nobody', change: (section) => section.setVisible(false), state: 'closed' },
  {
    name: 'the header opens the content',
    change: (section) => section.toggleVisible(),
    state: 'open',
    notified: [true],
  },
])('$name', ({ before, change, state, notified = [] }) => {
  const section = new CollapsibleViewModelBase();
  before?.(section);
  const onVisibleChanged = vi.spyOn(section, 'onVisibleChanged');
  change(section);
  expect(stateOf(section)).toBe(state);
  expect(onVisibleChanged.mock.calls.flat()).toEqual(notified);
});
