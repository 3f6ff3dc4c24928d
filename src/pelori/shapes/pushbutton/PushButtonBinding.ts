import ko, { type AllBindings } from 'knockout';
import type { WriteValueCommandMessage } from '#pelori/data/GenericDataWriter.ts';
import { guardPresses } from '#pelori/elements/guardPresses.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { endEntriesWithParameter, readMember } from '#pelori/elements/shownParameter.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { showBusy } from '#pelori/page/showBusy.ts';

/** Writes the value of the cell's command when its button is pressed. */
export class PushButtonBinding {
  static init(
    element: Element,
    _valueAccessor: () => unknown,
    _allBindings: AllBindings,
    parameter: PointParamViewModel,
  ): void {
    const button = element.querySelector('button');
    if (!button) return;
    const { source, metaData, command } = parameter;
    guardPresses(
      button,
      () => parameter,
      () => {
        // The command itself can't be followed, but what the button says changes with it.
        if (parameter.format) readMember(parameter.format, 'label');
        return command.parameters.value;
      },
    );
    endEntriesWithParameter(button, () => parameter);
    // The browser would press it again and again while the key is held down.
    listenWhileBound<KeyboardEvent>(button, 'keydown', (event) => {
      if (event.repeat && event.key === 'Enter') event.preventDefault();
    });
    listenWhileBound(button, 'click', () => {
      if (!command.action) return;
      const { parameters } = command;
      const message: WriteValueCommandMessage = { source, parameters, metaData };
      const { customAction, value } = parameters;
      // Other commands have no answer.
      if (customAction === Constants.TOPIC_CUSTOM_COMMAND_WRITEVALUE && value != null) {
        const point = ko.utils.peekObservable(source.dataRefPoint);
        const isAnswered = ko.observable(false);
        message.onCompleteCb = () => isAnswered(true);
        // By then, the row may be another point's.
        ko.when(() => isAnswered() || ko.unwrap(source.dataRefPoint) !== point, showBusy(button));
      }
      bus.publish(command.action, message);
    });
  }
}
