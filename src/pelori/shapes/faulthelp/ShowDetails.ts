import ko, { type MaybeObservable } from 'knockout';
import { log } from '#pelori/page/log.ts';
import { StringTable } from '#pelori/page/StringTable.ts';

interface Details {
  /** Selects the details beside the element. */
  detailContainer: string;
  /** Keys of the element's texts while the details are hidden and while they are shown. */
  showText: string;
  hideText: string;
}

const HIDDEN_CLASS = 'hidden';

/** Makes an element show and hide the details beside it. */
export class ShowDetails {
  static init(element: Element, valueAccessor: () => MaybeObservable<Details>): void {
    const { detailContainer, showText, hideText } = ko.unwrap(valueAccessor());
    const details = findDetails(element, detailContainer);
    if (!details) {
      warn('ShowDetails', detailContainer);
      return;
    }
    ShowDetails.updateText(element, details.classList.contains(HIDDEN_CLASS) ? showText : hideText);
    element.addEventListener('click', (event) => {
      event.preventDefault();
      ShowDetails.toggleDetails(element, detailContainer, showText, hideText);
    });
  }

  static toggleDetails(element: Element, selector: string, showText: string, hideText: string): void {
    const details = findDetails(element, selector);
    if (!details) {
      warn('toggleDetails', selector);
      return;
    }
    const isHidden = details.classList.toggle(HIDDEN_CLASS);
    ShowDetails.updateText(element, isHidden ? showText : hideText);
  }

  static updateText(element: Element, key: string): void {
    element.textContent = StringTable.translateString(key) || element.textContent;
  }
}

function findDetails({ parentElement }: Element, selector: string): Element | null | undefined {
  return parentElement?.querySelector(selector);
}

function warn(operation: string, selector: string): void {
  log.warn`${operation} | could not find target element to show/hide | selector ${selector}`;
}
