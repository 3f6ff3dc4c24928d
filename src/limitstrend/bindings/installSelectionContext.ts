import ko from 'knockout';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { ContextTypes } from './SelectionContextConstants.ts';
import {
  LOG_GROUP,
  type SelectionContextConfiguration,
  SelectionContextData,
} from './SelectionContextData.ts';

type ContextLogger = Pick<LimitsTrendLogger, 'info' | 'error'>;

let lastId = 0;

/**
 * Makes the binding `SelectionContext` known: an element offers itself to the station as what the operator has selected or
 * edits. Its value is the configuration.
 */
export function installSelectionContext(logger: ContextLogger): void {
  ko.bindingHandlers.SelectionContext = {
    init: (element: HTMLElement, valueAccessor: () => SelectionContextConfiguration) =>
      offer(element, valueAccessor(), logger),
  };
}

function offer(
  element: HTMLElement,
  configuration: SelectionContextConfiguration,
  logger: ContextLogger,
): void {
  const { Type, NumChars, NumDecimals, FloatingPoint } = configuration;
  element.id ||= `selection-context-${++lastId}`;
  element.setAttribute('data-selection-context-type', String(Type));
  const data = new SelectionContextData(element, configuration, logger);
  const property = { configurable: true, enumerable: true };
  Object.defineProperties(element, {
    SelectionContextSupported: { ...property, value: true },
    SelectionContext: { ...property, value: data },
  });
  logger.info(
    LOG_GROUP,
    `SelectionContextData::Initialize | Element (${element.id}) Class (${element.className}) Context Type (${Type}) Num Chars (${NumChars}) Num Dec (${NumDecimals}) Floating (${FloatingPoint})`,
  );
  if (Type !== ContextTypes.Numeric && Type !== ContextTypes.Text) return;
  element.addEventListener('keyup', () => {
    logger.info(LOG_GROUP, `SelectionContextData::onKeyUp | Update context for element = ${element.id}`);
    SorvikUtils.selectionContextUpdate(data);
  });
}
