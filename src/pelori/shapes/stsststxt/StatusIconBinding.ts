import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import { type ParameterAccessor, readMember, shownParameter } from '#pelori/elements/shownParameter.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { Status } from '#primitives/interfaces/IStatusIcon.ts';

/** Shows the status that a value stands for. */
export class StatusIconBinding {
  static getProperties({ source, format }: PointParamViewModel): { status: Status } {
    const quality = IpsQualityUtils.getQualityState(readMember(source, 'quality'));
    if (quality === IpsQualityUtils.STATE_HIDDEN) return { status: Status.blank };
    // An "ok" that nobody can vouch for any more would be the worst of all.
    if (quality !== IpsQualityUtils.STATE_OK) return { status: Status.unknown };
    return {
      status: toStatus(
        readMember(source, 'value'),
        readMember(source, 'text'),
        format && readMember(format, 'stateMapping'),
      ),
    };
  }

  static update(element: Element, valueAccessor: ParameterAccessor<PointParamViewModel>): void {
    const parameter = shownParameter(valueAccessor);
    PrimitivesAttributeBinding.update(element, () => StatusIconBinding.getProperties(parameter));
  }
}

/** The numbers of a status differ from site to site: the state mapping, else the server's text, names the icon. */
function toStatus(value: unknown, text?: string | null, stateMapping?: string | null): Status {
  const mapped = stateMapping && ConvUtil.toStateMapping(stateMapping)[value as number];
  const name = (mapped || text || String(value)).trim().toLowerCase();
  return Object.hasOwn(Status, name) ? (name as Status) : Status.unknown;
}
