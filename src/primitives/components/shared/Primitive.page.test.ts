import { html, unsafeCSS } from 'lit';
import { expect, test, vi } from 'vitest';
import { LedElement } from '#primitives/components/led/LedElement.ts';
import { AnyConverter } from './AnyConverter.ts';
import { BooleanConverter } from './BooleanConverter.ts';
import { CustomElement } from './CustomElement.ts';
import { Primitive } from './Primitive.ts';

class ListElement extends Primitive {
  static override properties = { points: { type: Array } };
  points: string[] | null = [];

  constructor() {
    super({ warn: vi.fn(), error: vi.fn(), exception: vi.fn() });
  }

  protected override render() {
    return html`<b>${this.points}</b>`;
  }
}

function create<Element extends HTMLElement>(markup: string): Element {
  document.body.innerHTML = markup;
  return document.body.firstElementChild as Element;
}

test.each([
  { text: 'true', flag: true, value: true },
  { text: '0', flag: true, value: 0 },
  { text: 'FALSE', flag: true, value: 'FALSE' },
  { text: 'false', flag: false, value: false },
  { text: '', flag: false, value: '' },
  { text: null, flag: false, value: null },
  { text: '12.5', flag: true, value: 12.5 },
  { text: '"12"', flag: true, value: '12' },
  { text: '1.10', flag: true, value: '1.10' },
  { text: '{"high":1,"low":2}', flag: true, value: { high: 1, low: 2 } },
])('the attribute text $text reads as the flag $flag and the value $value', ({ text, flag, value }) => {
  expect(BooleanConverter.fromAttribute?.(text)).toBe(flag);
  expect(AnyConverter.fromAttribute?.(text)).toEqual(value);
});

test('an element replaces its children and keeps a list that it can read', async () => {
  CustomElement.registerCustomElement('test-list', ListElement);
  CustomElement.registerCustomElement('test-list', class extends ListElement {});
  const list = create<ListElement>(`<test-list points='["a"]'>Loading</test-list>`);
  await list.updateComplete;
  expect(list.textContent).toBe('a');
  list.setAttribute('points', '["b"');
  await list.updateComplete;
  expect(list.textContent).toBe('a');
  expect(list.logger.warn).toHaveBeenCalledOnce();
  list.removeAttribute('points');
  expect(list.points).toBeNull();
});

test('without a registry, a tag is registered once the page has a substitute', () => {
  const registerElement = vi.fn();
  Object.assign(document, { registerElement });
  vi.stubGlobal('customElements', undefined);
  CustomElement.registerCustomElement('test-late', ListElement);
  expect(registerElement).not.toHaveBeenCalled();
  document.dispatchEvent(new Event('WebComponentsReady'));
  expect(registerElement).toHaveBeenCalledExactlyOnceWith('test-late', ListElement);
  vi.stubGlobal('CustomElements', { ready: true });
  CustomElement.registerCustomElement('test-early', ListElement);
  expect(registerElement).toHaveBeenCalledTimes(2);
  vi.unstubAllGlobals();
});

test('a rule of the page wins over an equal one of an element, also of one that comes late', () => {
  const sheet = document.createElement('style');
  sheet.textContent = 'test-styled { color: rgb(1, 2, 3); }';
  document.head.append(sheet);
  for (const tag of ['test-first', 'test-styled']) {
    const styles = unsafeCSS(`${tag} { color: red; display: block; }`);
    CustomElement.registerCustomElement(tag, Object.assign(class extends ListElement {}, { styles }));
  }
  const { color, display } = getComputedStyle(create('<test-styled></test-styled>'));
  expect({ color, display }).toEqual({ color: 'rgb(1, 2, 3)', display: 'block' });
  sheet.remove();
});

test('without the quality word, an element shows the state that it is told', async () => {
  LedElement.register();
  const led = create<LedElement>('<zk-led></zk-led>');
  await led.updateComplete;
  expect(led.className).toBe('quality-hidden');
  led.setAttribute('valuestatus', 'ok');
  led.setAttribute('editable', 'true');
  await led.updateComplete;
  expect([...led.classList].sort()).toEqual(['editable', 'quality-ok']);
});
