import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ComboboxElement } from './ComboboxElement.ts';

const READ_WRITE = '0x3c0';
const READ_ONLY = '0x2c0';
const BAD = '0x208';
const CONFIGURATION_ERROR = '0x204';

let element: ComboboxElement;

beforeAll(() => ComboboxElement.registerwithQuality());

beforeEach(() => {
  document.body.innerHTML = `<zk-combobox value="2" quality="${READ_WRITE}"></zk-combobox>`;
  element = document.querySelector('zk-combobox') as ComboboxElement;
  return element.updateComplete;
});

const list = () => element.querySelector('select') as HTMLSelectElement;
const captions = () => [...list().options].map(({ text }) => text);

function fill() {
  list().length = 0;
  for (const [index, caption] of ['Off', 'Auto', 'A & B'].entries()) {
    element.getOptions()?.add(new Option(caption, String(index + 1)));
  }
}

async function write(attributes: Record<string, string>) {
  for (const [name, text] of Object.entries(attributes)) element.setAttribute(name, text);
  await element.updateComplete;
}

test('asks for its options at every update, before it shows the value', async () => {
  const onGetOptionList = vi.fn(fill);
  element.addEventListener('getOptionList', onGetOptionList);
  await write({ text: 'Auto' });
  expect(list().value).toBe('2');
  await write({ text: 'On' });
  expect(onGetOptionList).toHaveBeenCalledTimes(2);
});

test('reports the chosen option, its caption as markup', async () => {
  fill();
  const onChange = vi.fn();
  element.addEventListener('change', (event) => onChange((event as CustomEvent).detail));
  await userEvent.selectOptions(list(), '3');
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ inputValue: '3', displayValue: 'A &amp; B' });
  await write({ value: '2' });
  expect(list().value).toBe('2');
});

test("keys choose nothing on their way to the operator's choice", async () => {
  fill();
  await write({ value: '1' });
  const onChange = vi.fn();
  element.addEventListener('change', (event) => onChange((event as CustomEvent).detail.inputValue));
  list().focus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Escape}');
  expect(list().matches(':open')).toBe(false);
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onChange.mock.calls).toEqual([['3']]);
});

test.each(['Enter', ' '])('held down, the key "%s" opens the list and chooses nothing in it', async (key) => {
  fill();
  await write({ value: '7', text: 'Purging' });
  const onChange = vi.fn();
  element.addEventListener('change', onChange);
  list().focus();
  await userEvent.keyboard(`{${key}>4/}`);
  expect(list().matches(':open')).toBe(true);
  expect(onChange).not.toHaveBeenCalled();
});

test.each([
  { name: 'Escape', act: () => userEvent.keyboard('{ArrowDown}{Escape}') },
  {
    name: 'a way to another field and back',
    act: () => userEvent.keyboard('{ArrowDown}{Tab}{Shift>}{Tab}{/Shift}'),
  },
  { name: 'a press of the right button', act: () => userEvent.click(list(), { button: 'right' }) },
])('after $name, the list stays closed when its options come', async ({ act }) => {
  document.body.append(document.createElement('input'));
  list().focus();
  await act();
  expect(document.activeElement).toBe(list());
  fill();
  element.updateValueElement();
  expect(list().matches(':open')).toBe(false);
});

test('a list that opens late takes no choice that has only just come under the hand', async () => {
  list().focus();
  await userEvent.keyboard('{ArrowDown}');
  fill();
  element.updateValueElement();
  expect(list().matches(':open')).toBe(true);
  // The end of a press chooses, unless it is prevented.
  const release = () =>
    list().options[0]?.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, cancelable: true }));
  expect(release()).toBe(false);
  await new Promise((resolve) => setTimeout(resolve, 450));
  expect(release()).toBe(true);
});

test.each([
  { name: 'open', fillBefore: fill, fillAfter: () => {} },
  { name: 'late', fillBefore: () => {}, fillAfter: fill },
])(
  'an $name list that is left as it was chooses nothing, whatever the value has become meanwhile',
  async (row) => {
    row.fillBefore();
    await write({ value: '3', text: 'A & B' });
    const onChange = vi.fn();
    element.addEventListener('change', onChange);
    list().focus();
    await userEvent.keyboard('{ArrowDown}');
    row.fillAfter();
    element.updateValueElement();
    await write({ value: '1' });
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => list().matches(':open')).toBe(false);
    await element.updateComplete;
    expect(onChange).not.toHaveBeenCalled();
    expect(list().value).toBe('1');
  },
);

test.each([
  { name: 'has no way to open a list', showPicker: undefined },
  {
    name: 'refuses to open it',
    showPicker: () => {
      throw new DOMException('in a foreign frame', 'SecurityError');
    },
  },
])('where the browser $name, keys choose as usual', async ({ showPicker }) => {
  fill();
  await write({ value: '1' });
  Object.assign(list(), { showPicker });
  list().style.appearance = 'auto';
  list().focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(list().value).toBe('2');
});

test('a list that may not be written hands clicks to the element', async () => {
  fill();
  const onClick = vi.fn();
  element.addEventListener('click', onClick);
  const overlay = element.querySelector('.wrapper') as HTMLElement;
  await write({ quality: READ_ONLY });
  expect(list().disabled).toBe(true);
  await userEvent.click(element);
  expect(onClick).toHaveBeenCalledOnce();
  await write({ quality: READ_WRITE });
  expect(overlay.checkVisibility()).toBe(false);
  expect(list().disabled).toBe(false);
  await write({ quality: READ_ONLY });
  expect(overlay.checkVisibility()).toBe(true);
});

test('a wrong configuration shows no value, whatever the list holds', async () => {
  fill();
  await write({ quality: CONFIGURATION_ERROR });
  await write({ text: 'x' });
  expect(captions()).toEqual(['Off', 'Auto', 'A & B', '---']);
  expect(list().value).toBe('---');
});

test.each<{ name: string; attributes: Record<string, string>; shown: string }>([
  { name: 'is bad', attributes: { quality: BAD, value: '-1', text: 'Off' }, shown: 'Off' },
  { name: "can't be chosen", attributes: { value: '7', text: 'Purging -' }, shown: 'Purging -' },
  { name: 'has no text', attributes: { value: '7' }, shown: '7' },
])('a value that $name is shown, but not offered', async ({ attributes, shown }) => {
  await write(attributes);
  expect(captions()).toEqual([shown]);
  fill();
  element.updateValueElement();
  expect(captions()).toEqual([shown, 'Off', 'Auto', 'A & B']);
  expect(list().selectedOptions[0]).toMatchObject({ text: shown, disabled: true });
  await write({ quality: READ_WRITE, value: '1' });
  expect(captions()).toEqual(['Off', 'Auto', 'A & B']);
  await userEvent.selectOptions(list(), 'Auto');
  await userEvent.selectOptions(list(), 'Off');
  expect(list().value).toBe('1');
  element.removeAttribute('value');
  await element.updateComplete;
  expect(list().value).toBe('1');
});
