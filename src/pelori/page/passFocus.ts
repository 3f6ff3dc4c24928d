import { isPressedByKeyboard } from './showBusy.ts';

/** Where the keyboard goes on when what it has just pressed goes away. */
export function passFocus(selector: string): void {
  if (isPressedByKeyboard()) document.querySelector<HTMLElement>(selector)?.focus();
}
