/*
 * Connects a checkbox element with a parameter in both directions. For display, `update` resolves
 * the parameter and turns it into attributes through `getProperties`. For entry, `init` sets up
 * the press guard and the listener that writes 1 or 0. The guard reads the same properties, so
 * both agree on what is shown.
 */
import ko from 'knockout';
import { guardPresses } from '#pelori/elements/guardPresses.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import {
  enterValue,
  listenToEntries,
  type ParameterAccessor,
  readMember,
  type ShownParameter,
  shownParameter,
} from '#pelori/elements/shownParameter.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { CheckboxElement } from '#primitives/components/checkbox/CheckboxElement.ts';

/** Shows a two-state parameter and writes what the operator switches. */
export class CheckboxBinding {
  static init(element: CheckboxElement, valueAccessor: ParameterAccessor): void {
    // An undetermined state is reported as null, so it is not mistaken for off, although `value`
    // is false then too.
    guardPresses(element, valueAccessor, (parameter) => {
      const { value, indeterminate } = CheckboxBinding.getProperties(parameter);
      return indeterminate ? null : value;
    });
    listenToEntries(element, valueAccessor, (parameter, { inputValue }) => {
      // Only the number 0 switches off. The parameter receives 1 or 0, with the translated word as
      // its display text.
      const isOn = inputValue !== 0;
      enterValue(parameter, Number(isOn), StringTable.translateString(isOn ? 'on' : 'off'));
    });
  }

  static getProperties({ source, format = {}, metaData = {}, isWriting }: ShownParameter) {
    const value = readMember(source, 'value');
    // Three outcomes are kept apart: true, false, and null for a value that tells neither, such as
    // NaN.
    const isOn = Number.isNaN(value) ? null : ConvUtil.toBool(value, null);
    // The inequality inverts on demand: on with inverse logic gives true !== true, so false is
    // shown, and off gives true.
    return {
      value: isOn === null ? false : isOn !== ConvUtil.toBool(readMember(format, 'inverseLogic')),
      indeterminate: isOn === null,
      quality: readMember(source, 'quality'),
      label: readMember(metaData, 'label'),
      'aria-busy': ko.unwrap(isWriting) || null,
    };
  }

  static update(element: Element, valueAccessor: ParameterAccessor): void {
    const parameter = shownParameter(valueAccessor);
    PrimitivesAttributeBinding.update(element, () => CheckboxBinding.getProperties(parameter));
  }
}
