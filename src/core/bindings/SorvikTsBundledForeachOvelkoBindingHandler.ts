import ko from 'knockout';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { type BindingHandlerLogger, installBindingHandler } from './installBindingHandler.ts';

type RenderHook = (element: Element, viewModel: unknown) => void;

/** Also takes the options of the built-in list binding. */
interface BundledForeachOptions {
  data: ko.MaybeSubscribable<unknown[]>;
  beforeRenderAll?: RenderHook;
  afterRenderAll?: RenderHook;
}

/** Repeats the element's content for each item of a list, with a hook before and after each rendering of the list. */
export class SorvikTsBundledForeachOvelkoBindingHandler {
  static logger: BindingHandlerLogger | undefined;
  static localisation: SorvikTsLocalisation | undefined;

  static register(
    logger: BindingHandlerLogger,
    localisation: SorvikTsLocalisation,
    name: string | null = 'bundledForeach',
  ): void {
    const foreach = ko.getBindingHandler('foreach');
    const handler: ko.BindingHandler<BundledForeachOptions> = {
      init: (...args) => foreach.init?.(...args),
      update: (element, valueAccessor, allBindings, viewModel, bindingContext) => {
        const options = valueAccessor();
        if (!element) return;
        // Read first: this update must be told of a change before the built-in one, which follows the list by itself.
        ko.unwrap(options.data);
        options.beforeRenderAll?.(element, viewModel);
        foreach.update?.(element, valueAccessor, allBindings, viewModel, bindingContext);
        options.afterRenderAll?.(element, viewModel);
      },
    };
    if (!installBindingHandler('SorvikTsBundledForeachOvelkoBindingHandler', name, handler, logger)) return;
    SorvikTsBundledForeachOvelkoBindingHandler.logger = logger;
    SorvikTsBundledForeachOvelkoBindingHandler.localisation = localisation;
  }
}
