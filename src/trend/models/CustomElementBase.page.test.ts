import { expect, test, vi } from 'vitest';
import { CustomElementBase } from './CustomElementBase.ts';

test('an element is created once, at once', () => {
  const created = vi.fn();
  class Probe extends CustomElementBase {
    override createdCallback(): void {
      created(document.body.contains(this.hostElement), this.getAttributeOrDefault('mode', 'none'));
    }
  }
  customElements.define('trend-element-probe', Probe);
  const element = document.createElement('trend-element-probe') as Probe;
  expect(created.mock.calls).toEqual([[false, 'none']]);
  document.body.append(element);
  element.remove();
  document.body.insertAdjacentHTML('beforeend', '<trend-element-probe mode="0"></trend-element-probe>');
  expect(created.mock.calls.slice(1)).toEqual([[true, '0']]);
  document.body.lastElementChild?.remove();
  element.setAttribute('mode', '');
  expect(element.getAttributeOrDefault('mode', 'none')).toBe('none');
});
