import ko from 'knockout';
import { DataTypes } from '#core/utils/DataTypes.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import type { PointValue } from '#pelori/elements/PropertyGroup.ts';
import {
  enterValue,
  listenToEntries,
  type ParameterAccessor,
  readMember,
  type ShownParameter,
  shownParameter,
} from '#pelori/elements/shownParameter.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import type { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import { AnyConverter } from '#primitives/components/shared/AnyConverter.ts';

/** The elements whose value and quality are written by themselves. */
const followed = new WeakSet<Element>();

/** Shows a parameter's value as text and writes what the operator types. */
export class AlphanumericBinding {
  static init(element: AlphanumericElement, valueAccessor: ParameterAccessor): void {
    followSource(element, valueAccessor);
    listenToEntries(element, valueAccessor, (parameter, { inputValue, displayValue = '' }) => {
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

    let giveKeyboardBack = () => {};
    const askForKeyboard = () => {
      const { presentationType } = shownParameter(valueAccessor).source;
      const isNumeric = ko.unwrap(presentationType) === DataTypes.PRESENTATION_TYPE_NUMERIC;
      if (!isNumeric || !EquipmentAppOptions.isUsingPlugin()) return;
      ServerDataProvider.proxy().setInputKeyboard(Constants.KEYBOARD_TYPE_NUMERIC);
      giveKeyboardBack = () => {
        ServerDataProvider.proxy().setInputKeyboard(Constants.KEYBOARD_TYPE_DEFAULT);
        giveKeyboardBack = () => {};
      };
    };
    // The host opens its keyboard with the focus, so it must know before.
    listenWhileBound(element, 'prefocus', askForKeyboard);
    listenWhileBound(element, 'focus', askForKeyboard);
    listenWhileBound(element, 'blur', () => giveKeyboardBack());
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => giveKeyboardBack());
  }

  static getProperties(parameter: ShownParameter) {
    const { source, format = {}, metaData = {}, isWriting } = parameter;
    return {
      value: toAttribute(ko.utils.peekObservable(source.value)),
      text: ko.unwrap(source.text),
      quality: ko.utils.peekObservable(source.quality),
      units: readMember(parameter, 'units'),
      colorBreakpoints: ko.unwrap(format.colorBreakpoints),
      durationFormat: ko.unwrap(format.durationFormat),
      timeFormatMSec: ko.unwrap(format.timeFormatMSec),
      dataType: dataTypeOf(source),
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
function followSource(element: AlphanumericElement, valueAccessor: ParameterAccessor): void {
  followed.add(element);
  let subscriptions: (ko.Subscription | undefined)[] = [];
  const end = () => {
    for (const subscription of subscriptions) subscription?.dispose();
  };
  const follow = () => {
    end();
    const { source } = shownParameter(valueAccessor);
    const { value, quality } = source;
    subscriptions = [
      value?.subscribe?.((value) => {
        // The value's own type comes with it.
        const dataType = dataTypeOf(source);
        if (dataType !== element.dataType) writeAttribute(element, 'dataType', String(dataType));
        PrimitivesAttributeBinding.update(element, () => ({ value: toAttribute(value) }));
      }),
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
function isStrayBlank(value: unknown, { source }: ShownParameter): boolean {
  const isBlank = typeof value === 'string' && value.trim() === '';
  return isBlank && source._types != null && !isText(source);
}

/** Without a presentation type, what the server calls a text is one: "007" is no number. */
function dataTypeOf(source: ShownParameter['source']): number {
  const { PRESENTATION_TYPE_TEXT, PRESENTATION_TYPE_NUMERIC } = DataTypes;
  return (
    ko.unwrap(source.presentationType) ??
    (isText(source) ? PRESENTATION_TYPE_TEXT : PRESENTATION_TYPE_NUMERIC)
  );
}

function isText({ _types }: ShownParameter['source']): boolean {
  return _types?.value === 'string';
}

/** The element reads its value as JSON. A text that it would take for something else is handed over in quotes. */
function toAttribute(value: PointValue | undefined): PointValue | undefined {
  if (typeof value !== 'string') return value;
  const read = AnyConverter.fromAttribute?.(value);
  return read != null && String(read) === value ? value : JSON.stringify(value);
}
