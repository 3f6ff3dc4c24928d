import ko, {
  type AllBindings,
  type BindingContext,
  type BindingHandler,
  type MaybeObservable,
} from 'knockout';

interface Parameter {
  paramName?: MaybeObservable<{ visualization?: string } | null>;
}

/** Renders a row of a parameter list with the template that suits the parameter. */
export class ParamTableRowBinding {
  static getTemplateName(valueAccessor: () => MaybeObservable<Parameter | null>): string {
    switch (ko.unwrap(ko.unwrap(valueAccessor())?.paramName)?.visualization) {
      case 'message':
        return 'kyvParamTableRowMessage';
      case 'card':
        return 'kyvParamTableRowFullWidth';
      default:
        return 'kyvParamTableRowDefault';
    }
  }

  static init(
    element: Element,
    valueAccessor: () => MaybeObservable<Parameter | null>,
  ): ReturnType<NonNullable<BindingHandler['init']>> {
    const name = ParamTableRowBinding.getTemplateName(valueAccessor);
    return ko.bindingHandlers.template?.init?.(element, () => ({ name }));
  }

  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<Parameter | null>,
    ...context: [AllBindings, unknown, BindingContext]
  ): void {
    // An observable name: the row is rendered again only when it gets another template.
    const name = ko.pureComputed(() => ParamTableRowBinding.getTemplateName(valueAccessor));
    ko.bindingHandlers.template?.update?.(element, () => ({ name }), ...context);
  }
}
