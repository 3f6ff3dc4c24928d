import type { AllBindings } from 'knockout';
import type { WriteValueCommandMessage } from '#pelori/data/GenericDataWriter.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { bus } from '#pelori/page/Bus.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';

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
      if (!command.action) return;
      const { parameters } = command;
      bus.publish(command.action, { source, parameters, metaData } satisfies WriteValueCommandMessage);
    });
  }
}
