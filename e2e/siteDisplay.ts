import type { Script } from '#hosts/server/Script.ts';

/** The element types that show numbers. */
const TYPES = [
  ...['alphanumeric', 'keyalphanumeric', 'alphaalpha', 'alphaalpharow', 'pointsummary', 'slimbannervalue'],
  ...['alphaled', 'alphalegend', 'alphastateicon', 'alarmdescription', 'alarmdualdescription'],
  ...['bulletchart', 'stackedbarchart', 'bannervalue', 'indaltnd', 'donut'],
];
/** What they call their numbers, and what they draw beside them. Each type finds its own in a cell. */
const MEMBERS = [
  ...[
    'alpha',
    'value',
    'value1',
    'value2',
    'primary',
    'secondary',
    'primaryvalue',
    'description1',
    'description2',
  ],
  ...['led', 'stateicon', 'bar', 'arrow', 'plot1'],
];
const NUMBERS = [99999.25, -12345.678];
const FORMATS = ['%.0f', '%.1f'].map((numericDisplayFormat) => ({ numericDisplayFormat, contentWidth: 8 }));

const SECTIONS = TYPES.flatMap((type) => [createSection(type, 'tabular'), createSection(type, 'card')]);

export const SECTION_COUNT = SECTIONS.length;

/** Makes the server send a display that has numbers in elements of each type, in narrow columns and on cards. */
export const SITE_DISPLAY: Script = {
  answers: {
    'EquipmentManager::GetViewDefinition::ViewDefOptions': [
      {
        type: 'ViewDefinition',
        fields: {
          def: {
            viewContext: { pointName: 'Site', pointType: 'Asset', viewName: 'site', viewLabel: 'Site' },
            pageParts: SECTIONS,
          },
        },
      },
    ],
    'EquipmentManager::CreateTableCursor::CreateCursorRequest': [
      {
        type: 'CursorUpdate',
        fields: {
          cursorId: 'site',
          updateInfo: {
            sequenceNo: 0,
            updateId: 1,
            totalRows: NUMBERS.length,
            rows: NUMBERS.map((number, index) => ({
              index,
              completeData: true,
              cells: [
                createCell(0),
                createCell(index),
                ...FORMATS.map((format) => createCell(number, format)),
              ],
            })),
          },
        },
      },
    ],
  },
};

function createSection(elementType: string, type: string): object {
  const columns = ['alarmicon', 'link', ...FORMATS.map(() => elementType)];
  return {
    type,
    name: `${elementType} ${type}`,
    label: `${elementType}, ${type}`,
    expanded: true,
    context: {},
    columnDefinition: columns.map((elementType, index) => ({
      name: `column${index}`,
      label: elementType,
      elementType,
      width: '4',
    })),
  };
}

function createCell(data: number, format = {}): object {
  const source = {
    point: 'Site',
    param: 'PV',
    presentationType: 0,
    quality: 0x2c0,
    value: { data, type: 'real8' },
    rangeLow: { data: 0, type: 'real8' },
    rangeHigh: { data: 100, type: 'real8' },
    units: 'kPa',
    mostImportantAlarm: 0x640,
  };
  const cell = { source, format };
  return { ...cell, ...Object.fromEntries(MEMBERS.map((member) => [member, cell])) };
}
