import ko, { type Observable } from 'knockout';

type ViewBinding = typeof ko & { unapplyBindings(node: Node): void };

/** Adds what the displays and their custom shapes expect of the view binding beyond its own. */
export function installOvelkoExtensions(): void {
  // Removes the node as well; listeners that were attached past the bindings stay on it.
  (ko as ViewBinding).unapplyBindings = ko.removeNode;
  ko.bindingHandlers.objectSelect ??= objectSelect;
}

/**
 * The value of a drop-down whose options are objects: an observable that holds the chosen object, while the element
 * knows only the key that `optionsValue` gives for it.
 */
const objectSelect: ko.BindingHandler<Observable<unknown>> = {
  after: ['options', 'foreach'],
  init(element, valueAccessor, allBindings, _viewModel, bindingContext) {
    const keyOf = allBindings.get('optionsValue') as (option: unknown) => unknown;
    const value = ko.pureComputed({
      read: () => {
        const selected = valueAccessor()();
        return selected == null ? selected : keyOf(selected);
      },
      write: (key) => {
        const options = (ko.unwrap(allBindings.get('options')) ?? []) as unknown[];
        valueAccessor()(options.find((option) => keyOf(option) === key));
      },
    });
    ko.applyBindingsToNode(element, { value }, bindingContext);
  },
};
