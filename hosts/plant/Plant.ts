import { Alphanumeric, StaticAlphanumeric } from '#services/wendrel/cellDataProviders.ts';
import { DataUtils } from '#services/wendrel/DataUtils.ts';
import type { Equipment } from '#services/wendrel/Equipment.ts';
import { Pump, Test, Well } from '#services/wendrel/equipmentTypes.ts';
import type { Column } from '#services/wendrel/Table.ts';
import type { TableCursor } from '#services/wendrel/TableCursor.ts';
import { ErrorState } from '#services/wire/generated/PointData.js';
import { Notifications } from './Notifications.ts';
import { Oven } from './Oven.ts';
import { Label, LastScan, type Parameter, Setting, Signal } from './Parameter.ts';
import { SETTINGS } from './settings.ts';

const EQUIPMENT: Readonly<Record<string, Equipment>> = { well: Well, oven: Oven, test: Test, pump: Pump };

/** The simulated plant brought to life: its points have values that move, a past, and settings that can be written. */
export class Plant {
  readonly notifications = new Notifications();
  /** Rows that were frozen for an operator to step through. A page that is loaded anew still finds its own. */
  readonly navigationLists = new Map<string, TableCursor>();
  private readonly points = new Map<string, Parameter[]>();

  /** Whole seconds, so that a live value can be found in the history. */
  now(): number {
    return Math.floor(Date.now() / 1000);
  }

  /** The parameter, or why there is none. */
  find(pointName: string, parameterName: string): Parameter | ErrorState {
    if (!DataUtils.findPoint(pointName)) return ErrorState.INVALID_POINT_NAME;
    const found = this.parametersOf(pointName).find(({ name }) => name === parameterName);
    return found ?? ErrorState.INVALID_PARAM_NAME;
  }

  /** What a column of the point's displays shows. */
  shownBy(pointName: string, { parameters }: Pick<Column, 'parameters'>): Parameter | undefined {
    return this.parametersOf(pointName).find(({ content }) => content.label === parameters.label);
  }

  hasSettings(pointName: string): boolean {
    return this.parametersOf(pointName).some((parameter) => parameter instanceof Setting);
  }

  /** Whether one of the point's measurements doesn't work. */
  hasFault(pointName: string): boolean {
    return this.parametersOf(pointName).some(({ quality }) => (quality & 0xc0) !== 0xc0);
  }

  private parametersOf(pointName: string): Parameter[] {
    const known = this.points.get(pointName);
    if (known) return known;
    const parameters = createParameters(pointName);
    this.points.set(pointName, parameters);
    return parameters;
  }
}

/**
 * The displays call every value "PV". Here that is the first one; the others go by their labels, so that each has
 * values of its own.
 */
function createParameters(point: string): Parameter[] {
  const content = EQUIPMENT[DataUtils.findPoint(point)?.type ?? '']?.content;
  if (!content) return [];
  const parameters = new Map<string, Parameter>();
  for (const { columns } of [...content.details.flatMap(({ tables }) => tables), content.summary]) {
    for (const {
      parameters: { label = '', units = '' },
      dataProvider,
    } of columns) {
      if (parameters.has(label)) continue;
      const name = label.replace(/\W/g, '');
      if (dataProvider instanceof Alphanumeric) {
        const isFirst = ![...parameters.values()].some((parameter) => parameter instanceof Signal);
        const { low, high } = dataProvider;
        parameters.set(label, new Signal(point, isFirst ? 'PV' : name, { label, units, low, high }));
      } else if (dataProvider instanceof StaticAlphanumeric) {
        const Text = label === 'Last Scan' ? LastScan : Label;
        parameters.set(label, new Text(point, name, { label, units, low: 0, high: 0 }, dataProvider.text));
      }
    }
  }
  const settings = content.views.length > 1 ? SETTINGS : [];
  return [...parameters.values(), ...settings.map(({ name, content }) => new Setting(point, name, content))];
}
