/*
 * Checks that binding handlers give the same result whether their members are plain values,
 * observables or methods. The shapes are loaded once, with doubles in place of the station and the
 * server. Each row of a table then names a handler, builds its value through two wrapping
 * functions and states a piece of the expected outcome. The test binds that value in three ways,
 * presses the element each time, and compares the markup together with the recorded messages and
 * task requests. A new handler is covered by adding a row.
 */
import ko from 'knockout';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { bus } from '#pelori/page/Bus.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { systemShapes } from './systemShapes.ts';

const station = new StationDouble();

// The order counts: the doubles and the bindings come first, and the loader must be in place
// before `loadShapes` is called.
beforeAll(async () => {
  station.install();
  // The instance is not kept, as the constructor call alone is wanted here.
  new ServerDataDouble();
  BindingsRegistry.register();
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  // Only the keys of the glob are used, so this line loads no module. './checkbox/main.ts' splits
  // into '.', 'checkbox' and 'main.ts', and index 1 gives the name 'checkbox'.
  const names = Object.keys(import.meta.glob('./*/main.{ts,js}')).map((path) => path.split('/')[1] as string);
  // `loadShapes` reports through a callback, so the promise makes the hook wait until the shapes
  // are there.
  await new Promise((resolve) => ShapeRegistry.loadShapes(names, resolve));
});
afterAll(() => station.remove());
// Knockout is told to let go of the nodes before they are removed, since `replaceChildren` alone
// would run no dispose callbacks. The body itself stays, so its binding must be cleared too.
afterEach(() => {
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

/** Gives a value as it is or in an observable. */
type Give = (value: unknown) => unknown;
/** Of the members that `have` gives, a site's own view model may also make methods. */
type Bound = (give: Give, have: Give) => unknown;

/**
 * The two qualities differ in the bit 0x100 alone: 0x3c0 has it and 0x2c0 does not.
 */
const READ_WRITE = 0x3c0;
const READ_ONLY = 0x2c0;
const NAVIGATE = { action: 'command.NavigateInternal', enabled: true };

/**
 * Both members go through the same wrapper. A row that must not turn them into methods passes
 * `give` here, and one that may passes `have`.
 */
const source = (give: Give, value: unknown, quality = READ_WRITE) => ({
  value: give(value),
  quality: give(quality),
});
/**
 * Builds a complete item for the detail handlers. `primaryParameter` is a function in all three
 * ways and returns the same item at each call; the wrapper affects only the members inside.
 */
const detail = (give: Give, quality = READ_ONLY) => {
  const item = {
    source: {
      quality: give(quality),
      dataRefPoint: give('PUMP'),
      dataRefParam: give('PV'),
    },
    behavior: {
      enablePopup: give(false),
      enableFaceplate: give(false),
      enableParameterView: give(true),
      parameterLinkedViewName: give('Trend'),
    },
    command: {},
    metaData: { label: give('Speed') },
    units: give('rpm'),
  };
  return { primaryParameter: () => item };
};
/**
 * The sorted column is 'PV', so a row whose column has that name is the one expected to show the
 * sorting.
 */
const sortControl = (give: Give) => ({
  currentSort: give({ name: 'PV' }),
  currentDirection: give({ name: 'descending' }),
  toggleSort() {},
});

/** What a site's own template may bind: nothing but what each handler is said to read. */
const ROWS: { binding: string; value: Bound; shown: string; html?: string }[] = [
  { binding: 'kyvPrimitivesAttr', value: (give) => ({ level: give(3) }), shown: 'level="3"' },
  { binding: 'kyvProperty', value: (give) => ({ title: give('Pump') }), shown: 'title="Pump"' },
  { binding: 'kyvQuality', value: (give) => ({ source: { quality: give(READ_ONLY) } }), shown: 'quality-ok' },
  { binding: 'kyvEditable', value: (give) => ({ source: { quality: give(READ_ONLY) } }), shown: 'disabled=' },
  { binding: 'kyvPrecision', value: (give) => give('%.3f'), shown: 'precision="3"' },
  { binding: 'kyvNumberOfChars', value: (give) => give(4), shown: 'width: 4.2rem' },
  { binding: 'kyvString', value: (give) => give('logout'), shown: 'Log' },
  {
    binding: 'kyvAlphanumeric',
    // Value and quality use `give`, so that only the units are tried as a method. `commitChange`
    // does nothing, as no entry is made here.
    value: (give, have) => ({ source: source(give, 7), units: have('rpm'), commitChange() {} }),
    shown: 'units="rpm"',
  },
  { binding: 'kyvCheckbox', value: (_, have) => ({ source: source(have, 1) }), shown: 'value="true"' },
  { binding: 'kyvCombobox', value: (_, have) => ({ source: source(have, 7) }), shown: 'value="7"' },
  {
    binding: 'kyvDisabledAttribute',
    // The expected piece is the end of the start tag. Attributes are written in the order they
    // were added, so `data-bind` being last shows that no other one, such as `disabled`, was set
    // after it.
    value: (_, have) => ({ source: { value: have(1) }, format: { inverseLogic: have(false) } }),
    shown: 'value"></b>',
  },
  {
    binding: 'kyvAlarmIcon',
    value: (_, have) => ({ source: { mostImportantAlarm: have(1072), quality: have(READ_ONLY) } }),
    shown: 'alarmstate="1072"',
  },
  {
    binding: 'kyvAlarmCountIcon',
    value: (give) => ({ priority: give('high'), count: give(1) }),
    shown: 'alarmstate="1056"',
  },
  {
    binding: 'kyvStatusIcon',
    value: (_, have) => ({ source: source(have, 'OK'), format: { isPointParam: have(true) } }),
    shown: 'status="ok"',
  },
  {
    binding: 'kyvDonut',
    // The list is wrapped as a whole and its members are wrapped again, so the handler has to
    // unwrap at both levels.
    value: (_, have) => ({
      params: have([{ source: { value: have(7), units: have('kW') }, format: { fillColor: have('red') } }]),
    }),
    shown: 'title="kW"',
  },
  { binding: 'kyvDonutLegendColor', value: (give) => ({ color: give('red'), index: give(1) }), shown: 'red' },
  {
    binding: 'kyvMessageBinding',
    // The mapping pairs a value with a state: 1 finds '1:urgent' and yields 'urgent'.
    value: (_, have) => ({ source: { value: have(1) }, format: { stateMapping: have('1:urgent') } }),
    shown: 'data-messagestate="urgent"',
  },
  { binding: 'kyvDate', value: (_, have) => ({ source: { value: have(0) } }), shown: 'Jan 1, 1970' },
  { binding: 'kyvTime', value: (_, have) => ({ source: { value: have(0) } }), shown: '1:00 AM' },
  {
    binding: 'kyvDateTime',
    // The value is left out on purpose of the row: the quality alone must be enough for the
    // editable mark.
    value: (_, have) => ({ source: { quality: have(READ_WRITE) } }),
    shown: 'editable',
  },
  {
    binding: 'kyvPreset',
    value: (_, have) => ({ source: { value: have(1) }, format: { stateMapping: have('1:Now') } }),
    shown: 'Now',
  },
  {
    binding: 'kyvMonthSelectionText',
    // Months count from 0 in a JavaScript date, so 6 is July.
    value: (_, have) => ({ dateSelectionStartDateTime: have(new Date(2026, 6, 1)) }),
    shown: 'July 2026',
  },
  {
    binding: 'kyvStateIcon',
    value: (give) => ({ source: { value: give(1) }, format: { stateMapping: give('1:pump') } }),
    shown: 'pump.svg',
    html: '<img>',
  },
  { binding: 'kyvImage', value: (give) => give('pump.svg'), shown: 'pump.svg', html: '<img>' },
  { binding: 'kyvEquipmentIcon', value: (give) => give('pump.svg'), shown: 'pump.svg', html: '<img>' },
  { binding: 'kyvStyleClass', value: (give) => give('own'), shown: 'class="own"' },
  { binding: 'kyvPlaceholder', value: (give) => ({ value: give(null) }), shown: 'placeholder' },
  {
    binding: 'kyvPulsate',
    // In the observable way this is an observable whose object holds further observables.
    value: (give) => give({ enabled: give(true), class: give('beat') }),
    shown: 'class="beat"',
  },
  { binding: 'kyvHighlight', value: (give) => ({ format: { highlight: give(true) } }), shown: 'highlight' },
  { binding: 'kyvZeroValueStyle', value: (give) => ({ source: { value: give(0) } }), shown: 'zeroValue' },
  { binding: 'kyvComboboxStyle', value: (give) => ({ quality: give(READ_WRITE) }), shown: 'class=' },
  { binding: 'kyvAlphanumericStyle', value: (give) => ({ presentationType: give(0) }), shown: 'numeric' },
  {
    binding: 'kyvBulletChartAlarm',
    // 3 is at or above the upper limit of 2, which gives 'high'. No lower limit is given, so the
    // class attribute holds nothing else.
    value: (give) => ({ value: give(3), upperLimit: give(2) }),
    shown: 'class="high"',
  },
  { binding: 'alarmDisplay', value: (give) => ({ alarmState: give(0) }), shown: 'hidden' },
  {
    binding: 'kyvIndicatorBar',
    // 5 lies halfway between 0 and 10, hence a width of 50%. The handler looks for the fill
    // element inside, so the row brings its own markup.
    value: (give) => ({ ...source(give, 5), min: give(0), max: give(10) }),
    shown: 'width: 50%',
    html: '<p><i class="indicatorBarFillDiv"></i></p>',
  },
  { binding: 'kyvSlideVisible', value: (give) => give(false), shown: 'display: none' },
  { binding: 'kyvInlineElement', value: (give) => ({ parentName: give('Name') }), shown: 'inlineElement' },
  {
    binding: 'kyvTableColumnHeading',
    // One string covers two effects: the label joined with its units, and the direction class on
    // the icon beside it. The direction appears because the column's name equals that of the
    // current sort.
    value: (give, have) => ({
      columnDefinition: { name: 'PV', label: have('Flow'), units: have('kg/h'), sortable: true },
      sortControl: sortControl(give),
    }),
    shown: 'Flow kg/h</b><i class="tableSortIcon tableSortDescending"',
    html: '<p><b class="tableLabel"></b><i class="tableSortIcon"></i></p>',
  },
  {
    binding: 'kyvTableCellShading',
    // Index 0 selects the column 'PV', which is also the sorted one.
    value: (give) => ({
      index: give(0),
      tabularViewModel: give({ columnDefinition: [{ name: 'PV' }], sortControl: sortControl(give) }),
    }),
    shown: 'sortColumn',
  },
  { binding: 'kyvSortDirection', value: (give) => give({ name: give('ascending') }), shown: 'sortIcon-up' },
  {
    binding: 'kyvTableCell',
    // Row 0 and cell 0 lead to the source with the value 7. The array is a path through that cell,
    // and the expected piece shows the text and the quality class together.
    value: (give) => ({
      table: { rowViewModels: give([{ cellViewModels: give([{ source: source(give, 7) }]) }]) },
      row: give(0),
      cell: give(0),
      binding: { text: ['source', 'value'], kyvQuality: true },
    }),
    shown: 'class="quality-ok">7',
  },
  { binding: 'kyvShape', value: (give, have) => ({ data: give(detail(have)) }), shown: 'parameterView' },
  {
    binding: 'kyvItemDetail',
    value: (give, have) => ({ data: give(detail(have, READ_WRITE)) }),
    shown: 'value"></b>',
  },
  {
    binding: 'kyvItemDetail',
    // Here the behavior is empty and label, command and units are missing, which must neither fail
    // nor add an attribute.
    value: (_, have) => ({
      data: { primaryParameter: () => ({ source: { quality: have(READ_ONLY) }, behavior: {} }) },
    }),
    shown: 'value"></b>',
  },
  {
    binding: 'kyvParameterView',
    // The item keeps its units beside `metaData`, while the expected message carries them inside
    // it, next to the label.
    value: (give, have) => ({ data: give(detail(have)), enabled: give(true) }),
    shown: '"metaData":{"label":"Speed","units":"rpm"}',
  },
  {
    binding: 'kyvInvokeCommand',
    value: (give) => give({ command: NAVIGATE, parameters: { point: give('PUMP') } }),
    shown: '"point":"PUMP"',
  },
  {
    binding: 'kyvLink',
    // The title in the message is taken from the source's value, 'Pump 1', and not from the point
    // name.
    value: (give, have) => ({
      data: give({ source: { dataRefPoint: have('PUMP'), value: have('Pump 1') }, command: NAVIGATE }),
    }),
    shown: '"equippointtitle":"Pump 1"',
  },
  {
    binding: 'kyvPushButton',
    // The handler sits on the paragraph, but the press goes to the button within it.
    value: (give) => ({
      source: { dataRefPoint: give('PUMP'), dataRefParam: give('MODE') },
      metaData: { label: give('Mode') },
      command: { action: 'command.Custom', parameters: { customAction: 'WriteValue', value: 1 } },
    }),
    shown: '"value":1',
    html: '<p><button></button></p>',
  },
  {
    binding: 'kyvTaskRequest',
    // The path ends at a source whose value, 'Start', becomes the last argument of the task
    // request.
    value: (_, have) => ({ lrn: 5, path: { source: { value: have('Start') } } }),
    shown: '[5,0,0,0,0,"Start"]',
  },
];

const plain: Give = (value) => value;
/**
 * An ordinary function is used because an arrow function has no `this` of its own. Called apart
 * from its owner, it returns undefined in place of the value, so a handler that loses the owner
 * shows a different result.
 */
const method: Give = (value) =>
  function (this: unknown) {
    return this && value;
  };

test.each(ROWS)(
  '$binding takes plain values, observables and methods',
  ({ binding, value, shown, html = '<b></b>' }) => {
    // Logged exceptions are collected silently here and must turn out to be none at the end.
    const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
    // The stub keeps messages from reaching subscribers and records them for the comparison.
    const publish = vi.spyOn(bus, 'publish').mockReturnValue();
    // Each pair is `give` and `have`. Methods are tried only through `have`, with plain values
    // around them.
    const ways: [Give, Give][] = [
      [plain, plain],
      [ko.observable, ko.observable],
      [plain, method],
    ];
    const looks = ways.map(([give, have]) => {
      // Emptying the array in place keeps the reference that the double holds. Without this and
      // the next line, calls from one way would count in the next.
      station.calls.length = 0;
      publish.mockClear();
      // Knockout refuses to bind a node twice, so the body must be released before each way. This
      // comes before the new markup, while the old children can still be cleaned.
      ko.cleanNode(document.body);
      document.body.innerHTML = html;
      const element = document.body.firstElementChild as HTMLElement;
      element.dataset.bind = `${binding}: value`;
      const bound = value(give, have);
      // The members are spread onto the view model as well. `value` comes last, so that it stays
      // the whole bound object even if that has a `value` member itself.
      ko.applyBindings({ ...(bound as object), value: bound }, document.body);
      const pressed = element.querySelector('button') ?? element;
      // Button 2 is the right one. The event does not bubble by default, so it has to be sent to
      // the pressed element itself.
      pressed.dispatchEvent(new MouseEvent('mousedown', { button: 2 }));
      pressed.click();
      return (
        element.outerHTML + ko.toJSON([publish.mock.calls, station.argumentsOf('application.RequestTask')])
      );
    });
    // Checked first, so that a failing handler is reported by its exception and not by a
    // difference in markup.
    expect(exception.mock.calls).toEqual([]);
    expect(looks[0]).toContain(shown);
    // Only the first result is searched for the expected piece; equality carries that over to the
    // other two.
    expect(looks).toEqual(Array(ways.length).fill(looks[0]));
  },
);
