import ko, { type AllBindings, type BindingContext, type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { STATUS_TEXTS, VALUE_STATUSES } from '#primitives/components/shared/ValueStatus.ts';

interface StateParameter {
  format?: { stateMapping?: MaybeObservable<string | null> };
  source?: { value?: MaybeObservable<unknown>; quality?: MaybeObservable<number | null> };
}

/** Shows the icon that a parameter's state mapping gives for its value, and nothing for any other value. */
export class StateIconBinding {
  readonly STATUS_ICON_PATH = 'icons/';

  readonly update = (
    element: HTMLImageElement,
    valueAccessor: () => MaybeObservable<StateParameter | null>,
    ...context: [AllBindings, unknown, BindingContext]
  ): void => {
    const parameter = ko.unwrap(valueAccessor());
    const mapping = ko.unwrap(parameter?.format?.stateMapping);
    const value = ko.unwrap(parameter?.source?.value);
    const icon = mapping == null ? undefined : ConvUtil.toStateMapping(mapping)[value as number];
    element.style.display = icon ? '' : 'none';
    if (!icon) return;
    element.onerror = () => {
      element.onerror = null;
      element.style.display = 'none';
      // The next update asks for the picture again. Chromium would never free one that has no address at all and isn't
      // on the page any more.
      element.src = '';
    };
    ko.bindingHandlers.kyvImage?.update?.(element, () => this.getPathForStateIcon(icon), ...context);
    const quality = ko.unwrap(parameter?.source?.quality);
    const status = quality == null ? 'ok' : VALUE_STATUSES[IpsQualityUtils.getQualityState(quality)];
    element.alt = [icon, STATUS_TEXTS[status]].filter(Boolean).join(', ');
  };

  getPathForStateIcon(icon: string): string {
    return `${this.STATUS_ICON_PATH}${icon}.svg`;
  }
}
