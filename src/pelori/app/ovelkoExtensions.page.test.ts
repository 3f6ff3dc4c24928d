/*
 * Binds a real drop-down to an observable that holds an object and checks both directions: a
 * change in the element chooses the object, and a newly chosen object changes the element.
 */
import ko from 'knockout';
import { expect, test } from 'vitest';
import { installOvelkoExtensions } from './ovelkoExtensions.ts';

test('a drop-down of objects holds the chosen object', () => {
  installOvelkoExtensions();
  const lists = ['Pumps', 'Valves'].map((name) => ({ name }));
  const chosen = ko.observable<object | undefined>(lists[1]);
  const select = document.body.appendChild(document.createElement('select'));
  select.dataset.bind = 'objectSelect: chosen, options: lists, optionsValue: keyOf, optionsText: "name"';
  ko.applyBindings({ chosen, lists, keyOf: ({ name }: { name: string }) => name }, select);
  expect(select.value).toBe('Valves');

  select.value = 'Pumps';
  select.dispatchEvent(new Event('change'));
  expect(chosen()).toBe(lists[0]);
  chosen(lists[1]);
  expect(select.value).toBe('Valves');

  // Unbinding also takes the element out of the document and ends its subscription to `chosen`.
  (ko as unknown as { unapplyBindings(node: Node): void }).unapplyBindings(select);
  expect(select.isConnected).toBe(false);
  expect(chosen.getSubscriptionsCount()).toBe(0);
});
