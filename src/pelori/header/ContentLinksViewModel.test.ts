import { afterEach, expect, test } from 'vitest';
import { ContentLinksDefinition } from '#pelori/data/ViewDefinition.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { ContentLinksViewModel } from './ContentLinksViewModel.ts';

afterEach(() => {
  EquipmentAppOptions.hideExternalContentLinks = true;
});

const link = (label: string, action: string, isCurrent = false) => ({
  isCurrent,
  content: { label },
  command: { action },
});

test.each([
  { hideExternalContentLinks: true, groups: { '-': ['Trend'] } },
  { hideExternalContentLinks: false, groups: { '-': ['Manual', 'Trend'], Web: ['Maker'] } },
])('external links are hidden: $hideExternalContentLinks', ({ hideExternalContentLinks, groups }) => {
  EquipmentAppOptions.hideExternalContentLinks = hideExternalContentLinks;
  const links = new ContentLinksViewModel();
  links.processItems(
    new ContentLinksDefinition([
      { items: [link('Manual', 'NavigateExternal'), link('Trend', 'NavigateInternal', true)] },
      { content: { label: 'Web' }, items: [link('Maker', 'NavigateExternal')] },
      { content: { label: 'Empty' } },
    ]),
  );
  const shown = links.contentGroups().map(({ label, items }) => [label, items.map((item) => item.label())]);
  expect(Object.fromEntries(shown)).toEqual(groups);
  expect(links.currentLabel()).toBe('Trend');

  const [group] = links.contentGroups();
  const items = group?.items.map((item) => link(`New ${item.label()}`, ''));
  links.processItems(new ContentLinksDefinition([{ items }]));
  expect(links.contentGroups()[0]).toBe(group);
  expect(group?.firstItem()?.command.action).toBeNull();
  expect(links.currentLabel()).toBe('Views');
  links.processItems(new ContentLinksDefinition(null));
  expect(links.contentGroups()).toEqual([]);
});
