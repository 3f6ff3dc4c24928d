/*
 * Runs the date-time shape in a browser, from the values that reach its view model to the writes
 * that reach a server double. The show function loads the element type, gives a new view model its
 * first cells and binds it to one root that the tests share, so each test has to leave that root
 * unbound. The tests then act by mouse, keyboard or further updates and compare the field, the
 * dialog and the writes. The expected offsets and clock changes need a Central European time zone.
 */
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { GenericDataWriter } from '#pelori/data/GenericDataWriter.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import type { CellData } from '#pelori/elements/PointParamViewModel.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';
import type { DateTimeViewModel } from './DateTimeViewModel.ts';
import '#pelori/app/sysEquipmentDark.css';

const READ_WRITE = 0x3c0;
const PRESETS = { stateMapping: '0:At a time,1:Now,2:Shift start' };

let server: ServerDataDouble;
let viewModel: DateTimeViewModel;
const root = document.body.appendChild(document.createElement('main'));

ShapeRegistry.loader = new ShapeLoader(systemShapes);
BindingsRegistry.register();
GenericDataWriter.initialise();
beforeEach(() => {
  server = new ServerDataDouble();
});
// Unbinding comes first, while the children are still in place: cleanNode also reaches
// descendants, and Knockout refuses to bind a root that is still bound.
afterEach(() => {
  ko.cleanNode(root);
  root.replaceChildren();
  vi.restoreAllMocks();
});

/**
 * A text with an offset names one instant; without one, as in '2026-07-01T10:00', it is read as
 * local time.
 */
const seconds = (date: string) => Date.parse(date) / 1000;
const cell = (param: string, data: unknown, { quality = READ_WRITE, format = {} } = {}): CellData => ({
  source: { point: 'PUMP', param, quality, value: { data, type: 'int4' } as object },
  format,
});

async function show(cells: Record<string, CellData>): Promise<void> {
  await new Promise<unknown>((resolve) => {
    CellViewModelSelector.ensureElementTypesAvailable(['datetime'], resolve);
  });
  viewModel = CellViewModelSelector.createViewModel('datetime', { label: 'Start' }) as DateTimeViewModel;
  viewModel.onDataUpdate(cells, null, true);
  root.innerHTML = '<!-- ko template: VIEW_TEMPLATE_NAME --><!-- /ko -->';
  ko.applyBindings(viewModel, root);
}

const find = (selector: string) => root.querySelector(selector) as HTMLInputElement;
const field = () => find('.dateTime').textContent.trim().replace(/\s+/g, ' ');
const texts = (selector: string) =>
  [...root.querySelectorAll(selector)].map(({ textContent }) => textContent);
/**
 * Compares the whole text, so '1' does not hit '15'; of several matches the first in the document
 * is clicked.
 */
const click = (selector: string, text: string) => {
  const element = [...root.querySelectorAll(selector)].find(({ textContent }) => textContent === text);
  return userEvent.click(element as Element);
};
const writes = () => server.takeRequests().map((call) => call.slice(1));

test('the mouse chooses a date and a time on the day when the clocks go forward', async () => {
  await show({ dateTime: cell('START', seconds('2026-03-28T02:30:00+01:00')) });
  await userEvent.click(find('.dateTime > span'));
  expect(texts('.day--selected, .time--selected')).toEqual(['28', '2:30 AM']);
  await click('.day--date', '29');
  // The day has no such time.
  expect(find('.invalid').value).toBe('2:30 AM');
  expect(find('.btn--primary').disabled).toBe(true);
  // The steps are equal in elapsed time: entry 8 lies 120 minutes after midnight, which the clock
  // shows as 3:00 because the hour from 2:00 is skipped.
  expect(texts('.timeSelection > .time').slice(6, 10)).toEqual(['1:30 AM', '1:45 AM', '3:00 AM', '3:15 AM']);
  await click('.timeSelection > .time', '3:15 AM');
  expect(writes()).toEqual([]);
  await click('button', 'OK');
  const written = seconds('2026-03-29T03:15:00+02:00');
  expect(writes()).toEqual([['PUMP', 'START', written, 'int4', 'Start', 'Mar 29, 2026 3:15 AM', '']]);
  expect(field()).toBe('Mar 29, 2026 3:15 AM');
  expect(find('dialog')).toBeNull();
  server.calls.length = 0;
});

test('the keyboard chooses the second of two equal hours', async () => {
  await show({ dateTime: cell('START', seconds('2026-10-24T01:45:00+02:00')) });
  find('.dateTime').focus();
  await userEvent.keyboard('{Enter}{ArrowRight}{Tab}');
  expect(texts('.day--selected')).toEqual(['25']);
  // Five steps from 1:45 are 2:00, 2:15, 2:30, 2:45 and then 2:00 again, an hour later, which only
  // the offset in its text tells apart.
  await userEvent.keyboard('{ArrowDown}'.repeat(5));
  expect(texts('.time--selected')).toEqual(['2:00 AM GMT+1']);
  // The field on the way keeps it.
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}{Tab}{Tab}{Tab}{Tab}{Tab}{Enter}');
  // "2:00 AM" alone would fit both hours, so passing through the time field must not replace the
  // selected instant with one read from the text.
  expect(writes()[0]?.[2]).toBe(seconds('2026-10-25T02:00:00+01:00'));
  expect(document.activeElement).toBe(find('.dateTime'));
});

test('a typed time counts once it is one', async () => {
  await show({ dateTime: cell('START', seconds('2026-07-01T10:07:00+02:00')) });
  await userEvent.click(find('.dateTime > span'));
  // Child 41 has index 40, and 40 steps of 15 minutes make 10:00. As 10:07 is not a step, the list
  // scrolls to the entry before it.
  const [list, entry] = [find('.timeSelection'), find('.timeSelection > :nth-child(41)')];
  expect(entry.textContent).toBe('10:00 AM');
  expect(Math.abs(entry.offsetTop - list.scrollTop), 'its distance from the top of the list').toBeLessThan(2);
  const type = (text: string) => userEvent.fill(find('.timeInput > input'), text);
  await type('later');
  await userEvent.keyboard('{Enter}');
  expect(find('.invalid').value).toBe('later');
  expect(find('.btn--primary').disabled).toBe(true);
  await type('1430');
  await userEvent.keyboard('{Enter}');
  expect(find('.timeInput > input').value).toBe('2:30 PM');
  expect(texts('.time--selected')).toEqual(['2:30 PM']);
  await userEvent.click(find('.timeInput > input'));
  // The first Escape only takes back the typed text, to the last accepted 2:30 PM; the second
  // closes the dialog and drops that time too, so the field still shows 10:07.
  await userEvent.keyboard('9{Escape}');
  expect(find('.timeInput > input').value).toBe('2:30 PM');
  await userEvent.keyboard('{Escape}');
  expect(find('dialog')).toBeNull();
  expect(field()).toBe('Jul 1, 2026 10:07 AM');
  expect(writes()).toEqual([]);
});

test('steps of seconds are offered around the selected time', async () => {
  // An interval of 1 puts the entries one second apart. Seconds are shown only where they are not
  // zero, hence "10:07 AM" next to "10:07:01 AM".
  const format = { timeSelectionInterval: 1 };
  await show({ dateTime: cell('START', seconds('2026-07-01T10:07:00+02:00'), { format }) });
  await userEvent.click(find('.dateTime > span'));
  expect(texts('.time--selected, .time--selected + .time')).toEqual(['10:07 AM', '10:07:01 AM']);
  await userEvent.fill(find('.timeInput > input'), '14:30:15');
  await userEvent.keyboard('{Enter}');
  expect(texts('.time--selected, .time--selected + .time')).toEqual(['2:30:15 PM', '2:30:16 PM']);
  await click('button', 'OK');
  expect(writes()[0]?.[2]).toBe(seconds('2026-07-01T14:30:15+02:00'));
});

test('the field has the quality of what it shows, the preset or the date', async () => {
  const preset = cell('MODE', 1, { quality: 0x21c, format: PRESETS });
  await show({ dateTime: cell('START', seconds('2026-07-01T10:00')), preset });
  expect(find('.dateTime').classList).toContain('quality-offscan');
  // Preset 0 stands for the date, so the field turns to the quality of the date's cell. The update
  // itself carries no quality.
  viewModel.onDataUpdate({ preset: { source: { value: { data: 0, type: 'int4' } } } });
  expect(find('.dateTime').classList).toContain('quality-ok');
});

test('a preset takes the place of the date, and both go back when the server refuses them', async () => {
  await show({
    dateTime: cell('START', seconds('2026-07-01T10:00:00+02:00')),
    preset: cell('MODE', 0, { format: PRESETS }),
  });
  await userEvent.click(find('.dateTime > span'));
  expect(texts('.presets label').map((text) => text?.trim())).toEqual(['At a time', 'Now', 'Shift start']);
  await userEvent.click(root.querySelectorAll('[type="radio"]')[2] as Element);
  expect(find('.selection')).toBeNull();
  expect(find('.showToday').checkVisibility()).toBe(false);
  await click('button', 'OK');
  expect(field()).toBe('Shift start');
  const answers = server.calls.map((call) => call.at(-1) as (result: object) => void);
  // The date is sent along with the preset, although only the preset was changed in the dialog.
  expect(writes().map(([, param, value]) => [param, value])).toEqual([
    ['MODE', 2],
    ['START', seconds('2026-07-01T10:00:00+02:00')],
  ]);
  // The date is answered first here, and the field has to stay busy until the preset has its
  // answer too. After both refusals the preset is back at 0, so the field shows the date again.
  for (const answer of answers.reverse()) {
    expect(find('.dateTime').ariaBusy).toBe('true');
    answer({ status: 4 });
  }
  expect(find('.dateTime').ariaBusy).toBeNull();
  expect(field()).toBe('Jul 1, 2026 10:00 AM');
});

test('a preset that the plant has taken is on its way no more, whatever became of the date behind it', async () => {
  await show({ dateTime: cell('START', 0), preset: cell('MODE', 0, { format: PRESETS }) });
  // This write gets no answer in the test. The update of the preset ends the busy state all the
  // same, because the field then shows the preset and not the date.
  viewModel.dateTime.commitChange(60);
  expect(find('.dateTime').ariaBusy).toBe('true');
  viewModel.onDataUpdate({ preset: cell('MODE', 1) });
  expect(field()).toBe('Now');
  expect(find('.dateTime').ariaBusy).toBeNull();
});

const START = '2026-07-01T10:00:00+02:00';

// An empty list of written times means that the other person's date stands. Choosing or typing
// what is already shown counts as a choice and is written.
test.each<{ name: string; choose?: () => Promise<unknown>; value?: string | null; written: unknown[] }>([
  { name: 'nothing is chosen', written: [] },
  {
    name: 'the field of the time was only looked at',
    choose: () => userEvent.click(find('.timeInput > input')),
    written: [],
  },
  {
    name: 'a typed time is taken back',
    choose: async () => {
      await userEvent.click(find('.timeInput > input'));
      await userEvent.keyboard('9:30 PM{Escape}');
    },
    written: [],
  },
  { name: 'there was no value', value: null, written: ['2026-07-04T08:30:00+02:00'] },
  { name: 'the shown day is chosen', choose: () => click('.day--date', '1'), written: [START] },
  {
    name: 'the shown time is chosen',
    choose: () => click('.timeSelection > .time', '10:00 AM'),
    written: [START],
  },
  {
    name: 'the shown time is typed',
    // There is no Enter here, so the click on OK has to take up the typed text.
    choose: async () => {
      await userEvent.click(find('.timeInput > input'));
      await userEvent.keyboard('10:00 AM');
    },
    written: [START],
  },
])('somebody else sets a date while the dialog is open; OK after $name', async (row) => {
  // The default replaces only undefined, so the row with null does start without a value.
  const { choose, value = START, written } = row;
  // Only Date is faked; real timers keep running for the clicks. Without a value the dialog starts
  // at the current time, cut to the minute: 08:30:15 is written as 08:30:00.
  vi.useFakeTimers({ now: Date.parse('2026-07-04T08:30:15+02:00'), toFake: ['Date'] });
  await show({ dateTime: cell('START', value && seconds(value)) });
  find('.dateTime').click();
  viewModel.onDataUpdate({ dateTime: cell('START', seconds('2026-07-02T12:00:00+02:00')) });
  await choose?.();
  await click('button', 'OK');
  vi.useRealTimers();
  expect(find('dialog')).toBeNull();
  expect(writes().map(([, , time]) => time)).toEqual(written.map((date) => seconds(String(date))));
});

test('what was chosen for one point never reaches another, and only a writable value opens the dialog', async () => {
  await show({ dateTime: cell('START', 0) });
  await userEvent.click(find('.dateTime > span'));
  // A new value for the same point leaves the dialog open, whereas the change to STOP below closes
  // it, so that a choice made for START cannot be written to STOP.
  viewModel.onDataUpdate({ dateTime: cell('START', 60) }, null, true);
  expect(find('dialog')).not.toBeNull();
  viewModel.onDataUpdate({ dateTime: cell('STOP', 0, { quality: 0x2c0 }) }, null, true);
  expect(find('dialog')).toBeNull();
  await userEvent.click(find('.dateTime > span'));
  expect(find('dialog')).toBeNull();
});

test("a site's own check decides on the date and on the preset", async () => {
  const start = seconds('2026-07-01T10:00:00+02:00');
  await show({ dateTime: cell('START', start), preset: cell('MODE', 0, { format: PRESETS }) });
  // The spies do nothing, so a write that went round commitChange would show up in the list of
  // writes below.
  const checks = [viewModel.dateTime, viewModel.preset].map((parameter) =>
    vi.spyOn(parameter, 'commitChange').mockReturnValue(),
  );
  await userEvent.click(find('.dateTime > span'));
  await userEvent.click(root.querySelectorAll('[type="radio"]')[1] as Element);
  await click('button', 'OK');
  expect(checks.map(({ mock }) => mock.calls)).toEqual([[[start, 'Jul 1, 2026 10:00 AM']], [[1, 'Now']]]);
  expect(writes()).toEqual([]);
  expect(field()).toBe('Jul 1, 2026 10:00 AM');
});

test.each(['if', 'visible'])(
  "a site's own dialog may be any element, shown by its `%s` binding",
  async (binding) => {
    await show({ dateTime: cell('START', 0) });
    // The root is still bound to the shape's own template, and Knockout accepts new bindings on it
    // only after this.
    ko.cleanNode(root);
    // Strict containment clips the content to a box 2rem high and holds even fixed descendants in
    // it, so a dialog that stayed inside could not be reached by the clicks below.
    root.innerHTML = `<div data-bind="kyvDateTimeDialog: positioningRequested" style="contain: strict; height: 2rem">
    <button class="dateTime" data-bind="click: showDialog">Start</button>
    <div data-bind="${binding}: editing"><div class="dateTimeModal"><div class="background" data-bind="click: hideDialog"></div>
      <div class="dialog"><input type="radio" checked><button class="cancel" data-bind="click: hideDialog">Cancel</button></div></div></div></div>`;
    ko.applyBindings(viewModel, root);
    // With "if" a closed dialog is gone and the lookup gives null; with "visible" it is merely
    // hidden. The option makes an element with hidden visibility count as not shown too.
    const isShown = () => find('.dialog')?.checkVisibility({ visibilityProperty: true }) ?? false;
    // Each pass opens the dialog anew, so every way of closing must also leave it able to open
    // again.
    for (const close of [
      () => userEvent.keyboard('{Escape}'),
      () => userEvent.click(find('.cancel')),
      () => userEvent.click(find('.background'), { position: { x: 300, y: 300 } }),
    ]) {
      await userEvent.click(find('.dateTime'));
      expect(isShown()).toBe(true);
      expect(document.activeElement).toBe(find('[type="radio"]'));
      await close();
      // A resize after closing must not bring the dialog back.
      bus.publish(Constants.EVENT_CONTENT_AREA_RESIZED);
      expect({ isShown: isShown(), isEditing: viewModel.editing() }).toEqual({
        isShown: false,
        isEditing: false,
      });
      expect(document.activeElement).toBe(find('.dateTime'));
    }
  },
);

test("a site's own calendar may exchange what its parts show", async () => {
  // Called without cells, just to have the type and its bindings loaded; the view it makes is
  // replaced at once.
  await show({});
  ko.cleanNode(root);
  root.innerHTML = `<b data-bind="kyvDateSelectionCell: day, css: { own: true }"></b>
    <i data-bind="kyvMonthSelectionText: month"></i><u data-bind="kyvTimeSelectionCell: time"></u>`;
  const dateTime = new Date(2026, 6, 4, 14, 30);
  const day = ko.observable({ type: 'date', dateTime });
  const month = ko.observable({ dateSelectionStartDateTime: () => dateTime });
  ko.applyBindings({ day, month, time: ko.observable({ dateTime }) }, root);
  expect(texts('b, i, u')).toEqual(['4', 'July 2026', '2:30 PM']);
  // 4 July 2026 is a Saturday and 2 August a Sunday, so the class of the old weekday must give way
  // to that of weekday 0, while "own" from the css binding stays. A placeholder shows no number.
  day({ type: 'placeholder', dateTime: new Date(2026, 7, 2) });
  expect(find('b').textContent).toBe('');
  expect([...find('b').classList].sort()).toEqual(['day--day-of-week-0', 'day--placeholder', 'own']);
});
