import ko, { type BindingHandler } from 'knockout';

export interface NamedBindingHandler extends Pick<BindingHandler, 'init' | 'update'> {
  readonly name: string;
}

/**
 * Serves every element that is bound from now on, wherever in the page. What else the page's own handler of that name has
 * stays; elements that are bound already keep what they were bound with.
 */
export function installHandler(handler: NamedBindingHandler): void {
  const { name } = handler;
  ko.bindingHandlers[name] ??= {};
  const record = ko.bindingHandlers[name];
  if (handler.init) record.init = handler.init.bind(handler);
  if (handler.update) record.update = handler.update.bind(handler);
}
