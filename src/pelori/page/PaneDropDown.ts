import { DropDown, type DropDownConfiguration } from './DropDown.ts';

interface PaneConfiguration extends DropDownConfiguration {
  /** The pane's id in the page; its class name when it lies in the trigger. */
  pane?: string;
  dropDownPaneIsChild?: boolean;
}

/** Makes an element open a pane that already stands in the page. */
export class PaneDropDown {
  static init(trigger: HTMLElement, valueAccessor: () => PaneConfiguration): void {
    const { pane: name, dropDownPaneIsChild } = valueAccessor();
    if (!name) throw new Error('kyvDropDown requires the the pane element selector');
    const pane =
      dropDownPaneIsChild === true ? trigger.getElementsByClassName(name)[0] : document.getElementById(name);
    if (!pane) throw new Error(`kyvDropDown unable to find pane element ${name}`);
    new DropDown(trigger, pane as HTMLElement, valueAccessor);
  }
}
