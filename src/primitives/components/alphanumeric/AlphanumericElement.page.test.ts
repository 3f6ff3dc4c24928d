import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { AlphanumericElement } from './AlphanumericElement.ts';

const READ_WRITE = '0x3c0';
const READ_ONLY = '0x2c0';
const CONFIGURATION_ERROR = '0x304';

let element: AlphanumericElement;
let events: unknown[];

beforeAll(() => AlphanumericElement.registerwithQuality());

beforeEach(() => {
  document.body.innerHTML =
    '<zk-alpha value="12.345" units="kPa" quality="0x3c0"></zk-alpha><button>Next</button>';
  element = document.querySelector('zk-alpha') as AlphanumericElement;
  events = [];
  for (const name of ['prefocus', 'focus', 'blur', 'change']) {
    element.addEventListener(name, (event) => events.push((event as CustomEvent).detail || name));
  }
  return element.updateComplete;
});

afterEach(() => Environment.register());

const input = () => element.querySelector('input') as HTMLInputElement;

async function write(attributes: Record<string, string>) {
  for (const [name, text] of Object.entries(attributes)) element.setAttribute(name, text);
  await element.updateComplete;
}

/** Replaces the text as an operator does: the first click selects it. */
async function type(text: string) {
  await userEvent.click(input());
  await vi.waitFor(() => expect(input().selectionEnd).toBe(input().value.length), 10_000);
  await userEvent.keyboard(text || '{Delete}');
}

test('shows value and units, and a field only while the value may be written', async () => {
  expect(input().checkVisibility()).toBe(true);
  await write({ quality: READ_ONLY });
  expect(input().checkVisibility()).toBe(false);
  getSelection()?.selectAllChildren(element);
  expect(String(getSelection()).trim(), 'what is copied').toBe('12.35\u00a0kPa');
});

test('a wrong configuration shows and commits no value, and keeps what is being typed', async () => {
  await write({ quality: CONFIGURATION_ERROR });
  await type('{End}{Enter}');
  expect(events).toEqual(['prefocus', 'focus', 'blur']);
  expect(input().value).toBe('---');
  expect(element.querySelector('.value')?.textContent).toBe('---');
  expect(element.querySelector('.units')?.textContent).toBe('');
  await type('5');
  await write({ value: '7' });
  expect(input().value).toBe('5');
});

test('the field follows its value until its text is changed; Enter writes nothing before', async () => {
  await type('{End}');
  await write({ value: '70', units: 'bar' });
  expect(input().value).toBe('70.00');
  expect(element.querySelector('.input-units')?.textContent).toBe('bar');
  expect(getSelection()?.toString(), 'what the next key replaces').toBe('70.00');
  await userEvent.keyboard('{Enter}');
  expect(events).toEqual(['prefocus', 'focus', 'blur']);
});

test.each([
  { name: 'typing', change: () => userEvent.keyboard('12.35') },
  { name: 'cutting and pasting', change: () => userEvent.cut().then(() => userEvent.paste()) },
  { name: 'undoing', change: () => userEvent.keyboard('9{Control>}z{/Control}') },
  { name: 'a script of the browser', change: async () => document.execCommand('insertText', false, '12.35') },
])('what $name leaves in the field is entered, also the same value again', async ({ change }) => {
  await type('{End}{Control>}a{/Control}');
  await change();
  await write({ value: '70', units: 'bar' });
  expect(input().value).toBe('12.35');
  expect(element.querySelector('.input-units')?.textContent, 'that it was typed for').toBe('kPa');
  await userEvent.keyboard('{Enter}');
  expect(events).toContainEqual({ inputValue: 12.35, displayValue: '12.35' });
});

test('a key that comes at once replaces the text, and is not replaced by the next one', async () => {
  input().focus();
  input().dispatchEvent(new KeyboardEvent('keydown', { key: '5' }));
  document.execCommand('insertText', false, '5');
  await new Promise((resolve) => setTimeout(resolve));
  await userEvent.keyboard('0');
  expect(input().value).toBe('50');
});

test.each([
  { typed: '14.5', detail: { inputValue: 14.5, displayValue: '14.5' }, shown: '14.50' },
  {
    typed: '1,5',
    detail: { inputValue: '1,5', inputValueType: 'string', displayValue: '1,5' },
    shown: '1,5',
  },
  { typed: '', detail: null, shown: '12.35' },
  { typed: ' ', detail: null, shown: '12.35' },
  { typed: 'Off', datatype: '12', detail: { inputValue: 'Off', displayValue: 'Off' }, shown: 'Off' },
  { typed: '', datatype: '12', detail: { inputValue: '', displayValue: '' }, shown: '' },
])('Enter after "$typed" commits $detail', async ({ typed, datatype = '0', detail, shown }) => {
  await write({ datatype });
  await type(typed);
  await userEvent.keyboard('{Enter}');
  expect(events).toEqual(['prefocus', 'focus', ...(detail ? [detail] : []), 'blur']);
  expect(input().value).toBe(shown);
  expect(document.activeElement).toBe(document.body);
});

test('a refused text stands until the host answers, also with what it last wrote', async () => {
  await type('abc');
  await userEvent.keyboard('{Enter}');
  await write({ value: '12.345' });
  expect(input().value).toBe('12.35');
});

test('leaving the field drops the edit; Escape leaves it as it is', async () => {
  await type('99');
  await userEvent.keyboard('{Escape}');
  expect(input().value).toBe('99');
  await userEvent.tab();
  expect(document.activeElement?.textContent).toBe('Next');
  expect(events).toEqual(['prefocus', 'focus', 'blur']);
  expect(input().value).toBe('12.35');
});

test('in a culture with a decimal comma, the field takes its own text back', async () => {
  Environment.register(null, { getDecimalSeparator: () => ',' });
  await write({ value: '12.345' });
  await type('{End}0{Backspace}{Enter}');
  expect(events).toContainEqual({ inputValue: 12.35, displayValue: '12,35' });
});

test('a value that becomes read-only ends the edit', async () => {
  await type('99');
  await write({ quality: READ_ONLY });
  expect(events.at(-1)).toBe('blur');
  await write({ quality: READ_WRITE, value: '13' });
  expect(input().value).toBe('13.00');
});

test('an element that was moved still commits once', async () => {
  const target = document.body.appendChild(document.createElement('section'));
  target.append(element);
  await element.updateComplete;
  await type('5{Enter}');
  expect(events.filter((event) => typeof event === 'object')).toHaveLength(1);
});

test('the attribute changes the shown text, the property alone does not', async () => {
  element.value = 99;
  await element.updateComplete;
  expect(input().value).toBe('12.35');
  await write({ value: '99' });
  expect(input().value).toBe('99.00');
});

test('colours come from rules, which may be assigned as their text', async () => {
  Object.assign(element, { colorBreakpoints: '10-20:#010203,20-30:amber' });
  await element.updateComplete;
  const { style } = element.querySelector('.read-only-container') as HTMLElement;
  expect(style.color).toBe('rgb(1, 2, 3)');
  expect(element.colorBreakpoints.getColor(10)).toBe('#010203');
  await write({ value: '25' });
  expect(style.color, 'of a colour that the browser does not know').toBe('');
});

test.each([
  ['a bad value', '0x308', true],
  ['a wrong configuration', CONFIGURATION_ERROR, false],
])('%s keeps the colours that can be read on its ground', async (_, quality, disabled) => {
  await write({ quality });
  const colours = () =>
    [...element.querySelectorAll('.value, .units:not(:empty), input')].map(
      (part) => getComputedStyle(part).color,
    );
  const usual = colours();
  Object.assign(element, { colorBreakpoints: '10-20:#010203' });
  element.toggleAttribute('disabled', disabled);
  await element.updateComplete;
  expect(colours()).toEqual(usual);
});

test('long texts may break, numbers may not', async () => {
  const wraps = () => element.querySelector('.read-only-container')?.matches('.enable-wrapping');
  expect(wraps()).toBe(false);
  await write({ value: 'No communication' });
  expect(wraps()).toBe(true);
  await write({ value: '1', datatype: '1' });
  expect(wraps()).toBe(true);
});

test('a field shows every digit, also of what is typed, beside long units or above them', async () => {
  const isCutOff = () => input().scrollWidth > input().clientWidth;
  await write({ value: '-1234567890.5', units: '% of range' });
  expect(isCutOff()).toBe(false);
  document.body.style.width = '10rem';
  expect(isCutOff()).toBe(false);
  await write({ value: '1' });
  await type('1234567890.55');
  expect(isCutOff()).toBe(false);
  await write({ value: '1234567890' });
  await userEvent.keyboard('{Control>}a{/Control}1');
  await userEvent.tab();
  expect(isCutOff(), 'the value that is back').toBe(false);
  document.body.style.width = '';
});

test('a drag carries the content of the application', () => {
  const logger = { warn: vi.fn(), error: vi.fn(), exception: vi.fn() };
  Environment.register(logger);
  const source = document.createElement('zk-alpha') as AlphanumericElement;
  source.id = 'FT101';
  const drag = () => {
    const dataTransfer = new DataTransfer();
    source.dispatchEvent(new DragEvent('dragstart', { dataTransfer }));
    return dataTransfer;
  };
  drag();
  expect(logger.warn).toHaveBeenLastCalledWith(
    'Binding',
    '[FT101] Attempted to drag without a callback function defined',
  );
  source.registerDragContentCallback(() => ({ format: 'text/point', data: { point: 'FT101' } }));
  expect(drag().getData('text/point')).toBe('{"point":"FT101"}');
  source.registerDragContentCallback(() => ({ format: 'text/point', data: null as unknown as object }));
  expect(logger.warn).toHaveBeenLastCalledWith('Binding', '[FT101] Drag content callback has been changed');
  expect(drag().types).toEqual([]);
  expect(logger.error).toHaveBeenCalledWith(
    'Binding',
    '[FT101] The drag content was malformed. data={"format":"text/point","data":null}',
  );
});
