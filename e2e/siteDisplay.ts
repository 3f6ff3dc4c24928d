import type { Script } from '#hosts/server/Script.ts';

/** The element types that show numbers. */
const TYPES = [
  ...['alphanumeric', 'keyalphanumeric', 'alphaalpha', 'alphaalpharow', 'pointsummary', 'slimbannervalue'],
  ...['alphaled', 'alphalegend', 'alphastateicon', 'alarmdescription', 'alarmdualdescription'],
  ...['bulletchart', 'stackedbarchart', 'bannervalue', 'indaltnd', 'donut', 'powermonitor'],
];
/** What they call their numbers, and what they draw beside them. Each type finds its own in a cell. */
const MEMBERS = [
  ...['alpha', 'value', 'value1', 'value2', 'primary', 'secondary', 'primaryvalue'],
  ...['label', 'title', 'description', 'description1', 'description2'],
  ...['led', 'stateicon', 'bar', 'arrow', 'plot1'],
  ...['meter1power', 'meter2power', 'sitepower', 'sitename'],
];
const NUMBERS = [99999.25, -12345.678];
const READ_ONLY = 0x2c0;
const EDITABLE = 0x3c0;
const COLUMNS = [
  { numericDisplayFormat: '%.0f', quality: READ_ONLY },
  { numericDisplayFormat: '%.1f', quality: READ_ONLY },
  { numericDisplayFormat: '%.1f', quality: EDITABLE },
];

export const SECTION_COUNT = TYPES.length;

/** Makes the server send a display that has numbers in elements of each type, each in a section of its own. */
export const siteDisplay = (sectionType: string): Script => ({
  answers: {
    'EquipmentManager::GetViewDefinition::ViewDefOptions': [
      {
        type: 'ViewDefinition',
        fields: {
          def: {
            viewContext: { pointName: 'Site', pointType: 'Asset', viewName: 'site', viewLabel: 'Site' },
            pageParts: TYPES.map((elementType) => createSection(elementType, sectionType)),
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
                ...COLUMNS.map((column) => createCell(number, column)),
              ],
            })),
          },
        },
      },
    ],
  },
});

function createSection(elementType: string, type: string): object {
  const columns = ['alarmicon', 'link', ...COLUMNS.map(() => elementType)];
  return {
    type,
    name: elementType,
    label: elementType,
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

function createCell(data: number, { quality = READ_ONLY, ...format } = {}): object {
  const source = {
    point: 'Site',
    param: 'PV',
    presentationType: 0,
    quality,
    value: { data, type: 'real8' },
    rangeLow: { data: 0, type: 'real8' },
    rangeHigh: { data: 100, type: 'real8' },
    units: 'kPa',
    mostImportantAlarm: 0x640,
  };
  const cell = { source, format: { ...format, contentWidth: 8 } };
  return { ...cell, ...Object.fromEntries(MEMBERS.map((member) => [member, cell])) };
}
