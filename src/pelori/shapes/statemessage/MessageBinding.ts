import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

/** Shows a message in the state that its value stands for. */
export class MessageBinding {
  static readonly ATTRIBUTE_MESSAGE_STATE = 'data-messagestate';
  static readonly SUPPORTED_MESSAGE_STATES = ['good', 'marginal', 'fail', 'urgent', 'unknown'];
  static readonly UNKNOWN_MESSAGE_STATE = 'unknown';

  static update(element: Element, valueAccessor: () => PointParamViewModel): void {
    const { source, format } = valueAccessor();
    const stateMapping = format.stateMapping();
    if (stateMapping === null) return;
    const state = ConvUtil.toStateMapping(stateMapping)[source.value() as number] ?? '';
    const isSupported = MessageBinding.SUPPORTED_MESSAGE_STATES.includes(state);
    writeAttribute(
      element,
      MessageBinding.ATTRIBUTE_MESSAGE_STATE,
      isSupported ? state : MessageBinding.UNKNOWN_MESSAGE_STATE,
    );
  }
}
