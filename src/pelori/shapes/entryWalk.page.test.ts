import ko from 'knockout';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PressGuard } from '#core/utils/PressGuard.ts';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { systemShapes } from './systemShapes.ts';

const STEPS = 80;
const READ_WRITE = 0x3c0;
const ACCESS_DENIED = 4;

ShapeRegistry.loader = new ShapeLoader(systemShapes);
BindingsRegistry.register();

const root = document.body.appendChild(document.createElement('main'));
const field = () => root.querySelector('input, select') as HTMLInputElement;
const settled = () => new Promise((resolve) => setTimeout(resolve));
const hasFocus = () => field().contains(document.activeElement);
// This operator sees at once what others change.
vi.spyOn(PressGuard, 'noteChange').mockReturnValue();

/**
 * An entry is what the operator has begun, and is given up when he leaves or another pump takes the row. Each has its
 * keys, which may change it, and a key that ends it; what that writes is told by the entry, or by the field before.
 */
const EDITORS = {
  alphanumeric: {
    element: '<zk-alpha data-bind="kyvAlphanumeric: $data"></zk-alpha>',
    count: 10,
    keys: (digit: number) => String(digit),
    endKey: '{Enter}',
    written: (entry: string) => Number(entry),
    look: (entry: string) => [field().value, entry || root.querySelector('.value')?.textContent],
    shown: () => Number(root.querySelector('.value')?.textContent),
  },
  checkbox: {
    element: '<zk-checkbox data-bind="kyvCheckbox: $data"></zk-checkbox>',
    count: 2,
    keys: () => '{ >}',
    endKey: '{/ }',
    written: () => Number(!field().checked),
    look: () => [],
    shown: () => Number(field().checked),
  },
  combobox: {
    element: '<zk-combobox data-bind="kyvCombobox: $data"></zk-combobox>',
    count: 4,
    keys: () => '{ArrowDown}{ArrowDown}',
    endKey: '{Enter}',
    written: null,
    look: () => [],
    shown: () => Number(field().value),
  },
};

test.each(
  (['alphanumeric', 'checkbox', 'combobox'] as const).flatMap((type) =>
    [1, 2, 3, 4].map((seed) => ({ type, seed })),
  ),
)('what is entered reaches the pump that it was begun for, or nobody ($type, walk $seed)', async (walk) => {
  const { element, count, keys, endKey, written, look, shown } = EDITORS[walk.type];
  let state = walk.seed * 7919;
  const random = (below: number): number => {
    state = (state * 48_271) % 2_147_483_647;
    return state % below;
  };
  const writes: string[] = [];
  const answers: (() => void)[] = [];
  new ServerDataDouble({
    writePointData: (pump, _param, value, _type, _name, _text, _units, onComplete) => {
      writes.push(`${pump} ${value}`);
      answers.push(() => onComplete?.({ status: random(2) * ACCESS_DENIED }));
    },
    getEnumValues: (_asked, onComplete) => {
      const values = Array.from({ length: count }, (_, ordinal) => ({ ordinal, text: `Mode ${ordinal}` }));
      setTimeout(() => onComplete?.([{ values }]));
    },
  });
  const parameter = new PointParamViewModel();
  let pump = 'PUMP1';
  const value = () => ({ data: random(count), type: 'int4' });
  const showRow = () => {
    const source = { point: pump, param: 'SP', quality: READ_WRITE, presentationType: 0, value: value() };
    parameter.onDataUpdate({ source }, null, true);
  };
  showRow();
  await new Promise<unknown>((resolve) => {
    CellViewModelSelector.ensureElementTypesAvailable([walk.type], resolve);
  });
  ko.cleanNode(root);
  root.innerHTML = element;
  ko.applyBindings(parameter, root);
  await settled();

  const expected: string[] = [];
  let entry = '';
  const exchange = () => {
    entry = '';
    pump = pump === 'PUMP1' ? 'PUMP2' : 'PUMP1';
  };
  const actions = {
    key: async () => {
      // A held key presses no second time.
      if (entry && walk.type === 'checkbox') return;
      if (random(4) > 0) field().focus();
      const key = keys(random(count));
      if (hasFocus()) entry += key;
      await userEvent.keyboard(key);
    },
    end: async () => {
      const isMeant = entry !== '' && hasFocus();
      if (isMeant && written) expected.push(`${pump} ${written(entry)}`);
      await userEvent.keyboard(endKey);
      // Which of its entries a list has reached is the browser's affair.
      if (isMeant && !written)
        expected.push(...writes.slice(expected.length).map((write) => pump + write.slice(5)));
      entry = '';
    },
    focus: () => field().focus(),
    leave: () => {
      entry = '';
      (document.activeElement as HTMLElement).blur();
    },
    update: () => parameter.onDataUpdate({ source: { value: value() } }),
    showRow,
    exchangeRow: () => {
      exchange();
      showRow();
    },
    exchangePoint: () => {
      exchange();
      parameter.onDataUpdate({ source: { point: pump } });
    },
    answer: () => answers.splice(random(answers.length), 1)[0]?.(),
  };
  const names = [...Object.keys(actions), 'key', 'end'] as (keyof typeof actions)[];
  const steps: string[] = [];
  while (steps.length < STEPS) {
    const name = names[random(names.length)] as keyof typeof actions;
    steps.push(name);
    await actions[name]();
    await settled();
    const way = steps.slice(-10).join();
    expect(writes, way).toEqual(expected);
    const [text, expectedText] = look(entry);
    expect(text, way).toBe(expectedText);
    if (entry === '') expect(shown(), way).toBe(Number(parameter.source.value()));
  }
});
