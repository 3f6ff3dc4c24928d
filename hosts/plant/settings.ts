/*
 * Defines writable parameters as the columns of a table. Each column carries both its presentation
 * (label, units, input element, cell data) and the content that describes the value itself (type,
 * range, initial value), so one entry serves the display and the data.
 */
import type { Column } from '#services/wendrel/Table.ts';
import { PointValueType } from '#services/wire/generated/PointData.js';
import type { SettingContent } from './Parameter.ts';

interface SettingColumn extends Column {
  name: string;
  content: SettingContent;
}

/**
 * The optional cell is merged into what the column's data gives: for STARTS that adds the label
 * 'Reset' and a command that writes 0.
 */
function setting(
  name: string,
  elementType: string,
  content: SettingContent,
  cell: { command?: object; format?: object } = {},
): SettingColumn {
  // Label and units are taken from the content, so the column and its parameter can't differ in
  // them.
  const { label, units } = content;
  return {
    name,
    content,
    parameters: { label, units, elementType },
    dataProvider: {
      data: () => ({
        source: { presentationType: content.type === PointValueType.DT_CHAR ? 12 : 0 },
        ...cell,
      }),
    },
  };
}

/**
 * Spread into a content, these keep a type and its typeName together.
 */
const real = { type: PointValueType.DT_REAL, typeName: 'real4' };
const integer = { type: PointValueType.DT_INT2, typeName: 'int2' };

/** The values that an operator may write, one for each kind of input; the same for every well and pump. */
export const SETTINGS: readonly SettingColumn[] = [
  setting('SP', 'alphanumeric', { label: 'Set Point', units: '%', low: 0, high: 100, initial: 50, ...real }),
  setting('MODE', 'combobox', {
    label: 'Mode',
    units: '',
    low: 0,
    high: 2,
    initial: 1,
    texts: ['Manual', 'Automatic', 'Cascade'],
    type: PointValueType.DT_ENUM,
    typeName: 'enumerated',
  }),
  setting('RUN', 'checkbox', { label: 'Running', units: '', low: 0, high: 1, initial: 1, ...integer }),
  setting('NOTE', 'alphanumeric', {
    label: 'Remark',
    units: '',
    low: 0,
    high: 0,
    initial: 'None',
    type: PointValueType.DT_CHAR,
    typeName: 'string',
  }),
  setting('SERVICE', 'datetime', {
    label: 'Next Service',
    units: '',
    low: 0,
    high: 0x7fffffff,
    /** Seconds since 1970. */
    initial: Date.UTC(2027, 2, 26, 7) / 1000,
    type: PointValueType.DT_INT4,
    typeName: 'int4',
  }),
  setting(
    'STARTS',
    'pushbutton',
    { label: 'Start Counter', units: '', low: 0, high: 32_767, initial: 12, ...integer },
    {
      format: { label: 'Reset' },
      command: { action: 'Custom', customAction: 'WriteValue', value: 0 },
    },
  ),
];
