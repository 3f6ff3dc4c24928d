import ko from 'knockout';
import type { FileTime } from '#core/utils/DateTimeUtils.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** One property of an element, and how it is read from a record of the server. */
interface Property<Value> {
  readonly default: Value;
  /** Absent where the element sets the property by rules of its own. */
  read?(field: unknown, defaultValue: Value): Value;
  /** The field's name where it isn't the property's. */
  readonly sourceName?: string | undefined;
}

export type PointValue = number | string | boolean | Date | FileTime | null;

/** A value as the server sends it; JSON has no numbers for the last three. */
export interface TypedValue {
  data?: PointValue;
  isNan?: boolean;
  isInf?: boolean;
  isNInf?: boolean;
  /** What a written value has to be, for example "real4". */
  type?: string;
  text?: string | null;
}

export const text = <Default extends string | null>(
  defaultValue: Default,
  sourceName?: string,
): Property<string | Default> => ({ default: defaultValue, read: ConvUtil.toString, sourceName });

export const number = <Default extends number | null>(defaultValue: Default): Property<number | Default> => ({
  default: defaultValue,
  read: ConvUtil.toNumber,
});

export const flag = (defaultValue: boolean): Property<boolean> => ({
  default: defaultValue,
  read: ConvUtil.toBool,
});

export function readTypedValue(field: unknown): PointValue {
  const { data, isNan, isInf, isNInf } = (field ?? {}) as TypedValue;
  if (data != null) return data;
  if (ConvUtil.toBool(isNan)) return Number.NaN;
  if (ConvUtil.toBool(isInf)) return Number.POSITIVE_INFINITY;
  return ConvUtil.toBool(isNInf) ? Number.NEGATIVE_INFINITY : null;
}

export const typedValue: Property<PointValue> = { default: null, read: readTypedValue };

/** Properties for templates to bind. A template reads few of them, and only those become observables. */
export class PropertyGroup {
  private readonly observables: (ko.Observable<unknown> | undefined)[] = [];
  /** The values of properties that nobody has read, and which so have no observable. */
  private readonly values: unknown[];

  constructor(
    private readonly properties: readonly Property<unknown>[],
    /** The server's name for each property. */
    private readonly fieldNames: readonly string[],
    /** Each property's position, by its own name and by the server's. */
    private readonly positions: ReadonlyMap<string, number>,
  ) {
    this.values = properties.map((property) => property.default);
  }

  /** Takes what the record carries and notifies only what changed. The fields may be observables. */
  update(record: object | null | undefined): void {
    for (const name in record) {
      const position = this.positions.get(name);
      if (position !== undefined) this.read(position, ko.utils.peekObservable(record[name as never]));
    }
  }

  /**
   * Takes the record for all there is: what it lacks goes back to its default. Everybody is notified, so that the
   * whole element is drawn anew; without a record, only where something changes.
   */
  replace(record: object | null | undefined): void {
    for (let position = 0; position < this.properties.length; position++) {
      this.read(position, record?.[this.fieldNames[position] as never], record != null);
    }
  }

  /** Takes every property back to its default, also those that no record sets. */
  reset(): void {
    for (let position = 0; position < this.properties.length; position++) {
      this.write(position, this.properties[position]?.default);
    }
  }

  /** The property's observable. */
  protected at(position: number): ko.Observable<unknown> {
    this.observables[position] ??= ko.observable(this.values[position]);
    return this.observables[position];
  }

  private read(position: number, field: unknown, notifyAlways?: boolean): void {
    const { read, default: defaultValue } = this.properties[position] as Property<unknown>;
    if (read) this.write(position, read(field, defaultValue), notifyAlways);
  }

  private write(position: number, value: unknown, notifyAlways?: boolean): void {
    const observable = this.observables[position];
    if (observable) assign(observable, value, notifyAlways);
    else this.values[position] = value;
  }
}

/** Notifies of a new value; not-a-number is no news after not-a-number. */
export function assign<Value>(observable: ko.Observable<Value>, value: Value, notifyAlways = false): void {
  if (!Object.is(observable.peek(), value)) observable(value);
  else if (notifyAlways) observable.valueHasMutated();
}

/** A class of groups with the properties of the table. */
export function definePropertyGroup<Values>(
  table: {
    readonly [Name in keyof Values]: Property<Values[Name]>;
  },
): new () => PropertyGroup & { readonly [Name in keyof Values]: ko.Observable<Values[Name]> } {
  const names = Object.keys(table);
  const properties = Object.values<Property<unknown>>(table);
  const fieldNames = properties.map(({ sourceName }, position) => sourceName ?? (names[position] as string));
  const positions = new Map([...fieldNames, ...names].map((name, index) => [name, index % names.length]));
  class Group extends PropertyGroup {
    constructor() {
      super(properties, fieldNames, positions);
    }

    /** For whoever looks into an element: the values by their names. */
    toJSON(): object {
      return Object.fromEntries(names.map((name, position) => [name, this.at(position)]));
    }
  }
  names.forEach((name, position) => {
    Object.defineProperty(Group.prototype, name, {
      get(this: Group) {
        return this.at(position);
      },
    });
  });
  return Group as never;
}
