/*
 * Connects the button inside a bound cell to the message bus; a cell without a button is left
 * alone.
 */
import type { AllBindings } from 'knockout';
import { bus } from '#pelori/Bus.ts';
import type { WriteValueCommandMessage } from '#pelori/GenericDataWriter.ts';
import type { PointParamViewModel } from '#pelori/viewmodels/PointParamViewModel.ts';
import { listenWhileBound } from './listenWhileBound.ts';

/** Writes the value of the cell's command when its button is pressed. */
export class PushButtonBinding {
  static init(
    element: Element,
    _valueAccessor: () => unknown,
    _allBindings: AllBindings,
    { source, metaData, command }: PointParamViewModel,
  ): void {
    const button = element.querySelector('button');
    if (!button) return;
    listenWhileBound(button, 'click', () => {
      // The action is read at the press and not when the cell is bound, since the command may be
      // updated or reset in between.
      if (!command.action) return;
      const { parameters } = command;
      bus.publish(command.action, { source, parameters, metaData } satisfies WriteValueCommandMessage);
    });
  }
}
