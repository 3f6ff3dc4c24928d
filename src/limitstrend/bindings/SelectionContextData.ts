import ko, { type MaybeSubscribable } from 'knockout';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { ContextFlags, ContextType, type ContextTypes } from './SelectionContextConstants.ts';

/** An entry of a drop-down list. */
export interface SelectionContextItem {
  label: MaybeSubscribable<string>;
  id: unknown;
  point?: MaybeSubscribable<string | null | undefined>;
}

/** An entry as the station reads it. */
export interface SelectionContextEntry {
  label: string;
  value: unknown;
  point: string | null | undefined;
}

/** What an element tells the station about itself. An observable serves as a function. */
export interface SelectionContextConfiguration {
  Type?: ContextTypes;
  CurrentValue?: () => unknown;
  /** The value as it is being typed. */
  EditedValue?: () => unknown;
  /** Takes the value that the station chose. */
  SetValue?: (value: unknown) => unknown;
  List?: () => unknown;
  ListValuePairs?: () => readonly SelectionContextItem[];
  PointName?: () => string | null | undefined;
  NumChars?: number;
  NumDecimals?: number;
  FloatingPoint?: boolean;
}

type Accessor = keyof typeof ACCESSORS;

/** The names under which a missing one is logged. */
const ACCESSORS = {
  EditedValue: 'getEditedValue',
  CurrentValue: '_getCurrentValue',
  SetValue: '_setCurrentValue',
  List: '_getList',
  ListValuePairs: '_getListValuePairs',
  PointName: '_getPointName',
} as const;

export const LOG_GROUP = 'SelectionContext';

/** One element's selection context. The station reads it by these names when it needs to, so it is always current. */
export class SelectionContextData {
  readonly SelectionContextSupported = true;

  constructor(
    private readonly element: HTMLElement,
    private readonly configuration: SelectionContextConfiguration,
    private readonly logger: Pick<LimitsTrendLogger, 'info' | 'error'>,
  ) {}

  get ContextType(): number {
    return ContextType[this.configuration.Type ?? 'Unknown'] ?? ContextType.Unknown;
  }

  get ListValuePairs(): SelectionContextEntry[] | null {
    const items = this.call('ListValuePairs') as readonly SelectionContextItem[] | null;
    return items && getListEntries(items);
  }

  get ListLabels(): unknown {
    return this.call('List');
  }

  get CurrentValue(): unknown {
    return this.call('CurrentValue');
  }

  set CurrentValue(value: unknown) {
    this.call('SetValue', value);
  }

  get EditedValue(): unknown {
    return this.call('EditedValue');
  }

  get PointName(): unknown {
    return this.call('PointName');
  }

  get NumChars(): number | undefined {
    return this.configuration.NumChars;
  }

  get FloatingPoint(): boolean | undefined {
    return this.configuration.FloatingPoint;
  }

  get NumDecimals(): number | undefined {
    return this.configuration.NumDecimals;
  }

  get ElementID(): string {
    return this.element.id;
  }

  /** What is selected in a trend is no way to control the process. */
  get ContextFlags(): number {
    const { CONTEXT_PROCESS_CONTROL_DISABLED_BIT, CONTEXT_USE_POINT_NAME_FOR_FACEPLATE_BIT } = ContextFlags;
    return (
      CONTEXT_PROCESS_CONTROL_DISABLED_BIT | (this.PointName ? CONTEXT_USE_POINT_NAME_FOR_FACEPLATE_BIT : 0)
    );
  }

  private call(name: Accessor, ...args: [value?: unknown]): unknown {
    const accessor = this.configuration[name] as ((...args: unknown[]) => unknown) | undefined;
    if (accessor) return accessor(...args);
    this.logger.error(
      LOG_GROUP,
      `SelectionContextAccessors::${ACCESSORS[name]} called but no accessor supplied`,
    );
    return null;
  }
}

export function getListEntries(items: readonly SelectionContextItem[]): SelectionContextEntry[] {
  return items.map(({ label, id, point }) => ({
    label: ko.unwrap(label),
    value: id,
    point: ko.unwrap(point),
  }));
}
