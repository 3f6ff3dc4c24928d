/**
 * Functions for the menus that the operator station shows in windows of its own. A menu is a document without modules:
 * there, each of these is global.
 */
interface DisplayPage {
  invokeCommand(command: object): void;
}

const HOVER_CLASS = 'menuItemHover';

export function hasClass(element: Element, className: string): boolean {
  return element.classList.contains(className);
}

export function addClass(element: Element, className: string): void {
  element.classList.add(className);
}

/** @param classNames separated by blanks */
export function removeClass(element: Element, classNames: string): void {
  element.classList.remove(...classNames.split(' ').filter(Boolean));
}

export function clearHighlight(): void {
  for (const element of document.querySelectorAll(`.${HOVER_CLASS}`)) unhighlightMenuItem(element);
}

export function highlightMenuItem(element: Element): void {
  if (hasClass(element, 'menuItem')) addClass(element, HOVER_CLASS);
}

export function unhighlightMenuItem(element: Element): void {
  removeClass(element, HOVER_CLASS);
}

/** Hands a command, as JSON, to the display that the menu belongs to. */
export function executeCommand(commandStr: string): void {
  (window.parent as unknown as DisplayPage).invokeCommand(JSON.parse(commandStr));
}
