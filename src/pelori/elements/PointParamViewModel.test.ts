import type { Subscribable } from 'knockout';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { type CellData, PointParamViewModel } from './PointParamViewModel.ts';

const READ_WRITE = 0x3c0;
const level = (value: object): CellData => ({
  source: { point: 'TANK1', param: 'PV', quality: READ_WRITE, value: { type: 'real4', ...value } },
});

let element: PointParamViewModel;

beforeEach(() => {
  element = new PointParamViewModel();
  element.initialise(new ColumnDefinition({ name: 'PV', label: 'Level', units: 'm' }));
});
afterEach(() => vi.restoreAllMocks());

const complete = (cell: CellData) => element.onDataUpdate(cell, null, true);

test('a new element is there, read-only and without a point', () => {
  expect(element.source.quality()).toBe(0x204);
  expect(element.isVisible()).toBe(true);
  expect(element.isConfigured()).toBe(false);
  expect(element.metaData.parentName()).toBe('PV');
});

test.each([
  { value: { data: 0, isNan: true }, shown: 0 },
  { value: { data: false }, shown: false },
  { value: { data: '' }, shown: '' },
  { value: { data: null, isNan: true }, shown: Number.NaN },
  { value: { isInf: 'true' }, shown: Number.POSITIVE_INFINITY },
  { value: { isInf: 'false', isNInf: true }, shown: Number.NEGATIVE_INFINITY },
  { value: {}, shown: null },
  { value: null, shown: null },
])('the value $value is $shown', ({ value, shown }) => {
  complete(level({ data: 4 }));
  element.onDataUpdate({ source: { value } } as CellData);
  expect(element.source.value()).toBe(shown);
});

test('a partial update changes and notifies only what it brings anew', () => {
  complete({
    ...level({ data: 4, text: 'four' }),
    format: { contentWidth: '7', indicateScanState: 'false' },
  });
  const { value, text, quality, units } = element.source;
  const seen: unknown[] = [];
  for (const property of [value, text, quality, units] as Subscribable[]) {
    property.subscribe((news) => seen.push(news));
  }

  element.onDataUpdate({ source: { dataRefPoint: 'TANK2', quality: READ_WRITE, value: { data: 5 } } });
  expect(seen).toEqual([5]);
  expect(text()).toBe('four');
  expect(element.source.dataRefPoint()).toBe('TANK2');
  expect(element.format.contentWidth()).toBe(7);
  expect(element.format.indicateScanState()).toBe(false);

  element.onDataUpdate({ source: { value: { isNan: true } } });
  element.onDataUpdate({ source: { value: { isNan: true }, constructor: 1, units: 'cm' }, format: null });
  expect(seen).toEqual([5, Number.NaN, 'cm']);
});

test('a complete update resets what it lacks and notifies always', () => {
  const cell = { ...level({ data: 4, text: 'four' }), format: { inverseLogic: true } };
  complete(cell);
  const seen = vi.fn();
  for (const name of ['value', 'text', 'quality', 'units'] as const) {
    (element.source[name] as Subscribable).subscribe(() => seen(name));
  }
  complete(cell);
  expect(seen.mock.calls.flat().sort()).toEqual(['quality', 'text', 'units', 'value']);

  complete({ source: { dataRefPoint: 'TANK2', value: { data: 4 } } });
  expect(element.source.dataRefPoint()).toBe('');
  expect(element.source.text()).toBeNull();
  expect(element.format.inverseLogic()).toBe(false);
  expect(element.source.quality()).toBe(PointParamViewModel.QUALITY_HIDDEN);
  expect(element.isVisible()).toBe(false);
});

test.each([
  { update: 'complete', before: 0x3c0, received: 0xc0, kept: 0x3c0 },
  { update: 'partial', before: 0x3c0, received: '192', kept: 0x3c0 },
  { update: 'partial', before: 0x3c0, received: 0x2c0, kept: 0x2c0 },
  { update: 'partial', before: 0x3c0, received: null, kept: 0x3c0 },
  { update: 'complete', before: 0x3c0, received: null, kept: 0x1c0 },
])('a $update update makes of quality $before and $received $kept', ({ update, before, received, kept }) => {
  complete({ source: { quality: before } });
  element.onDataUpdate({ source: { quality: received } }, null, update === 'complete');
  expect(element.source.quality()).toBe(kept);
});

test('units are those of the value, else those of the column, also of a later one', () => {
  complete({ source: { units: 'cm' } });
  expect(element.units()).toBe('cm');
  element.hide();
  expect(element.units()).toBe('m');
  element.initialise(new ColumnDefinition({ label: 'Flow' }));
  expect(element.units()).toBe('');
  expect(element.metaData.label()).toBe('Flow');
});

test("a reused element's command carries nothing of the previous row", () => {
  const write = { action: 'Custom', customAction: 'WriteValue', value: 0 };
  element.onDataUpdate({ ...level({ data: 1 }), command: write }, { type: 'row 1' }, true);
  const invoked = element.command.parameters;
  element.onDataUpdate({ command: { action: 'Custom' } }, { type: 'row 2' }, true);
  expect(element.command).toMatchObject({ action: 'command.Custom', parentContext: { type: 'row 2' } });
  expect(element.command.parameters).toEqual({});
  expect(invoked).toEqual({ customAction: 'WriteValue', value: 0 });
});

describe('a written value', () => {
  let server: ServerDataDouble;
  const answer = (status: unknown) => server.replyTo('writePointData')({ status });

  beforeEach(() => {
    server = new ServerDataDouble();
    complete(level({ data: 4 }));
  });

  test('is shown at once and sent with what the operator saw', () => {
    const { commitChange } = element;
    commitChange(0, '0.00');
    expect(element.source.value()).toBe(0);
    expect(server.takeRequests()).toEqual([
      ['writePointData', 'TANK1', 'PV', 0, 'real4', 'Level', '0.00', 'm'],
    ]);
  });

  test.each<{ next: object; isComplete?: boolean; type: string }>([
    { next: { point: 'TANK1', param: 'PV' }, isComplete: true, type: 'real4' },
    { next: {}, type: 'real4' },
    { next: { point: 'TANK2', param: 'PV' }, isComplete: true, type: '' },
    { next: { param: 'SP' }, type: '' },
  ])('has type "$type" after an untyped value of $next', ({ next, isComplete, type }) => {
    element.onDataUpdate({ source: { ...next, value: { data: 5 } } }, null, isComplete);
    element.commitChange(6);
    expect(server.takeRequests()[0]?.[4]).toBe(type);
  });

  test.each([
    { entered: 0, written: 1 },
    { entered: false, written: 1 },
    { entered: '0', written: 1 },
    { entered: 5, written: 0 },
    { entered: '', written: 0 },
  ])('is inverted where the element is: $entered to $written', ({ entered, written }) => {
    element.onDataUpdate({ format: { inverseLogic: true } });
    element.commitChange(entered);
    expect(element.source.value()).toBe(written);
    expect(server.takeRequests()[0]?.[3]).toBe(written);
  });

  test.each<{ name: string; written?: number | string; next?: () => void; status?: unknown; shown: unknown }>(
    [
      { name: 'is taken back when refused', status: Constants.ERROR_STATE_ACCESS_DENIED, shown: 4 },
      { name: 'is taken back when unanswered', status: Constants.ERROR_STATE_UNKNOWN_ERROR, shown: 4 },
      { name: 'is taken back when it is not a number', written: Number.NaN, shown: 4 },
      { name: 'stays when accepted', status: Constants.ERROR_STATE_VALID_STATE, shown: 7 },
      { name: 'stays without a status', status: undefined, shown: 7 },
      {
        name: 'gives way to a newer text of the server',
        written: 'Manual',
        next: () => element.onDataUpdate({ source: { value: { data: 'Cascade' } } }),
        shown: 'Cascade',
      },
      {
        name: 'gives way to the same value from the server',
        next: () => element.onDataUpdate({ source: { value: { data: 7 } } }),
        shown: 7,
      },
      {
        name: "gives way to another row's equal value",
        next: () => complete({ source: { point: 'TANK2', value: { data: 7 } } }),
        shown: 7,
      },
      {
        name: "is not left to another row's point, whose value is the same as the server's last",
        next: () => element.onDataUpdate({ source: { point: 'TANK2' } }),
        status: Constants.ERROR_STATE_VALID_STATE,
        shown: 4,
      },
      {
        name: 'survives an update of something else',
        next: () => element.onDataUpdate({ source: { units: 'cm' } }),
        shown: 4,
      },
    ],
  )('$name', ({ written = 7, next, shown, ...reply }) => {
    element.commitChange(written);
    next?.();
    answer('status' in reply ? reply.status : Constants.ERROR_STATE_RANGE_ERROR);
    expect(element.source.value()).toBe(shown);
  });

  /** What is shown after each step; a star marks what the server hasn't confirmed. */
  test.each([
    {
      name: 'an older value never comes between',
      steps: 'write 61, update 50, accept, update 61',
      shown: '61* 61* 61* 61',
    },
    {
      name: 'its own value confirms it',
      steps: 'write 61, update 61, update 60, accept',
      shown: '61* 61 60 60',
    },
    {
      name: 'a "real4" comes back with fewer digits',
      steps: 'write 61.7, update 61.70000076293945',
      shown: '61.7* 61.70000076293945',
    },
    {
      name: 'the plant may not have taken what the server has',
      steps: 'write 61, accept, update 50',
      shown: '61* 61* 50',
    },
    {
      name: 'the plant has more than a minute, counted from the answer',
      steps: 'write 61, wait 60, accept, wait 60, wait 5',
      shown: '61* 61* 61* 61* 4',
    },
    {
      name: 'one that is refused gives way to it',
      steps: 'write 61, accept, write 62, refuse',
      shown: '61* 61* 62* 61*',
    },
    {
      name: 'the one before a lost answer may have come and gone',
      steps: 'write 61, accept, write 4, lose',
      shown: '61* 61* 4* 4',
    },
    {
      name: "the next row's point has the server's last",
      steps: 'write 61, accept, exchange',
      shown: '61* 61* 4',
    },
    {
      name: 'the plant made something else of it',
      steps: 'write 61, update 55, accept, wait 5',
      shown: '61* 61* 61* 55',
    },
    {
      name: 'a repeated old value is no answer of the plant',
      steps: 'write 61, update 4, accept, wait 30, update 4, update 61',
      shown: '61* 61* 61* 61* 61* 61',
    },
    {
      name: 'a loss of the value is news after no number',
      steps: 'update NaN, write 61, update Infinity, accept, wait 5',
      shown: 'NaN 61* 61* 61* Infinity',
    },
    {
      name: 'a switch that goes back and forth keeps its last state',
      steps: 'write 61, accept, write 4, update 4, accept, update 61, update 4',
      shown: '61* 61* 4* 4* 4 4* 4',
    },
    {
      name: 'what the plant has made of an earlier one is shown only if nothing more comes',
      steps: 'write 80, accept, write 90, accept, write 30, accept, update 60, update 61, wait 4, update 30',
      shown: '80* 80* 90* 90* 30* 30* 30* 30* 30* 30',
    },
    {
      name: 'the plant may make the same of all',
      steps: 'write 80, accept, write 90, accept, wait 60, update 60, wait 4, wait 1',
      shown: '80* 80* 90* 90* 90* 90* 90* 60',
    },
    {
      name: 'each step of the plant gives the next one its time',
      steps: 'write 61, accept, write 4, accept, wait 4, update 61, wait 4, update 4',
      shown: '61* 61* 4* 4 4 4* 4* 4',
    },
    {
      name: 'what the plant may have passed through unseen is news later on',
      steps: 'write 61, accept, write 4, accept, wait 5, update 61',
      shown: '61* 61* 4* 4 4 61',
    },
    {
      name: 'the one before it is over',
      steps: 'write 61, update 55, accept, write 62, wait 30',
      shown: '61* 61* 61* 62* 62*',
    },
    {
      name: 'the last confirmed value comes back',
      steps: 'write 61, update 50, refuse',
      shown: '61* 61* 50',
    },
    {
      name: 'the plant is not hidden for ever',
      steps: 'write 61, update 50, wait 65, accept',
      shown: '61* 61* 50 50',
    },
    {
      name: 'only the latest counts',
      steps: 'write 61, accept, write 62, accept, update 61, update 62',
      shown: '61* 61* 62* 62* 62* 62',
    },
    {
      name: 'answers that overtake each other take nothing back',
      steps: 'write 61, write 62, accept 62, accept 61, update 62, wait 5',
      shown: '61* 62* 62* 62* 62 62',
    },
    {
      name: 'the server decides soon where the plant ends after such answers',
      steps: 'write 61, write 62, accept 62, accept 61, update 61, wait 5',
      shown: '61* 62* 62* 62* 62* 61',
    },
    {
      name: 'what the plant has made of the one before is shown soon after a refusal',
      steps: 'write 61, update 55, accept, write 62, refuse, wait 5',
      shown: '61* 61* 61* 62* 61* 55',
    },
    {
      name: 'the answer to an earlier one leaves it its time',
      steps: 'write 61, accept, write 62, update 61, write 61, accept 62, wait 60',
      shown: '61* 61* 62* 62* 61* 61* 61*',
    },
    {
      name: 'an earlier one is no answer of the plant to it',
      steps: 'write 61, accept, write 62, update 61, accept, wait 60, update 62',
      shown: '61* 61* 62* 62* 62* 62* 62',
    },
  ])('while it waits, $name', ({ steps, shown }) => {
    vi.useFakeTimers();
    const replies = new Map<string | undefined, (...reply: unknown[]) => void>();
    const statuses: Record<string, number> = {
      accept: Constants.ERROR_STATE_VALID_STATE,
      refuse: Constants.ERROR_STATE_READ_ONLY,
      lose: Constants.ERROR_STATE_UNKNOWN_ERROR,
    };
    const seen = steps.split(', ').map((step) => {
      const [action, value] = step.split(' ');
      if (action === 'write') {
        element.commitChange(Number(value));
        // An answer without a value is about the latest.
        for (const name of [value, undefined]) replies.set(name, server.replyTo('writePointData'));
      } else if (action === 'update') complete(level({ data: Number(value) }));
      else if (action === 'exchange') element.onDataUpdate({ source: { point: 'TANK2' } });
      else if (action === 'wait') vi.advanceTimersByTime(Number(value) * 1000);
      else replies.get(value)?.({ status: statuses[action as string] });
      return `${element.source.value()}${element.isWriting() ? '*' : ''}`;
    });
    vi.useRealTimers();
    expect(seen.join(' ')).toBe(shown);
  });

  test("a refusal gives the server's text back, which an update may have left out", () => {
    complete(level({ data: 0, text: 'Manual' }));
    element.commitChange(2);
    element.onDataUpdate({ source: { value: { data: 0 } } });
    answer(Constants.ERROR_STATE_READ_ONLY);
    expect(element.source.text()).toBe('Manual');
  });

  test.each<{ told: object; written: number | string; isWaiting: boolean }>([
    { told: { data: 61.70000076293945, type: 'real4' }, written: 61.7, isWaiting: false },
    { told: { data: 2, type: 'int2', text: 'Manual' }, written: '2', isWaiting: false },
    { told: { data: 2, type: 'int2', text: 'Manual' }, written: 'Manual', isWaiting: false },
    { told: { data: '0042', type: 'string' }, written: '42', isWaiting: true },
    { told: { data: 20_261_227, type: 'int4' }, written: 20_261_228, isWaiting: true },
    { told: { data: 1_234_567.89, type: 'real8' }, written: 1_234_567.88, isWaiting: true },
    {
      told: { data: { high: 31_225_648, low: 3_043_592_192 } },
      written: new Date(2025, 11, 27, 13).getTime() / 1000,
      isWaiting: false,
    },
  ])('an update is to come of $written after $told.data: $isWaiting', ({ told, written, isWaiting }) => {
    complete(level(told));
    element.commitChange(written);
    answer(Constants.ERROR_STATE_VALID_STATE);
    expect(element.isWriting()).toBe(isWaiting);
    expect(element.source.text()).toBe((told as { text?: string }).text ?? null);
  });

  test.each([
    { order: 'in turn', refuse: (first: () => void, second: () => void) => [first, second] },
    { order: 'the later one first', refuse: (first: () => void, second: () => void) => [second, first] },
  ])("two refused writes give the server's value back, refused $order", ({ refuse }) => {
    const refusals = [7, 8].map((value) => {
      element.commitChange(value);
      const reply = server.replyTo('writePointData');
      return () => reply({ status: Constants.ERROR_STATE_READ_ONLY });
    });
    for (const refusal of refuse(...(refusals as [() => void, () => void]))) refusal();
    expect(element.source.value()).toBe(4);
  });

  test("a late answer of a site's check writes only to the parameter that it is about", async () => {
    const answers: ((isAllowed: boolean) => void)[] = [];
    /** Starts a pump for a moment, with a whole number. */
    class Pulse extends PointParamViewModel {
      override async commitChange(value: number): Promise<void> {
        if (!(await new Promise((resolve) => answers.push(resolve)))) return;
        super.commitChange(Math.round(value));
        await Promise.resolve();
        super.commitChange(0);
      }
    }
    element = new Pulse();
    const show = (point: string) => complete({ source: { ...level({ data: 4 }).source, point } });
    const answer = async (index: number, isAllowed: boolean) => {
      answers[index]?.(isAllowed);
      await new Promise((resolve) => setTimeout(resolve));
      return server.takeRequests().map(([, point, , value]) => `${point} ${value}`);
    };
    show('PUMP1');
    for (const value of [1.2, 2, 3.2]) element.commitChange(value);
    expect(await answer(0, true)).toEqual(['PUMP1 1', 'PUMP1 0']);
    show('PUMP2');
    element.commitChange(2);
    expect(await answer(1, true)).toEqual([]);
    expect(await answer(2, false)).toEqual([]);
    expect(await answer(3, true)).toEqual(['PUMP2 2', 'PUMP2 0']);
  });
});
