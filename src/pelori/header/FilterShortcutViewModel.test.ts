import { expect, test } from 'vitest';
import { publishCommand } from '#pelori/commands/publishCommand.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { FilterShortcutViewModel } from './FilterShortcutViewModel.ts';

type Arguments = Parameters<FilterShortcutViewModel['initialise']>;

test.each<{ name: string; args: Arguments; command: object }>([
  { name: 'everything', args: [{ label: 'All' }, true], command: { name: undefined, isReset: true } },
  {
    name: 'one filter of a table',
    args: [{ name: 'Running', label: 'Running' }, undefined, 'Name', 'descending', 'Pumps'],
    command: { name: 'Running', isReset: false, sort: 'Name', direction: 'descending', ownerName: 'Pumps' },
  },
])('a click asks for $name', ({ args, command }) => {
  const item = new FilterShortcutViewModel();
  item.initialise(...args);
  expect(item.label()).toBe(args[0].label);
  publishCommand(item);
  expect(bus.last(Constants.TOPIC_FILTER_SHORTCUT)).toMatchObject({ command });
  bus.clear(Constants.TOPIC_FILTER_SHORTCUT);
});
