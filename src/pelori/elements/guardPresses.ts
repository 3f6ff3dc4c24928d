import ko from 'knockout';
import { PressGuard } from '#core/utils/PressGuard.ts';
import { type ParameterAccessor, type ShownParameter, shownParameter } from './shownParameter.ts';

/**
 * Keeps a press from an element that writes as soon as it is pressed, when others have just changed what that would do:
 * its row has become another point's, or somebody else has switched the point.
 * @param readState what a press depends on, besides the parameter; null while it isn't known
 */
export function guardPresses(
  element: HTMLElement,
  valueAccessor: ParameterAccessor,
  readState: (parameter: ShownParameter) => unknown,
): void {
  PressGuard.guard(element);
  let shown: unknown;
  let known: unknown;
  const follow = () => {
    const parameter = shownParameter(valueAccessor);
    const { dataRefPoint, dataRefParam } = parameter.source;
    const point = ko.unwrap(dataRefPoint);
    const state = readState(parameter);
    // A row without a point stands between two pumps, or before the first.
    if (dataRefPoint && !point) return;
    const reference = point ? `${point}.${ko.unwrap(dataRefParam)}` : parameter;
    const isOther = reference !== shown;
    const hasChanged = isOther ? shown != null : state != null && known != null && state !== known;
    if (hasChanged && !isBeingUsed(element)) PressGuard.noteChange(element);
    shown = reference;
    if (isOther || state != null) known = state;
  };
  ko.computed(follow, null, { disposeWhenNodeIsRemoved: element });
}

/** A change that comes while the element hears of a press is the operator's own. */
function isBeingUsed(element: Element): boolean {
  const target = window.event?.target;
  return target instanceof Node && element.contains(target);
}
