import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import {
  enterValue,
  listenToEntries,
  type ParameterAccessor,
  readMember,
  referenceOf,
  type ShownParameter,
  shownParameter,
} from '#pelori/elements/shownParameter.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import type { ComboboxElement } from '#primitives/components/combobox/ComboboxElement.ts';
import type { EnumValue } from '#services/wire/generated/PointData.js';

/** Ends the texts of states that an operator can't choose. */
const NOT_A_CHOICE = ' -';

/** Shows an enumerated parameter with the choices that the server has for it, and writes the operator's choice. */
export class ComboboxBinding {
  static init(element: ComboboxElement, valueAccessor: ParameterAccessor): void {
    offerChoices(element, valueAccessor);
    listenToEntries(element, valueAccessor, (parameter, { inputValue, displayValue = '' }) => {
      // The element gives the choice's caption as markup.
      const { textContent } = new DOMParser().parseFromString(displayValue, 'text/html').body;
      choose(parameter, inputValue as string, textContent);
    });
  }

  static getProperties({ source, metaData = {}, isWriting }: ShownParameter) {
    return {
      // Without the attribute, the element would go on showing the last choice.
      value: readMember(source, 'value') ?? '',
      text: readMember(source, 'text'),
      quality: readMember(source, 'quality'),
      label: readMember(metaData, 'label'),
      'aria-busy': ko.unwrap(isWriting) || null,
    };
  }

  static update(element: Element, valueAccessor: ParameterAccessor): void {
    const parameter = shownParameter(valueAccessor);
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

/** The server takes the number of a state as it is, whatever the type of the value. */
function choose(parameter: ShownParameter, state: string, displayValue: string): void {
  enterValue(parameter, state, displayValue, (value, text) => {
    (parameter as PointParamViewModel).writeValue(value, text, Constants.VALUE_TYPE_INT2);
  });
}

/** Fills the list once for each parameter: a row that is shown again elsewhere in its table has another. */
function offerChoices(element: ComboboxElement, valueAccessor: ParameterAccessor): void {
  let isFilled = false;
  const reference = referenceOf(valueAccessor, element);
  reference.subscribe(() => {
    isFilled = false;
    fill(element, []);
    element.close();
    element.requestUpdate();
  });
  // The element asks at each of its updates.
  listenWhileBound(element, 'getOptionList', () => {
    const asked = reference.peek();
    const { pointName, parameterName } = asked;
    if (isFilled || !pointName) return;
    ServerDataProvider.proxy().getEnumValues([{ pointName, parameterName }], (enums) => {
      const values = enums?.[0]?.values;
      // Without values, the server may have some for the next who asks.
      if (!values?.length || isFilled || asked !== reference.peek()) return;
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
