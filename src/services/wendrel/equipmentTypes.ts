import {
  AlarmIcon,
  Alphanumeric,
  type CellDataProvider,
  Link,
  StateIcon,
  StaticAlphanumeric,
} from './cellDataProviders.ts';
import { Equipment, type TableContent } from './Equipment.ts';
import type { Column } from './Table.ts';

function column(
  label: string,
  units: string,
  elementType: string,
  dataProvider: CellDataProvider,
  plot: Record<string, string> = {},
): Column {
  return { parameters: { label, units, elementType, ...plot }, dataProvider };
}

/** A live value between two bounds. */
function value(
  label: string,
  units: string,
  low: number,
  high: number,
  plot?: Record<string, string>,
): Column {
  return column(label, units, 'alphanumeric', new Alphanumeric('PV', low, high), plot);
}

function text(label: string, units: string, elementType: string, content: string): Column {
  return column(label, units, elementType, new StaticAlphanumeric('PV', content));
}

function parameters(label: string, columns: Column[], trend?: Record<string, string>): TableContent {
  return { label, type: 'parameters', columns, trend };
}

function alarms(label: string, words: [label: string, word: number][]): TableContent {
  return parameters(
    label,
    words.map(([name, word]) => column(name, '', 'alarmdescription', new AlarmIcon(word))),
  );
}

const link = column('Label1', 'Units1', 'link', new Link());

export const Well = new Equipment({
  summary: {
    label: 'Wells',
    type: 'tabular',
    columns: [
      column('Alarm', '', 'alarmicon', new AlarmIcon(0x130)),
      link,
      value('Gas Flow Rate', 'Units1', 0, 100),
      value('Condensate Flow Rate', 'Units2', 0, 100),
    ],
  },
  views: [
    { name: 'detail', label: 'Detail' },
    { name: 'trend', label: 'Trend' },
    { name: 'meter', label: 'Pump' },
  ],
  details: [
    {
      view: 'trend',
      tables: [
        parameters(
          'Trend',
          [
            value('Gas Flow Rate', 'E3M3', 0, 100, { color: '#ff00ff' }),
            value('Gas', 'E3M3', 0, 100, { color: '#00ff00' }),
          ],
          {},
        ),
      ],
    },
    {
      tables: [
        parameters('Key Parameters', [
          value('Gas Flow Rate', 'E3M3', 0, 100),
          value('Condensate Flow Rate', 'E3M3', 0, 100),
        ]),
      ],
    },
  ],
});

export const Oven = new Equipment({
  summary: {
    label: 'Ovens',
    type: 'tabular',
    columns: [1, 2, 3].map((number) => value(`Label${number}`, `Units${number}`, 0, 100)),
  },
  views: [],
  details: [],
});

/** Shows every alarm and state that an icon can take. */
export const Test = new Equipment({
  summary: {
    label: 'Test',
    type: 'tabular',
    columns: [column('#_AlarmIcon_#', '', 'alarmicon', new AlarmIcon(0)), link],
  },
  views: [{ name: 'detail', label: 'Detail' }],
  details: [
    {
      tables: [
        alarms('Alarms', [
          ['Critical Unacked', 0x440],
          ['Critical Acked', 0x640],
          ['Urgent Unacked', 0x430],
          ['Urgent Acked', 0x630],
          ['High Unacked', 0x420],
          ['High Acked', 0x620],
          ['Low Unacked', 0x410],
          ['Low Acked', 0x610],
        ]),
        alarms('Alarms RTN', [
          ['Critical Unacked', 0x40],
          ['Critical Acked', 0x240],
          ['Urgent Unacked', 0x30],
          ['Urgent Acked', 0x230],
          ['High Unacked', 0x20],
          ['High Acked', 0x220],
          ['Low Unacked', 0x110],
          ['Low Acked', 0x210],
        ]),
        alarms('Alarms Other', [
          ['Suppressed', 0x2000],
          ['Shelved Unacked', 0x1000],
          ['Disabled Unacked Requires Ack', 0x4100],
          ['Disabled Acked', 0x4200],
          ['Point Disabled', 0x80000],
          ['Point Inhibited', 0x100000],
        ]),
        parameters(
          'State Icons',
          ['Good', 'Marginal', 'Bad', 'Urgent', 'Unknown', 'Unknown (Bad Value)'].map((label, index) =>
            column(label, '', 'stateicon', new StateIcon(index + 1)),
          ),
        ),
      ],
    },
  ],
});

const pumpMeasurements = [
  value('Gas Flow Rate', 'E3M3/D', 300, 400),
  value('Static Pressure', 'kPa', 180, 220),
  value('Differential Pressure', 'kPa', 80, 100),
  value('Flowing Temperature', 'DegC', 230, 280),
];

const pumpSummary: TableContent = {
  label: 'Summary',
  type: 'banner',
  columns: [
    text('Pump ID', '', 'slimbannervalue', 'WG030'),
    text('Surface', '', 'slimbannervalue', '01-21-069-23W5'),
    text('Last Scan', '', 'slimbannervalue', '8/11/2018 21:47:40'),
  ],
};

export const Pump = new Equipment({
  summary: {
    label: 'Pumps',
    type: 'tabular',
    columns: [column('#_AlarmIcon_#', '', 'alarmicon', new AlarmIcon(0x130)), link, ...pumpMeasurements],
  },
  views: [
    { name: 'detail', label: 'Detail' },
    { name: 'trend', label: 'Trend' },
    { name: 'meter', label: 'Meter' },
  ],
  details: [
    {
      view: 'detail',
      tables: [
        pumpSummary,
        parameters('Key Parameters', [
          ...pumpMeasurements,
          text("Today's Volume", 'E3M3', 'alphanumeric', '323.12'),
          text("Yesterday's Volume", 'E3M3', 'alphanumeric', '281.96'),
        ]),
      ],
    },
    {
      view: 'trend',
      tables: [
        parameters(
          'Trend',
          [
            value('Gas Flow Rate', 'E3M3/D', 300, 400, { color: '#45A8EA', highScale: '100', lowScale: '0' }),
            value('Static Pressure', 'E3M3/D', 180, 220, {
              color: '#d1654d',
              highScale: '80',
              lowScale: '0',
            }),
            value('Differential Pressure', 'kPa', 80, 100, {
              color: '#5dd673',
              highScale: '60',
              lowScale: '-60',
            }),
            value('Flowing Temperature', 'DegC', 230, 280, {
              color: '#e877cc',
              highScale: '100',
              lowScale: '0',
            }),
          ],
          { period: '3600' },
        ),
      ],
    },
    {
      view: 'meter',
      tables: [
        pumpSummary,
        parameters('Gas Composition', [
          value('Methane (C1)', '%', 55, 57),
          value('Ethane (C2)', '%', 20, 22),
          value('Propane (C3)', '%', 5, 7),
          value('n-Butane (n-C4)', '%', 2, 3),
          value('i-Butane (i-C4)', '%', 1, 3),
          value('n-Pentane (n-C5)', '%', 1, 2),
          value('i-Pentane (i-C5)', '%', 0, 1),
        ]),
      ],
    },
  ],
});
