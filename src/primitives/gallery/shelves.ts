/*
 * Describes as plain data what the gallery shows: shelves in page order, each with one tag and its
 * specimens. Small tables of captions and numbers are combined into the specimens, so that a new
 * row in a table turns up on each shelf built from it. openGallery.ts walks through the result,
 * creates the tag, writes the attributes as text and puts the caption below. Nothing here touches
 * the page, so a state is added by adding an entry.
 */
import { DataTypes } from '#core/utils/DataTypes.ts';
import { NotificationType } from '#primitives/interfaces/INotification.ts';
import { Status } from '#primitives/interfaces/IStatusIcon.ts';

/** One element in one state. */
export interface Specimen {
  /**
   * Also written as the element's label, unless the attributes bring a label of their own.
   */
  caption: string;
  /**
   * Objects and arrays are written as JSON, the rest as plain text. Without a quality here, the
   * element gets 0x2c0. For a living specimen the keys also choose what changes: a value if there
   * is one, else the values array, else gaugevalue.
   */
  attributes: Record<string, string | number | object>;
  /** A style that the page gives it, such as a width. */
  style?: string;
  /** Gets a new value every second. */
  alive?: boolean;
}

export interface Shelf {
  title: string;
  /**
   * Has to be a tag that openGallery registers; any other would make an element that draws
   * nothing.
   */
  tag: string;
  specimens: Specimen[];
}

/**
 * Differs from READ_ONLY by 0x100 alone. The other writable rows below are made in the same way:
 * 0x208 becomes 0x308, and 0x204 becomes 0x304.
 */
const WRITABLE = 0x3c0;
const READ_ONLY = 0x2c0;
/**
 * Four shelves are built from this table: values and lists show each row once, switches and lamps
 * twice, off and on. One more row therefore gives 1 + 1 + 2 + 2 = 6 specimens, or 12 elements on
 * the two grounds. The const assertion keeps each row a pair of text and number; without it both
 * would have the type string | number, and the caption wouldn't fit a Specimen.
 */
const QUALITIES = [
  ['good', READ_ONLY],
  ['writable', WRITABLE],
  ['off scan', 0x21c],
  ['bad value', 0x214],
  ['bad', 0x208],
  ['configuration error', 0x204],
  ['writable and bad', 0x308],
  ['writable, configuration error', 0x304],
  ['not available', 0x1c0],
] as const;

/**
 * Too long for the 10rem that some specimens are given, so it shows how an element cuts or wraps
 * its text.
 */
const LONG = 'Waiting for the permission of the downstream compressor station';
/** A FILETIME of the year 2023. */
const TIME = { high: 31050000, low: 0 };
/**
 * Counted like a FILETIME, in steps of 100 ns, where 1 in the high half is 2 ** 32 steps or about
 * 429.5 s. So 412 gives about 176,953 s, which is 2 days, 1 hour and 9 minutes.
 */
const TWO_DAYS = { high: 412, low: 0 };

/**
 * The recommendation shelf leaves out a row by its word 'urgent', so that caption is more than a
 * text to show.
 */
const PRIORITIES = [
  ['critical', 0x40],
  ['urgent', 0x30],
  ['high', 0x20],
  ['low', 0x10],
] as const;
/**
 * Combined with a priority by a bitwise or, which loses nothing because the two tables share no
 * bits: 0x400 | 0x40 is 0x440, captioned 'critical, unacknowledged'. The order matters, as the
 * recommendation shelf takes just the first four rows; a new state put among them would push
 * another one out.
 */
const ALARM_STATES = [
  ['unacknowledged', 0x400],
  ['acknowledged', 0x600],
  ['returned, unacknowledged', 0x000],
  ['returned, acknowledged', 0x200],
  ['questionable', 0xc00],
  ['shelved', 0x1400],
] as const;

const COLORS = ['#7eb338', '#1792e5', '#ffc627', '#f37021', '#f15a4f', '#be271c'];
/**
 * Colors go by position, so donutValues(7) gives one part in the first color. There are six; a
 * seventh value would get undefined, which JSON leaves out, and so would arrive without a color.
 */
const donutValues = (...values: number[]) => values.map((value, index) => ({ value, color: COLORS[index] }));
const RING = 'width: 10rem; height: 10rem';
const SMALL_RING = 'width: 5rem; height: 5rem';

/**
 * The alarm shelf multiplies its tables: 4 priorities in 6 states are 24 specimens, then come 5
 * single states and 4 priorities in 3 sizes, 41 in all. The status and notification shelves go
 * through the values of their constants, so a new member appears by itself. Some entries are
 * uneven on purpose: the first filter tabs have three values but two counts, which leaves 'events'
 * without one, and the list's value '9' matches no option, so its text has to come from the
 * attribute.
 */
export const SHELVES: Shelf[] = [
  {
    title: 'Value: quality',
    tag: 'zk-alpha',
    specimens: QUALITIES.map(([caption, quality]) => ({
      caption,
      attributes: { value: 82.417, units: '°C', quality },
    })),
  },
  {
    title: 'Value: types and extremes',
    tag: 'zk-alpha',
    specimens: [
      { caption: 'alive', attributes: { value: 99.5, units: 'm³/h' }, alive: true },
      {
        caption: 'alive and writable',
        attributes: { value: 99.5, units: 'm³/h', quality: WRITABLE },
        alive: true,
      },
      { caption: 'large', attributes: { value: -123456789012.345, units: 'kWh' } },
      { caption: 'small, precision 6', attributes: { value: 0.000001, precision: 6, units: 'mol/l' } },
      { caption: 'infinite', attributes: { value: 'Infinity', units: 'bar' } },
      { caption: 'not a number', attributes: { value: 'NaN', units: 'bar' } },
      { caption: 'a bad value as text', attributes: { value: 'Sensor break', units: 'bar', quality: 0x208 } },
      { caption: 'no value', attributes: { value: '', units: 'bar' } },
      {
        caption: 'state',
        attributes: { datatype: DataTypes.PRESENTATION_TYPE_STATE_DESCRIPTOR, value: 1, text: 'Running' },
      },
      {
        caption: 'long text',
        attributes: { datatype: DataTypes.PRESENTATION_TYPE_TEXT, value: LONG },
        style: 'width: 10rem',
      },
      {
        caption: 'long text, writable',
        attributes: { datatype: DataTypes.PRESENTATION_TYPE_TEXT, value: LONG, quality: WRITABLE },
        style: 'width: 10rem',
      },
      {
        caption: 'date and time',
        attributes: { datatype: DataTypes.PRESENTATION_TYPE_DATETIME, value: TIME },
      },
      { caption: 'date', attributes: { datatype: DataTypes.PRESENTATION_TYPE_DATE, value: TIME } },
      { caption: 'time', attributes: { datatype: DataTypes.PRESENTATION_TYPE_TIME, value: TIME } },
      {
        caption: 'duration',
        attributes: { datatype: DataTypes.PRESENTATION_TYPE_DURATION, value: TWO_DAYS },
      },
      { caption: 'disabled', attributes: { value: 12, units: '%', disabled: '' } },
    ],
  },
  {
    title: 'Switch',
    tag: 'zk-checkbox',
    specimens: [
      ...QUALITIES.flatMap(([caption, quality]) => [
        { caption: `${caption}, off`, attributes: { value: 'false', quality } },
        { caption: `${caption}, on`, attributes: { value: 'true', quality } },
      ]),
      { caption: 'no value', attributes: { indeterminate: 'true' } },
    ],
  },
  {
    title: 'Lamp',
    tag: 'zk-led',
    specimens: [
      ...QUALITIES.flatMap(([caption, quality]) => [
        { caption: `${caption}, dark`, attributes: { value: 0, quality } },
        { caption: `${caption}, lit`, attributes: { value: 1, quality } },
      ]),
      ...['op', 'sp', 'pv'].map((name) => ({ caption: name, attributes: { value: 1, class: name } })),
      { caption: 'disabled', attributes: { value: 1, disabled: '' } },
    ],
  },
  {
    title: 'List',
    tag: 'zk-combobox',
    specimens: [
      ...QUALITIES.map(([caption, quality]) => ({
        caption,
        attributes: { value: '1', text: 'Automatic', quality },
      })),
      {
        caption: 'a state that is no choice',
        attributes: { value: '9', text: 'Purging', quality: WRITABLE },
      },
      { caption: 'bad, without its value', attributes: { value: '9', text: 'Comm fail', quality: 0x208 } },
      { caption: 'long', attributes: { value: '3', quality: READ_ONLY }, style: 'width: 10rem' },
      { caption: 'long, writable', attributes: { value: '3', quality: WRITABLE }, style: 'width: 10rem' },
    ],
  },
  {
    title: 'Alarm',
    tag: 'zk-alarmicon',
    specimens: [
      ...PRIORITIES.flatMap(([priority, severity]) =>
        ALARM_STATES.map(([state, status]) => ({
          caption: `${priority}, ${state}`,
          attributes: { alarmstate: status | severity },
        })),
      ),
      { caption: 'shelved', attributes: { alarmstate: 0x1000 } },
      { caption: 'suppressed', attributes: { alarmstate: 0x2430 } },
      { caption: 'alarm disabled', attributes: { alarmstate: 0x4530 } },
      { caption: 'point disabled', attributes: { alarmstate: 0x80000 } },
      { caption: 'none', attributes: { alarmstate: 0 } },
      ...[24, 32, 48].flatMap((size) =>
        PRIORITIES.map(([priority, severity]) => ({
          caption: `${priority}, ${size} px`,
          attributes: { alarmstate: 0x600 | severity },
          style: `--icon-size: ${size}px`,
        })),
      ),
    ],
  },
  {
    title: 'Recommendation',
    tag: 'zk-alarmicon',
    specimens: PRIORITIES.filter(([priority]) => priority !== 'urgent').flatMap(([priority, severity]) =>
      ALARM_STATES.slice(0, 4).map(([state, status]) => ({
        caption: `${priority}, ${state}`,
        attributes: { type: 'recommendation', alarmstate: status | severity },
      })),
    ),
  },
  {
    title: 'Message',
    tag: 'zk-messageicon',
    specimens: [
      { caption: 'information', attributes: {} },
      { caption: 'information, acknowledged', attributes: { acknowledged: 'true' } },
      { caption: 'to confirm', attributes: { confirmable: 'true' } },
      { caption: 'to sign', attributes: { confirmable: 'true', signaturemode: 1 } },
      { caption: 'to sign twice', attributes: { confirmable: 'true', signaturemode: 2 } },
      { caption: 'confirmed', attributes: { confirmable: 'true', confirmed: 'true', acknowledged: 'true' } },
    ],
  },
  {
    title: 'Status',
    tag: 'zk-statusicon',
    specimens: Object.values(Status).map((status) => ({ caption: status, attributes: { status } })),
  },
  {
    title: 'Gauge',
    tag: 'zk-radialgauge',
    specimens: [
      { caption: 'urgent', attributes: { gaugevalue: 20, title: '%' }, style: RING },
      { caption: 'warning', attributes: { gaugevalue: 50, title: '%' }, style: RING },
      { caption: 'alive', attributes: { gaugevalue: 90, title: '%' }, style: RING, alive: true },
      { caption: 'over its maximum', attributes: { gaugevalue: 12345678, title: 'kg/h' }, style: RING },
      { caption: 'below its minimum', attributes: { gaugevalue: -10, title: '°C' }, style: RING },
      { caption: 'small', attributes: { gaugevalue: 72, title: '%' }, style: SMALL_RING },
      { caption: 'not a number', attributes: { gaugevalue: 'x', title: '%' }, style: RING },
    ],
  },
  {
    title: 'Donut',
    tag: 'zk-donut',
    specimens: [
      {
        caption: 'alive',
        attributes: { values: donutValues(10, 20, 30, 15, 5, 20), title: 'MW' },
        style: RING,
        alive: true,
      },
      {
        caption: 'filtered',
        attributes: { values: donutValues(10, 20, 30), filters: [1], title: 'MW' },
        style: RING,
      },
      {
        caption: 'large, long units',
        attributes: {
          values: donutValues(1234567, 7654321),
          precision: 2,
          title: 'thousand barrels per day',
        },
        style: RING,
      },
      { caption: 'small', attributes: { values: donutValues(1, 2), title: 'MW' }, style: SMALL_RING },
      { caption: 'a single value', attributes: { values: donutValues(7), title: 'MW' }, style: RING },
      { caption: 'nothing', attributes: { values: [], title: 'MW' }, style: RING },
    ],
  },
  {
    title: 'Notification',
    tag: 'zk-notification',
    specimens: [
      ...Object.values(NotificationType).map((type) => ({
        caption: type,
        attributes: {
          type,
          title: 'The server does not answer',
          description: 'Values on this display are old.',
        },
        style: 'width: 24rem',
      })),
      {
        caption: 'with actions, and long',
        attributes: {
          type: 'critical',
          title: `${LONG}, which has not answered for the last 20 minutes`,
          description: `${LONG}. `.repeat(3),
          isclosable: 'true',
          actions: [
            { name: 'retry', title: 'Try again' },
            { name: 'help', title: 'Help', url: 'https://localhost/help' },
          ],
        },
        style: 'width: 24rem',
      },
    ],
  },
  {
    title: 'Filter tabs',
    tag: 'zk-filtertabs',
    specimens: [
      {
        caption: 'counts, and one without',
        attributes: {
          filtervalues: ['all', 'alarms', 'events'],
          filterdisplaynames: ['All', 'Alarms', 'Events'],
          filtercounts: [12, 0],
          value: 'alarms',
        },
        style: 'width: 28rem',
      },
      {
        caption: 'long and many',
        attributes: {
          filtervalues: ['a', 'b', 'c', 'd', 'e'],
          filterdisplaynames: [
            'All',
            'Unacknowledged alarms',
            'Recommendations',
            'Messages',
            'Ereignisprotokoll',
          ],
          filtercounts: [123456, 99999, 3, 0, 1],
          value: 'a',
        },
        style: 'width: 28rem',
      },
    ],
  },
];
