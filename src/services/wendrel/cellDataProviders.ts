import type { Point } from './Points.ts';

/** Makes the cells of one column. */
export interface CellDataProvider {
  data(point: Point, sequenceNo: number): object;
}

/** OPC quality good; its security bits make the value read-only. */
const QUALITY = 0x2c0;
const STATE_MAPPING = '1:Good,2:Marginal,3:Fail,4:Urgent,5:Unknown';

function source(fields: object): object {
  return { ...fields, quality: QUALITY, presentationType: 0 };
}

/** A value that changes with each update, anywhere in its range. */
export class Alphanumeric implements CellDataProvider {
  constructor(
    readonly param: string,
    readonly low: number,
    readonly high: number,
  ) {}

  data(point: Point, sequenceNo: number): object {
    const value = { data: this.getValue(sequenceNo), type: 'real8' };
    return { source: source({ value, point: point.name, param: this.param }) };
  }

  getValue(_sequenceNo: number): string {
    return String(this.low + Math.random() * (this.high - this.low));
  }
}

export class StaticAlphanumeric implements CellDataProvider {
  constructor(
    readonly param: string,
    readonly text: string,
  ) {}

  data(point: Point): object {
    const value = { data: this.text, type: 'string' };
    return { source: source({ value, point: point.name, param: this.param }) };
  }
}

/** Leads to the point's own display. */
export class Link implements CellDataProvider {
  data(point: Point): object {
    const value = { data: point.desc, type: 'string' };
    return {
      source: source({ value, point: point.name, param: '', securityLevel: 0 }),
      command: { action: 'NavigateInternal', context: { point: point.name } },
    };
  }
}

export class AlarmIcon implements CellDataProvider {
  constructor(private readonly alarmWord: number) {}

  data(): object {
    return { source: source({ mostImportantAlarm: this.alarmWord, param: '' }) };
  }
}

export class StateIcon implements CellDataProvider {
  constructor(private readonly state: number) {}

  data(point: Point): object {
    const value = { data: this.state, type: 'int' };
    return {
      source: source({ value, point: point.name, param: '', securityLevel: 0 }),
      format: { stateMapping: STATE_MAPPING },
    };
  }
}

/** Several named parameters in one cell. */
export class MultiParamShape implements CellDataProvider {
  constructor(
    private readonly names: string[],
    private readonly providers: CellDataProvider[],
  ) {}

  data(point: Point, sequenceNo: number): object {
    return Object.fromEntries(
      this.providers.map((provider, index) => [this.names[index], provider.data(point, sequenceNo)]),
    );
  }
}
