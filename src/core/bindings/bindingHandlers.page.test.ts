/*
 * Registers the three binding handlers with Knockout and applies them to real elements in the
 * page's document. Registrations are global to Knockout and outlast each test, while the bound
 * elements are removed, so the order of the tests matters.
 */
import ko from 'knockout';
import { afterEach, expect, test, vi } from 'vitest';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { SorvikTsLogger } from '#core/logging/SorvikTsLogger.ts';
import { SorvikTsBundledForeachOvelkoBindingHandler } from './SorvikTsBundledForeachOvelkoBindingHandler.ts';
import { SorvikTsLocaleOvelkoBindingHandler } from './SorvikTsLocaleOvelkoBindingHandler.ts';
import { SorvikTsPropertyOvelkoBindingHandler } from './SorvikTsPropertyOvelkoBindingHandler.ts';

const localisation = SorvikTsLocalisation.instance;
const logger = SorvikTsLogger.instance;

function bind(html: string, viewModel: object): HTMLElement {
  const root = document.createElement('div');
  root.innerHTML = html;
  document.body.append(root);
  ko.applyBindings(viewModel, root);
  return root;
}

afterEach(() => {
  // Disposes of the bindings below the body before the elements go, so that no observable still
  // updates them.
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

// Has to run before the test that registers the property handler successfully, since it expects
// the static logger to be unset still.
test('a handler needs a name and keeps the one that it took first', () => {
  const error = vi.spyOn(logger, 'error').mockReturnValue();
  const info = vi.spyOn(logger, 'info').mockReturnValue();

  SorvikTsPropertyOvelkoBindingHandler.register(logger, localisation, '');
  expect(error).toHaveBeenCalledWith(
    'SPA',
    'SorvikTsPropertyOvelkoBindingHandler.register name has to be provided.',
  );

  SorvikTsPropertyOvelkoBindingHandler.register(logger, localisation, 'text');
  expect(info).toHaveBeenCalledWith(
    'SPA',
    'SorvikTsPropertyOvelkoBindingHandler.register binding handler with text already registered.',
  );
  expect(SorvikTsPropertyOvelkoBindingHandler.logger).toBeUndefined();
});

test('localeString shows the text of its key', async () => {
  SorvikTsLocaleOvelkoBindingHandler.register(logger, localisation);
  const root = bind(
    `<b data-bind="localeString: 'Now'">old</b> <b data-bind="localeString: 'resetZoom'"></b>`,
    {},
  );
  // The text arrives only after a promise, hence the polling. It replaces the "old" of the first
  // element.
  await expect.poll(() => root.textContent).toBe('I18N(Now) I18N(resetZoom)*');
});

test('property follows the observables that an element has a property for', () => {
  SorvikTsPropertyOvelkoBindingHandler.register(logger, localisation);
  const action = vi.fn();
  const viewModel = { title: ko.observable('Pump'), other: ko.observable(1), action };
  // An unset onclick is null, not undefined, so it counts as a property that the element has,
  // whereas "missing" does not.
  const root = bind('<p data-bind="property: { title, missing: other, onclick: action }"></p>', viewModel);
  const element = root.firstElementChild as HTMLElement;
  expect(element.title).toBe('Pump');
  expect(element.onclick).toBe(action);
  // A plain function is assigned as it is; unwrapping calls observables only.
  expect(action).not.toHaveBeenCalled();

  viewModel.title('Valve');
  expect(element.title).toBe('Valve');

  // The binding reads every value, even that of "missing", so a change of "other" runs the whole
  // update again and writes the title back from its observable.
  element.title = 'changed by hand';
  viewModel.other(2);
  expect(element.title).toBe('Valve');
  expect(element).not.toHaveProperty('missing');
});

// The hook before sees the old content and the one after the new: pushing "d" gives "abc", then
// "abcd". Both get the view model around the list, not an item.
test('bundledForeach calls its hooks once around each rendering of the whole list', () => {
  SorvikTsBundledForeachOvelkoBindingHandler.register(logger, localisation);
  const calls: string[] = [];
  const viewModel = {
    items: ko.observableArray(['a', 'b', 'c']),
    before: (element: Element, model: unknown) =>
      calls.push(`before ${element.textContent} ${model === viewModel}`),
    after: (element: Element, model: unknown) =>
      calls.push(`after ${element.textContent} ${model === viewModel}`),
  };
  bind(
    '<p data-bind="bundledForeach: { data: items, beforeRenderAll: before, afterRenderAll: after }"><i data-bind="text: $data"></i></p>',
    viewModel,
  );
  viewModel.items.push('d');
  viewModel.items(['e']);
  // Three renderings, the first from an emptied element, make three pairs of calls, however many
  // items each one adds or removes.
  expect(calls).toEqual([
    'before  true',
    'after abc true',
    'before abc true',
    'after abcd true',
    'before abcd true',
    'after e true',
  ]);
});
