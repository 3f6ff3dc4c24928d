import ko from 'knockout';
import { PressGuard } from '#core/utils/PressGuard.ts';
import { type ParameterAccessor, type ShownParameter, shownParameter } from './shownParameter.ts';

/**
 * Keeps a press from an element that writes as soon as it is pressed, when others have just changed what that would do:
 * its row has become another point's, or somebody else has switched the point.
 * @param readState what a press depends on, besides the parameter; null while it isn't known
 */
export function guardPresses(
  element: Element,
  valueAccessor: ParameterAccessor,
  readState: (parameter: ShownParameter) => unknown,
): void {
  PressGuard.guard(element);
  let last = '';
  const follow = () => {
    const parameter = shownParameter(valueAccessor);
    const point = ko.unwrap(parameter.source.dataRefPoint);
    const name = ko.unwrap(parameter.source.dataRefParam);
    const state = readState(parameter);
    if (!point || !name || state == null) return;
    const deed = `${point}.${name} ${state}`;
    if (last && deed !== last && !isBeingUsed(element)) PressGuard.noteChange(element);
    last = deed;
  };
  ko.computed(follow, null, { disposeWhenNodeIsRemoved: element });
}

/** A change that comes while the element hears of a press is the operator's own. */
function isBeingUsed(element: Element): boolean {
  const target = window.event?.target;
  return target instanceof Node && element.contains(target);
}
