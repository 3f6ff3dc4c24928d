/*
 * Checks how loosely typed server records become view definitions, and how contexts identify a
 * section.
 */
import { expect, test } from 'vitest';
import { ColumnDefinition, ContentLinksDefinition, FilterDefinition, Utils } from './ViewDefinition.ts';

// Only the listed fields are compared. Texts are converted, so "3px" gives 3 and "FALSE" gives
// false, while "wide" can't be read and falls back to 5. A priority of 0 is a value of its own and
// must not become the default 10.
test.each([
  { record: {}, expected: { width: 5, visible: true, sortable: false, priority: 10, elementType: '' } },
  {
    record: { width: '3px', visible: 'FALSE', sortable: 1 },
    expected: { width: 3, visible: false, sortable: true },
  },
  {
    record: { width: 'wide', visible: 'yes', priority: 0 },
    expected: { width: 5, visible: true, priority: 0 },
  },
  { record: { width: true, visible: '0', name: 7 }, expected: { width: 1, visible: false, name: '7' } },
])('a column read from $record', ({ record, expected }) => {
  expect(new ColumnDefinition(record)).toMatchObject(expected);
});

test('an updated column changes its label in place and forgets what the new record lacks', () => {
  const column = new ColumnDefinition({ label: 'Level', units: 'm', priority: 1 });
  const labels: string[] = [];
  // A Knockout subscription hears later changes only, so "Level" is not in the list. "Flow"
  // arrives only if update writes to the same observable and doesn't replace it.
  column.label.subscribe((label) => labels.push(label));
  column.update({ label: 'Flow' });
  expect(labels).toEqual(['Flow']);
  expect(column.units()).toBe('');
  expect(column.priority).toBe(10);
});

test('a filter without a default sort has none', () => {
  // A null direction is kept as null, while the missing sort column leaves its field undefined.
  const filter = new FilterDefinition({ name: 'Alarm', isFavourite: 'true', defaultSortDirection: null });
  expect(filter).toMatchObject({ name: 'Alarm', shortcut: true, direction: null, state: false });
  expect(filter.sort).toBeUndefined();
});

test('content links keep their items, with or without a heading', () => {
  const items = [{ content: { label: 'Trend' } }];
  expect(new ContentLinksDefinition().groups).toEqual([]);
  expect(new ContentLinksDefinition([{ items }, { content: { label: 'Views' } }]).groups).toEqual([
    { label: null, icon: null, items },
    { label: 'Views', icon: null, items: undefined },
  ]);
});

test('a section is known by the values of its context', () => {
  expect(Utils.getTableKey()).toBe('Key');
  // The key is built from the values alone, in the order of the members; null and 0 are written
  // out.
  expect(Utils.getTableKey({ type: 'Wells0', point: 0, asset: null })).toBe('Key_Wells0_0_null');
  // Two absent contexts don't match, so sections without one are not taken for the same.
  expect(Utils.isContextEqual(undefined, undefined)).toBe(false);
  const context = { a: 1, b: { c: [2, null] } };
  expect(Utils.isContextEqual(context, { b: { c: [2, null] }, a: 1 })).toBe(true);
  // These differ by a missing member, a renamed one, an object in place of an array with the same
  // entries, and null in place of an object.
  for (const other of [
    { a: 1 },
    { a: 1, c: context.b },
    { a: 1, b: { c: { 0: 2, 1: null } } },
    { a: 1, b: null },
  ]) {
    expect(Utils.isContextEqual(context, other)).toBe(false);
  }
});
