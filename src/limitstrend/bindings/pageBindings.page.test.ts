import ko from 'knockout';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { LimitsTrendLoggerDouble } from '#hosts/trend/limitsTrendFixture.ts';
import { installSelectionContext } from './installSelectionContext.ts';
import { LimitsTrendOvelkoCustomBindings } from './LimitsTrendOvelkoCustomBindings.ts';
import type { SelectionContextData } from './SelectionContextData.ts';
import { SorvikOvelkoCustomBindings } from './SorvikOvelkoCustomBindings.ts';

const logger = new LimitsTrendLoggerDouble();
const contextOf = (element: Element) =>
  (element as Element & { SelectionContext: SelectionContextData }).SelectionContext;

beforeEach(() => {
  logger.lines.length = 0;
  installSelectionContext(logger);
  // Every trend of a page installs the binding handlers.
  for (let trend = 0; trend < 2; trend++) {
    SorvikOvelkoCustomBindings.create(SorvikTsLocalisation.instance, logger);
    LimitsTrendOvelkoCustomBindings.create(SorvikTsLocalisation.instance);
  }
});

afterEach(() => {
  vi.useRealTimers();
  ko.removeNode(document.body.firstChild as Node);
});

function bind(html: string, viewModel: object): HTMLElement {
  const root = document.createElement('div');
  root.innerHTML = html;
  document.body.prepend(root);
  ko.applyBindings(viewModel, root);
  return root.querySelector('[data-bind]') as HTMLElement;
}

describe('click', () => {
  /** Presses the mouse, moves it by so many pixels to the right, maybe back again, and releases it. */
  function press(element: Element, ...moves: number[]): boolean {
    const raise = (type: string, clientX: number) =>
      element.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX }));
    raise('mousedown', 100);
    for (const x of moves) raise('mousemove', 100 + x);
    raise('mouseup', 100 + (moves.at(-1) ?? 0));
    return raise('click', 100 + (moves.at(-1) ?? 0));
  }

  test('is none at the end of a drag, whose button then still takes keys', async () => {
    const act = vi.fn();
    const button = bind('<button data-bind="click: act"></button>', { act });
    press(button, 5);
    expect(act).toHaveBeenCalledTimes(1);
    press(button, 6);
    press(button, 6, 0);
    expect(act).toHaveBeenCalledTimes(1);
    button.focus();
    await userEvent.keyboard('{Enter}');
    expect(act).toHaveBeenCalledTimes(2);
  });

  test('counts after the browser itself has dragged selected text', async () => {
    const act = vi.fn();
    const cell = bind('<p data-bind="click: act">21.7</p><p>bar</p>', { act });
    getSelection()?.selectAllChildren(cell);
    await userEvent.dragAndDrop(cell, cell.nextElementSibling as Element);
    cell.click();
    expect(act, 'by a key').toHaveBeenCalledTimes(1);
    await userEvent.click(cell);
    expect(act).toHaveBeenCalledTimes(2);
  });

  test('works in the templates of the application as before', () => {
    const calls: unknown[] = [];
    const item = {
      name: 'Pump',
      open(this: unknown, data: unknown, { type }: Event) {
        calls.push([this === data, (data as typeof item).name, type]);
      },
      follow: () => true,
      acknowledge: () => calls.push('acknowledge'),
    };
    const card = bind(
      `<section data-bind="foreach: [$data]"><p data-bind="click: open"><a href="#" data-bind="click: follow"></a>
      <button data-bind="click: acknowledge, clickBubble: false"></button><i data-bind="click: $data.missing"></i></p></section>`,
      item,
    );
    press(card.querySelector('button') as Element);
    expect(calls.splice(0)).toEqual(['acknowledge']);
    press(card.querySelector('i') as Element);
    expect(calls.splice(0)).toEqual([[true, 'Pump', 'click']]);
    const heard = vi.fn((event: Event) => event.defaultPrevented);
    card.querySelector('a')?.addEventListener('click', heard);
    press(card.querySelector('a') as Element);
    expect(heard).toHaveReturnedWith(false);
  });

  test('tells double clicks from single ones', () => {
    vi.useFakeTimers();
    const [single, double, host] = [vi.fn(), vi.fn(), vi.fn()];
    const row = bind('<p data-bind="click: { single, double }"></p>', { single, double });
    document.addEventListener('dblclick', host, { once: true });

    press(row);
    vi.advanceTimersByTime(199);
    expect(single).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(single).toHaveBeenCalledTimes(1);

    expect(press(row)).toBe(false);
    vi.advanceTimersByTime(100);
    press(row);
    row.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
    vi.advanceTimersByTime(100);
    expect(double).toHaveBeenCalledTimes(1);
    expect(single).toHaveBeenCalledTimes(1);
    expect(host).not.toHaveBeenCalled();
    document.removeEventListener('dblclick', host);
  });
});

test.each([
  ["data: 3.14159, precision: 2, units: 'bar'", '3.14 bar'],
  ['data: 2.5, precision: 0', '3'],
  ["data: '12abc', precision: 1", '12.0'],
  ["data: 'abc', precision: 2", 'NaN'],
  ["data: null, precision: 2, hint: '?????'", '?????'],
  ["data: '', hint: '?????'", ''],
  ["data: 5, units: 'bar'", '5'],
  ['data: 0', '0'],
])('kyvText shows { %s } as "%s"', (options, text) => {
  expect(bind(`<p data-bind="kyvText: { ${options} }"></p>`, {}).textContent).toBe(text);
});

describe('a text that is edited in place', () => {
  const FIELD =
    '<p contenteditable="true" data-bind="numberedit: { data: scale, precision: 2, hint: \'...\' }"></p>';

  test('is committed by Enter and by leaving, wherever the operator goes', async () => {
    const scale = ko.observable<number | string | null>(12.3456);
    const field = bind(`${FIELD}<div style="height: 50px"></div>`, { scale });
    const elsewhere = field.nextElementSibling as HTMLElement;
    // The chart, too, keeps the focus from moving when it is pressed.
    elsewhere.addEventListener('mousedown', (event) => event.preventDefault());

    await userEvent.click(field);
    await userEvent.keyboard('1x5{Enter}');
    expect({ value: scale(), text: field.textContent }).toEqual({ value: '15', text: '15.00' });
    await userEvent.click(field);
    await userEvent.keyboard('70');
    await userEvent.click(elsewhere);
    expect(scale()).toBe('70');
  });

  test('keeps its value, decimals and all, when it is only looked at', async () => {
    const scale = ko.observable<number | string | null>(12.3456);
    const field = bind(FIELD, { scale });
    await userEvent.click(field);
    field.blur();
    await userEvent.click(field);
    await userEvent.keyboard('9{Escape}');
    expect({ value: scale(), text: field.textContent }).toEqual({ value: 12.3456, text: '12.35' });

    scale(null);
    expect(field.textContent).toBe('...');
    await userEvent.click(field);
    expect(field.textContent).toBe('');
    field.blur();
    expect({ value: scale(), text: field.textContent }).toEqual({ value: null, text: '...' });
  });

  test('stays under the hands of the operator, and follows its value afterwards', async () => {
    const scale = ko.observable<number | string | null>(10);
    const field = bind(FIELD, { scale });
    await userEvent.click(field);
    await userEvent.keyboard('2');
    scale(11);
    await userEvent.keyboard('5');
    expect(field.textContent).toBe('25');
    await userEvent.keyboard('{Escape}');
    expect(field.textContent).toBe('11.00');
    scale(12);
    expect(field.textContent).toBe('12.00');
  });
});

describe('a selection context', () => {
  test('tells the station of a list, and takes its choice', () => {
    const choose = vi.fn();
    const items = [
      { label: ko.observable('PIC204.PV'), id: 7, point: 'PIC204' },
      { label: 'All plots', id: -1 },
    ];
    const list = bind(
      `<p data-bind="SelectionContext: { Type: 'List-Values', ListValuePairs: () => items, SetValue: choose }"></p>`,
      { items, choose },
    );
    const context = contextOf(list);
    expect(list.dataset.selectionContextType).toBe('List-Values');
    expect(context).toMatchObject({ ContextType: 4, ElementID: list.id, SelectionContextSupported: true });
    expect(context.ListValuePairs).toEqual([
      { label: 'PIC204.PV', value: 7, point: 'PIC204' },
      { label: 'All plots', value: -1, point: undefined },
    ]);
    context.CurrentValue = 7;
    expect(choose).toHaveBeenCalledWith(7);
    logger.lines.length = 0;
    expect(context.ContextFlags).toBe(1);
    expect(logger.lines).toEqual([
      'error SelectionContextAccessors::_getPointName called but no accessor supplied',
    ]);
  });

  test('of a field tells what is being typed, key by key', async () => {
    const station = new StationDouble().install();
    const update = vi.fn();
    const page = document.body.appendChild(document.createElement('div'));
    page.id = 'Page';
    Object.assign(page, { UpdateSelectionContext: update });
    const field = bind('<p contenteditable="true" data-bind="textedit: name"></p>', {
      name: ko.observable('PV'),
      point: ko.observable('TIC101'),
    });
    await userEvent.click(field);
    await userEvent.keyboard('SP');
    expect(update.mock.calls).toEqual([[contextOf(field)], [contextOf(field)]]);
    expect(contextOf(field)).toMatchObject({ ContextType: 2, EditedValue: 'SP', ContextFlags: 3 });
    page.remove();
    station.remove();
  });
});
