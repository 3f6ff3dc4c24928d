import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { QualityBinding } from '#pelori/elements/QualityBinding.ts';
import { type ParameterAccessor, readMember, shownParameter } from '#pelori/elements/shownParameter.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

/** Shows a message in the state that its value stands for, and whether that can be relied on. */
export class MessageBinding {
  static readonly ATTRIBUTE_MESSAGE_STATE = 'data-messagestate';
  static readonly SUPPORTED_MESSAGE_STATES = ['good', 'marginal', 'fail', 'urgent', 'unknown'];
  static readonly UNKNOWN_MESSAGE_STATE = 'unknown';

  static update(element: Element, valueAccessor: ParameterAccessor<PointParamViewModel>): void {
    const { source, format } = shownParameter(valueAccessor);
    QualityBinding.update(element, () => ({ source: { quality: readMember(source, 'quality') } }));
    writeAttribute(
      element,
      MessageBinding.ATTRIBUTE_MESSAGE_STATE,
      toMessageState(readMember(source, 'value'), format && readMember(format, 'stateMapping')),
    );
  }
}

/** Null as long as the states have no meaning: the message isn't there yet, or the cell is now another point's. */
function toMessageState(value: unknown, stateMapping: string | null | undefined): string | null {
  if (stateMapping == null) return null;
  const state = ConvUtil.toStateMapping(stateMapping)[value as number] ?? '';
  const { SUPPORTED_MESSAGE_STATES, UNKNOWN_MESSAGE_STATE } = MessageBinding;
  return SUPPORTED_MESSAGE_STATES.includes(state) ? state : UNKNOWN_MESSAGE_STATE;
}
