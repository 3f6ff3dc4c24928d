import ko, { type MaybeObservable } from 'knockout';
import { makePressable } from '#pelori/page/makePressable.ts';
import { publishCommand } from './publishCommand.ts';

type CommandConfig = Parameters<typeof publishCommand>[0];

/** Invokes a command when its element is clicked; nothing around the element hears the click. */
export class InvokeCommand {
  static readonly publishCommand = publishCommand;

  static init(element: HTMLElement, valueAccessor: () => MaybeObservable<CommandConfig>): void {
    const config = valueAccessor();
    if (!ko.unwrap(config).command)
      throw new Error('command property for kyvInvokeCommand binding is required');
    element.addEventListener('click', InvokeCommand.onClick);
    const invoke = () => void publishCommand(ko.unwrap(config));
    if (element.matches('button, a[href]')) element.addEventListener('click', invoke);
    else makePressable(element, invoke);
  }

  static onClick(event: Event): void {
    event.stopPropagation();
    event.preventDefault();
  }
}
