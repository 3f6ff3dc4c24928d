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

beforeAll(async () => {
  station.install();
  new ServerDataDouble();
  BindingsRegistry.register();
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  const names = Object.keys(import.meta.glob('./*/main.{ts,js}')).map((path) => path.split('/')[1] as string);
  await new Promise((resolve) => ShapeRegistry.loadShapes(names, resolve));
});
afterAll(() => station.remove());
afterEach(() => {
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

/** Gives a value as it is or in an observable. */
type Give = (value: unknown) => unknown;

const READ_WRITE = 0x3c0;
const READ_ONLY = 0x2c0;
const NAVIGATE = { action: 'command.NavigateInternal', enabled: true };

const source = (give: Give, value: unknown, quality = READ_WRITE) => ({
  value: give(value),
  quality: give(quality),
});
const detail = (give: Give) => {
  const item = {
    source: {
      quality: give(READ_ONLY),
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
const sortControl = (give: Give) => ({
  currentSort: give({ name: 'PV' }),
  currentDirection: give({ name: 'descending' }),
  toggleSort() {},
});

/** What a site's own template may bind: nothing but what each handler is said to read. */
const ROWS: { binding: string; value: (give: Give) => unknown; shown: string; html?: string }[] = [
  { binding: 'kyvPrimitivesAttr', value: (give) => ({ level: give(3) }), shown: 'level="3"' },
  { binding: 'kyvProperty', value: (give) => ({ title: give('Pump') }), shown: 'title="Pump"' },
  { binding: 'kyvQuality', value: (give) => ({ source: { quality: give(READ_ONLY) } }), shown: 'quality-ok' },
  { binding: 'kyvEditable', value: (give) => ({ source: { quality: give(READ_ONLY) } }), shown: 'disabled=' },
  { binding: 'kyvPrecision', value: (give) => give('%.3f'), shown: 'precision="3"' },
  { binding: 'kyvNumberOfChars', value: (give) => give(4), shown: 'width: 4.2rem' },
  { binding: 'kyvString', value: (give) => give('logout'), shown: 'Log' },
  {
    binding: 'kyvAlphanumeric',
    value: (give) => ({ source: source(give, 7), units: give('rpm'), commitChange() {} }),
    shown: 'units="rpm"',
  },
  { binding: 'kyvCheckbox', value: (give) => ({ source: source(give, 1) }), shown: 'value="true"' },
  { binding: 'kyvCombobox', value: (give) => ({ source: source(give, 7) }), shown: 'value="7"' },
  {
    binding: 'kyvDisabledAttribute',
    value: (give) => ({ source: { value: give(0) }, format: { inverseLogic: give(false) } }),
    shown: 'disabled=',
  },
  {
    binding: 'kyvAlarmIcon',
    value: (give) => ({ source: { mostImportantAlarm: give(1072), quality: give(READ_ONLY) } }),
    shown: 'alarmstate="1072"',
  },
  {
    binding: 'kyvAlarmCountIcon',
    value: (give) => ({ priority: give('high'), count: give(1) }),
    shown: 'alarmstate="1056"',
  },
  {
    binding: 'kyvStatusIcon',
    value: (give) => ({ source: source(give, 'OK'), format: { isPointParam: give(true) } }),
    shown: 'status="ok"',
  },
  {
    binding: 'kyvDonut',
    value: (give) => ({
      params: give([{ source: { value: give(7), units: give('kW') }, format: { fillColor: give('red') } }]),
    }),
    shown: 'title="kW"',
  },
  { binding: 'kyvDonutLegendColor', value: (give) => ({ color: give('red'), index: give(1) }), shown: 'red' },
  {
    binding: 'kyvMessageBinding',
    value: (give) => ({ source: { value: give(1) }, format: { stateMapping: give('1:urgent') } }),
    shown: 'data-messagestate="urgent"',
  },
  { binding: 'kyvDate', value: (give) => ({ source: { value: give(0) } }), shown: 'Jan 1, 1970' },
  { binding: 'kyvTime', value: (give) => ({ source: { value: give(0) } }), shown: '1:00 AM' },
  { binding: 'kyvDateTime', value: (give) => ({ source: { quality: give(READ_WRITE) } }), shown: 'editable' },
  {
    binding: 'kyvPreset',
    value: (give) => ({ source: { value: give(1) }, format: { stateMapping: give('1:Now') } }),
    shown: 'Now',
  },
  {
    binding: 'kyvMonthSelectionText',
    value: (give) => ({ dateSelectionStartDateTime: give(new Date(2026, 6, 1)) }),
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
    value: (give) => give({ enabled: give(true), class: give('beat') }),
    shown: 'class="beat"',
  },
  { binding: 'kyvHighlight', value: (give) => ({ format: { highlight: give(true) } }), shown: 'highlight' },
  { binding: 'kyvZeroValueStyle', value: (give) => ({ source: { value: give(0) } }), shown: 'zeroValue' },
  { binding: 'kyvComboboxStyle', value: (give) => ({ quality: give(READ_WRITE) }), shown: 'class=' },
  { binding: 'kyvAlphanumericStyle', value: (give) => ({ presentationType: give(0) }), shown: 'numeric' },
  {
    binding: 'kyvBulletChartAlarm',
    value: (give) => ({ value: give(3), upperLimit: give(2) }),
    shown: 'class="high"',
  },
  { binding: 'alarmDisplay', value: (give) => ({ alarmState: give(0) }), shown: 'hidden' },
  {
    binding: 'kyvIndicatorBar',
    value: (give) => ({ ...source(give, 5), min: give(0), max: give(10) }),
    shown: 'width: 50%',
    html: '<p><i class="indicatorBarFillDiv"></i></p>',
  },
  { binding: 'kyvSlideVisible', value: (give) => give(false), shown: 'display: none' },
  { binding: 'kyvInlineElement', value: (give) => ({ parentName: give('Name') }), shown: 'inlineElement' },
  {
    binding: 'kyvTableColumnHeading',
    value: (give) => ({
      columnDefinition: { name: 'PV', label: give('Flow'), units: give('kg/h'), sortable: true },
      sortControl: sortControl(give),
    }),
    shown: 'Flow kg/h</b><i class="tableSortIcon tableSortDescending"',
    html: '<p><b class="tableLabel"></b><i class="tableSortIcon"></i></p>',
  },
  {
    binding: 'kyvTableCellShading',
    value: (give) => ({
      index: give(0),
      tabularViewModel: give({ columnDefinition: [{ name: 'PV' }], sortControl: sortControl(give) }),
    }),
    shown: 'sortColumn',
  },
  { binding: 'kyvSortDirection', value: (give) => give({ name: give('ascending') }), shown: 'sortIcon-up' },
  {
    binding: 'kyvTableCell',
    value: (give) => ({
      table: { rowViewModels: give([{ cellViewModels: give([{ source: source(give, 7) }]) }]) },
      row: give(0),
      cell: give(0),
      binding: { text: ['source', 'value'], kyvQuality: true },
    }),
    shown: 'class="quality-ok">7',
  },
  { binding: 'kyvShape', value: (give) => ({ data: give(detail(give)) }), shown: 'parameterView' },
  {
    binding: 'kyvParameterView',
    value: (give) => ({ data: give(detail(give)), enabled: give(true) }),
    shown: '"metaData":{"label":"Speed","units":"rpm"}',
  },
  {
    binding: 'kyvInvokeCommand',
    value: (give) => give({ command: NAVIGATE, parameters: { point: give('PUMP') } }),
    shown: '"point":"PUMP"',
  },
  {
    binding: 'kyvLink',
    value: (give) => ({
      data: give({ source: { dataRefPoint: give('PUMP'), value: give('Pump 1') }, command: NAVIGATE }),
    }),
    shown: '"equippointtitle":"Pump 1"',
  },
  {
    binding: 'kyvPushButton',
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
    value: (give) => ({ lrn: 5, path: { source: { value: give('Start') } } }),
    shown: '[5,0,0,0,0,"Start"]',
  },
];

test.each(ROWS)(
  '$binding takes plain values and observables',
  ({ binding, value, shown, html = '<b></b>' }) => {
    const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
    const publish = vi.spyOn(bus, 'publish').mockReturnValue();
    const looks = [(plain: unknown) => plain, ko.observable].map((give) => {
      station.calls.length = 0;
      publish.mockClear();
      ko.cleanNode(document.body);
      document.body.innerHTML = html;
      const element = document.body.firstElementChild as HTMLElement;
      element.dataset.bind = `${binding}: value`;
      const bound = value(give as Give);
      ko.applyBindings({ ...(bound as object), value: bound }, document.body);
      const pressed = element.querySelector('button') ?? element;
      pressed.dispatchEvent(new MouseEvent('mousedown', { button: 2 }));
      pressed.click();
      return (
        element.outerHTML + ko.toJSON([publish.mock.calls, station.argumentsOf('application.RequestTask')])
      );
    });
    expect(exception.mock.calls).toEqual([]);
    expect(looks[0]).toContain(shown);
    expect(looks[1]).toBe(looks[0]);
  },
);
