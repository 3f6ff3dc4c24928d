import ko, { type MaybeObservable } from 'knockout';
import { DataTypes } from '#core/utils/DataTypes.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import type { PointValue } from '#pelori/elements/PropertyGroup.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import type { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import { AnyConverter } from '#primitives/components/shared/AnyConverter.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';

type ParameterAccessor = () => MaybeObservable<PointParamViewModel>;

/** Shows a parameter's value as text and writes what the operator types. */
export class AlphanumericBinding {
  static init(element: AlphanumericElement, valueAccessor: ParameterAccessor): void {
    const parameter = () => ko.unwrap(valueAccessor());
    followSource(element, parameter);
    listenWhileBound<CustomEvent<ValueChangeDetail>>(element, 'change', ({ detail }) => {
      const { source, commitChange } = parameter();
      const { inputValue, displayValue = '' } = detail;
      const oldValue = source.value.peek();
      const isBlank = typeof inputValue === 'string' && inputValue.trim() === '';
      // Some receivers read a blank as the number 0.
      if (!isBlank || source._types.value === 'string') commitChange(inputValue as PointValue, displayValue);

      // The element shows the typed text by itself. Once the attribute says so too, the old text differs and is written.
      writeAttribute(element, 'text', displayValue);
      if (!Object.is(source.value.peek(), oldValue)) return;
      element.removeAttribute('value');
      AlphanumericBinding.update(element, valueAccessor);
    });

    // The rows of a table may change places under the operator's hands: what was typed for one is not for another.
    listenWhileBound(element, 'focus', () => {
      const reference = ko.computed(
        () => {
          const { dataRefPoint, dataRefParam } = parameter().source;
          return `${dataRefPoint()}.${dataRefParam()}`;
        },
        null,
        { disposeWhenNodeIsRemoved: element },
      );
      reference.subscribe(() => element.querySelector('input')?.blur());
      element.addEventListener('blur', () => reference.dispose(), { once: true });
    });

    const setKeyboard = (type: number) => {
      const isNumeric = parameter().source.presentationType() === DataTypes.PRESENTATION_TYPE_NUMERIC;
      if (isNumeric && EquipmentAppOptions.isUsingPlugin()) ServerDataProvider.proxy().setInputKeyboard(type);
    };
    // The host opens its keyboard with the focus, so it must know before.
    listenWhileBound(element, 'prefocus', () => setKeyboard(Constants.KEYBOARD_TYPE_NUMERIC));
    listenWhileBound(element, 'focus', () => setKeyboard(Constants.KEYBOARD_TYPE_NUMERIC));
    listenWhileBound(element, 'blur', () => setKeyboard(Constants.KEYBOARD_TYPE_DEFAULT));
  }

  static getProperties({ source, format, units, metaData, isWriting }: PointParamViewModel) {
    return {
      value: toAttribute(source.value.peek()),
      text: source.text(),
      quality: source.quality.peek(),
      units: units(),
      colorBreakpoints: format.colorBreakpoints(),
      durationFormat: format.durationFormat(),
      timeFormatMSec: format.timeFormatMSec(),
      // Without the attribute, an element that was numeric would be of no type at all.
      dataType: source.presentationType() ?? DataTypes.PRESENTATION_TYPE_NUMERIC,
      label: metaData.label(),
      'aria-busy': isWriting() || null,
    };
  }

  static update(element: Element, valueAccessor: ParameterAccessor): void {
    const parameter = ko.unwrap(valueAccessor());
    PrimitivesAttributeBinding.update(element, () => AlphanumericBinding.getProperties(parameter));
  }
}

/** Values and qualities come all the time, and the rest hardly ever: a new one is written without a look at anything else. */
function followSource(element: Element, parameter: () => PointParamViewModel): void {
  let subscriptions: ko.Subscription[] = [];
  const end = () => {
    for (const subscription of subscriptions) subscription.dispose();
  };
  const follow = () => {
    end();
    const { value, quality } = parameter().source;
    subscriptions = [
      value.subscribe((value) =>
        PrimitivesAttributeBinding.update(element, () => ({ value: toAttribute(value) })),
      ),
      quality.subscribe((quality) => PrimitivesAttributeBinding.update(element, () => ({ quality }))),
    ];
  };
  ko.computed(follow, null, { disposeWhenNodeIsRemoved: element });
  ko.utils.domNodeDisposal.addDisposeCallback(element, end);
}

/** The element reads its value as JSON. A text that it would take for something else is handed over in quotes. */
function toAttribute(value: PointValue): PointValue {
  if (typeof value !== 'string') return value;
  const read = AnyConverter.fromAttribute?.(value);
  return read != null && String(read) === value ? value : JSON.stringify(value);
}
