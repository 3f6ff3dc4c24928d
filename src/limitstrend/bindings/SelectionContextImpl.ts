import ko from 'knockout';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { ContextTypes } from './SelectionContextConstants.ts';
import {
  getListEntries,
  LOG_GROUP,
  type SelectionContextConfiguration,
  SelectionContextData,
} from './SelectionContextData.ts';

let lastId = 0;

/** Lets elements offer themselves to the station as what the operator has selected or edits. */
export class SelectionContextImpl {
  static readonly getListEntries = getListEntries;

  /** Installs the page's `SelectionContext` binding; its value is the configuration. */
  constructor(private readonly logger: Pick<LimitsTrendLogger, 'info' | 'error'>) {
    ko.bindingHandlers.SelectionContext = {
      init: (element: HTMLElement, valueAccessor: () => SelectionContextConfiguration) =>
        this.initialize(element, valueAccessor()),
    };
  }

  initialize(element: HTMLElement, configuration: SelectionContextConfiguration): void {
    const { Type, NumChars, NumDecimals, FloatingPoint } = configuration;
    element.id ||= `selection-context-${++lastId}`;
    element.setAttribute('data-selection-context-type', String(Type));
    const data = new SelectionContextData(element, configuration, this.logger);
    const property = { configurable: true, enumerable: true };
    Object.defineProperties(element, {
      SelectionContextSupported: { ...property, value: true },
      SelectionContext: { ...property, value: data },
    });
    this.logger.info(
      LOG_GROUP,
      `SelectionContextData::Initialize | Element (${element.id}) Class (${element.className}) Context Type (${Type}) Num Chars (${NumChars}) Num Dec (${NumDecimals}) Floating (${FloatingPoint})`,
    );
    if (Type !== ContextTypes.Numeric && Type !== ContextTypes.Text) return;
    element.addEventListener('keyup', () => {
      this.logger.info(
        LOG_GROUP,
        `SelectionContextData::onKeyUp | Update context for element = ${element.id}`,
      );
      SorvikUtils.selectionContextUpdate(data);
    });
  }
}
