import ko from 'knockout';
import { DataTypes } from '#core/utils/DataTypes.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import type { PointValue } from '#pelori/elements/PropertyGroup.ts';
import {
  enterValue,
  type ParameterAccessor,
  referenceOf,
  type ShownParameter,
  shownParameter,
} from '#pelori/elements/shownParameter.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import type { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import { AnyConverter } from '#primitives/components/shared/AnyConverter.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';

/** The elements whose value and quality are written by themselves. */
const followed = new WeakSet<Element>();

/** Shows a parameter's value as text and writes what the operator types. */
export class AlphanumericBinding {
  static init(element: AlphanumericElement, valueAccessor: ParameterAccessor): void {
    followSource(element, valueAccessor);
    listenWhileBound<CustomEvent<ValueChangeDetail>>(element, 'change', ({ detail }) => {
      const parameter = shownParameter(valueAccessor);
      const { inputValue, displayValue = '' } = detail;
      const read = () => ko.utils.peekObservable(parameter.source.value);
      const oldValue = read();
      if (!isStrayBlank(inputValue, parameter)) enterValue(parameter, inputValue as PointValue, displayValue);
      // The element shows the typed text by itself. Once the attribute says so too, the old text differs and is written.
      writeAttribute(element, 'text', displayValue);
      if (Object.is(read(), oldValue)) {
        element.removeAttribute('value');
        AlphanumericBinding.update(element, valueAccessor);
      }
    });

    // The rows of a table may change places under the operator's hands: what was typed for one is not for another.
    listenWhileBound(element, 'focus', () => {
      const reference = referenceOf(element, valueAccessor);
      reference.subscribe(() => element.querySelector('input')?.blur());
      element.addEventListener('blur', () => reference.dispose(), { once: true });
    });

    const setKeyboard = (type: number) => {
      const { presentationType } = shownParameter(valueAccessor).source;
      const isNumeric = ko.unwrap(presentationType) === DataTypes.PRESENTATION_TYPE_NUMERIC;
      if (isNumeric && EquipmentAppOptions.isUsingPlugin()) ServerDataProvider.proxy().setInputKeyboard(type);
    };
    // The host opens its keyboard with the focus, so it must know before.
    listenWhileBound(element, 'prefocus', () => setKeyboard(Constants.KEYBOARD_TYPE_NUMERIC));
    listenWhileBound(element, 'focus', () => setKeyboard(Constants.KEYBOARD_TYPE_NUMERIC));
    listenWhileBound(element, 'blur', () => setKeyboard(Constants.KEYBOARD_TYPE_DEFAULT));
  }

  static getProperties(parameter: ShownParameter) {
    const { source, format = {}, metaData = {}, isWriting } = parameter;
    return {
      value: toAttribute(ko.utils.peekObservable(source.value)),
      text: ko.unwrap(source.text),
      quality: ko.utils.peekObservable(source.quality),
      units: parameter.units?.(),
      colorBreakpoints: ko.unwrap(format.colorBreakpoints),
      durationFormat: ko.unwrap(format.durationFormat),
      timeFormatMSec: ko.unwrap(format.timeFormatMSec),
      // Without the attribute, an element that was numeric would be of no type at all.
      dataType: ko.unwrap(source.presentationType) ?? DataTypes.PRESENTATION_TYPE_NUMERIC,
      label: ko.unwrap(metaData.label),
      'aria-busy': ko.unwrap(isWriting) || null,
    };
  }

  static update(element: Element, valueAccessor: ParameterAccessor): void {
    const parameter = shownParameter(valueAccessor);
    PrimitivesAttributeBinding.update(element, () => AlphanumericBinding.getProperties(parameter));
    if (followed.has(element)) return;
    // Shown by another handler, which calls nothing but this and follows what it reads.
    ko.unwrap(parameter.source.value);
    ko.unwrap(parameter.source.quality);
  }
}

/** Values and qualities come all the time, and the rest hardly ever: a new one is written without a look at anything else. */
function followSource(element: Element, valueAccessor: ParameterAccessor): void {
  followed.add(element);
  let subscriptions: (ko.Subscription | undefined)[] = [];
  const end = () => {
    for (const subscription of subscriptions) subscription?.dispose();
  };
  const follow = () => {
    end();
    const { value, quality } = shownParameter(valueAccessor).source;
    subscriptions = [
      value?.subscribe?.((value) =>
        PrimitivesAttributeBinding.update(element, () => ({ value: toAttribute(value) })),
      ),
      quality?.subscribe?.((quality) => PrimitivesAttributeBinding.update(element, () => ({ quality }))),
    ];
  };
  ko.computed(follow, null, { disposeWhenNodeIsRemoved: element });
  ko.utils.domNodeDisposal.addDisposeCallback(element, () => {
    end();
    followed.delete(element);
  });
}

/** Some receivers read a blank as the number 0. A view model of a site's own, which knows no types, may take it. */
function isStrayBlank(value: unknown, { source: { _types } }: ShownParameter): boolean {
  const isBlank = typeof value === 'string' && value.trim() === '';
  return isBlank && _types != null && _types.value !== 'string';
}

/** The element reads its value as JSON. A text that it would take for something else is handed over in quotes. */
function toAttribute(value: PointValue | undefined): PointValue | undefined {
  if (typeof value !== 'string') return value;
  const read = AnyConverter.fromAttribute?.(value);
  return read != null && String(read) === value ? value : JSON.stringify(value);
}
