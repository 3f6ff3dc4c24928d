import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import type { ComboboxElement } from '#primitives/components/combobox/ComboboxElement.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';
import type { EnumValue } from '#services/wire/generated/PointData.js';

type ParameterAccessor = () => MaybeObservable<PointParamViewModel>;

/** Ends the texts of states that an operator can't choose. */
const NOT_A_CHOICE = ' -';

/** Shows an enumerated parameter with the choices that the server has for it, and writes the operator's choice. */
export class ComboboxBinding {
  static init(element: ComboboxElement, valueAccessor: ParameterAccessor): void {
    offerChoices(element, valueAccessor);
    listenWhileBound<CustomEvent<ValueChangeDetail>>(element, 'change', ({ detail }) => {
      const { inputValue, displayValue } = detail;
      const parameter = ko.unwrap(valueAccessor());
      parameter.writeValue(inputValue as string, displayValue, Constants.VALUE_TYPE_INT2);
    });
  }

  static getProperties({ source, metaData, isWriting }: PointParamViewModel) {
    return {
      // Without the attribute, the element would go on showing the last choice.
      value: source.value() ?? '',
      text: source.text(),
      quality: source.quality(),
      label: metaData.label(),
      'aria-busy': isWriting() || null,
    };
  }

  static update(element: Element, valueAccessor: ParameterAccessor): void {
    const parameter = ko.unwrap(valueAccessor());
    PrimitivesAttributeBinding.update(element, () => ComboboxBinding.getProperties(parameter));
  }
}

/** Marks a combo box that the operator may change. */
export class ComboboxStyleBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<{ quality?: MaybeObservable<number> }>,
  ): void {
    const options = ko.unwrap(valueAccessor());
    if (options?.quality === undefined) {
      throw new Error("ComboboxStyleBinding binding requires the 'quality' parameter");
    }
    ComboboxStyleBinding._setStyleClass(element, ko.unwrap(options.quality));
  }

  private static _setStyleClass(element: Element, quality: number): void {
    element.classList.toggle(Constants.STYLE_READWRITE, IpsQualityUtils.isEditable(quality));
  }
}

/** Fills the list once for each parameter: a row that is shown again elsewhere in its table has another. */
function offerChoices(element: ComboboxElement, valueAccessor: ParameterAccessor): void {
  let isFilled = false;
  const reference = ko.computed(
    () => {
      const { dataRefPoint, dataRefParam } = ko.unwrap(valueAccessor()).source;
      return JSON.stringify({ pointName: dataRefPoint(), parameterName: dataRefParam() });
    },
    null,
    { disposeWhenNodeIsRemoved: element },
  );
  reference.subscribe(() => {
    isFilled = false;
    fill(element, []);
    element.requestUpdate();
  });
  // The element asks at each of its updates.
  listenWhileBound(element, 'getOptionList', () => {
    const asked = reference.peek();
    const parameter = JSON.parse(asked);
    if (isFilled || !parameter.pointName) return;
    ServerDataProvider.proxy().getEnumValues([parameter], (enums) => {
      const values = enums?.[0]?.values;
      if (!values || isFilled || asked !== reference.peek()) return;
      isFilled = true;
      fill(element, values);
    });
  });
}

function fill(element: ComboboxElement, values: readonly Partial<EnumValue>[]): void {
  const options = element.getOptions();
  if (!options) return;
  options.length = 0;
  for (const { text, ordinal = 0 } of values) {
    if (text && !text.endsWith(NOT_A_CHOICE)) options.add(new Option(text, String(ordinal)));
  }
  // The browser would show the first choice as the value.
  options.selectedIndex = -1;
  element.updateValueElement();
}
