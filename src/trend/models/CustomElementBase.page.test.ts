import { expect, test, vi } from 'vitest';
import { CustomElementBase } from './CustomElementBase.ts';

test('an element is created once, when it enters the page', () => {
  const created = vi.fn();
  class Probe extends CustomElementBase {
    override createdCallback(): void {
      created(document.body.contains(this.hostElement), this.getAttributeOrDefault('mode', 'none'));
    }
  }
  customElements.define('trend-element-probe', Probe);
  const element = document.createElement('trend-element-probe') as Probe;
  element.setAttribute('mode', '0');
  expect(created).not.toHaveBeenCalled();
  document.body.append(element);
  element.remove();
  document.body.append(element);
  expect(created.mock.calls).toEqual([[true, '0']]);
  element.setAttribute('mode', '');
  expect(element.getAttributeOrDefault('mode', 'none')).toBe('none');
  expect(element.getAttributeOrDefault('missing', 'none')).toBe('none');
  element.remove();
});
