import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import { ComposerViewModelSelector } from './ComposerViewModelSelector.ts';
import { MainContentViewModelBase } from './MainContentViewModelBase.ts';

/** Goes on with any part of its kind, and fails when it is told to. */
interface TestPart extends PagePart {
  fails?: boolean;
  kind?: string;
  filters?: [];
}

class Section extends ContentViewModelBase {
  part: TestPart = {};
  override initialise(part: TestPart) {
    if (part.fails) throw new Error('This section fails');
    this.part = part;
  }
  override updateDefinition(part: PagePart) {
    this.part = part;
  }
  override canUpdateDefinition = ({ kind }: TestPart) => kind === this.part.kind;
  override getName = () => String(this.part.name);
  override getFilters = () => this.part.filters ?? null;
  override destroy = vi.fn();
}

let content: MainContentViewModelBase;
const published: [topic: string, message: unknown][] = [];
const topics = [
  Constants.TOPIC_SHOW_NOTIFICATION,
  Constants.TOPIC_HIDE_NOTIFICATION,
  Constants.TOPIC_FILTER_CONFIG,
] as const;
const subscriptions = topics.map((topic) =>
  bus.subscribe(topic, (message) => published.push([topic, message])),
);

beforeEach(() => {
  vi.useFakeTimers();
  new ServerDataDouble();
  ComposerViewModelSelector.register();
  for (const type of ['banner', 'tabular', 'card', 'menu', 'trend', 'frame']) {
    ComposerViewModelSelector.addViewModelType(type, Section, { viewTemplateName: type });
  }
  content = new MainContentViewModelBase();
  vi.runAllTimers();
  published.length = 0;
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const part = (name: string, type = 'tabular', more = {}) => ({ name, type, kind: 'pump', ...more });
const show = (...pageParts: PagePart[]) => {
  content.processViewDefinition({ viewContext: { viewLabel: ' Station ' }, pageParts });
  return content.mainContentViewModels() as Section[];
};
const namesOf = (sections: Section[]) => sections.map((section) => section.getName());

test('each section goes on with one part of the next view, and all follow the order of that view', () => {
  const [first, second, third] = show(part('A'), part('B'), part('C', 'tabular', { kind: 'well' }));
  const sections = show(part('D', 'card'), part('X'), part('A'), part('E'));
  expect(namesOf(sections)).toEqual(['D', 'X', 'A', 'E']);
  expect(sections.slice(1, 3)).toEqual([second, first]);
  expect(first?.destroy).not.toHaveBeenCalled();
  expect(second?.destroy).not.toHaveBeenCalled();
  expect(third?.destroy).toHaveBeenCalledOnce();
  expect(show(part('X', 'tabular', { kind: 'well' }), part('F'))[1]).toBe(first);
  expect(second?.destroy, 'another has its name now').toHaveBeenCalledOnce();
  expect(show()).toEqual([]);
  expect(first?.destroy).toHaveBeenCalledOnce();
});

test('a section that fails leaves the others alone, and so does an unknown one', () => {
  const log = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  expect(namesOf(show(part('A', 'tabular', { fails: true }), part('B', 'hologram'), part('C')))).toEqual([
    'C',
  ]);
  expect(log).toHaveBeenCalledOnce();
});

test.each([
  { name: 'a trend in place of frames', types: ['frame', 'trend', 'Frame'], shown: ['trend'] },
  {
    name: 'only the menus beside frames',
    types: ['tabular', 'menu', 'frame'],
    shown: ['menu'],
    notice: 'Station cannot be shown',
  },
  {
    name: 'cards and menus by their visualization',
    types: ['/Card', 'tabular/MENU'],
    shown: ['Card', 'MENU'],
  },
])('shows $name', ({ types, shown, notice }) => {
  const parts = types.map((text) => {
    const [type, visualization] = text.split('/');
    return { ...part(text, type), visualization };
  });
  expect(show(...parts).map((section) => section.part.type)).toEqual(shown);
  show(part('A'));
  expect(published.map(([topic, message]) => [topic, (message as { title?: string }).title])).toEqual(
    notice
      ? [Constants.TOPIC_SHOW_NOTIFICATION, Constants.TOPIC_HIDE_NOTIFICATION].map((topic) => [topic, notice])
      : [],
  );
});

test('tells the filter pane once about all sections that can be filtered', () => {
  show(part('A', 'tabular', { filters: [] }), part('B'), part('C', 'tabular', { filters: [] }));
  vi.runAllTimers();
  const filters = { title: '', context: null, filters: [] };
  expect(published).toEqual([
    [
      Constants.TOPIC_FILTER_CONFIG,
      [
        { id: 'A', ...filters },
        { id: 'C', ...filters },
      ],
    ],
  ]);
  bus.publish(Constants.TOPIC_FILTER_SHORTCUT, { command: {} });
  content.clearView();
  vi.runAllTimers();
  expect(published.at(-1)).toEqual([Constants.TOPIC_FILTER_CONFIG, []]);
  expect(bus.last(Constants.TOPIC_FILTER_SHORTCUT)).toBeUndefined();
  for (const subscription of subscriptions) subscription.dispose();
});
