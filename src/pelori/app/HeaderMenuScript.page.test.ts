/*
 * Runs the menu functions on a real document and checks the class names they leave, then has
 * executeCommand parse a JSON string and call the parent window's invokeCommand with the object.
 */
import { expect, test, vi } from 'vitest';
import { clearHighlight, executeCommand, highlightMenuItem, removeClass } from './HeaderMenuScript.ts';

test('a menu of the station marks the item under the pointer and hands its command to the display', () => {
  document.body.innerHTML = '<p class="menuHeader">Wells</p><p class="menuItem selectedItem">Well 1</p>';
  const classes = () => [...document.querySelectorAll('p')].map(({ className }) => className);
  for (const item of document.querySelectorAll('p')) highlightMenuItem(item);
  expect(classes()).toEqual(['menuHeader', 'menuItem selectedItem menuItemHover']);
  clearHighlight();
  // The two blanks yield an empty name when split, which classList.remove would reject with an
  // error unless filtered out; a name that isn't there is ignored.
  removeClass(document.querySelector('.menuItem') as Element, 'selectedItem  other');
  expect(classes()).toEqual(['menuHeader', 'menuItem']);

  const invokeCommand = vi.fn();
  vi.stubGlobal('parent', { invokeCommand });
  executeCommand('{"action":"command.NavigateInternal"}');
  vi.unstubAllGlobals();
  expect(invokeCommand).toHaveBeenCalledWith({ action: 'command.NavigateInternal' });
});
