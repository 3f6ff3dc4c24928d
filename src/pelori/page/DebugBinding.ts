import ko from 'knockout';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

/** For whoever builds a display: logs an element with the value bound to it. */
export class DebugBinding {
  static init(element: Element, valueAccessor: () => unknown): void {
    log('init', element, valueAccessor());
  }

  static update(element: Element, valueAccessor: () => unknown): void {
    log('update', element, valueAccessor());
  }
}

/** As errors, since these pass the usual level of the log. */
function log(operation: string, { tagName, id, className }: Element, value: unknown): void {
  PeloriFunctionalLogger.error(
    `DebugBinding::${operation} | element <${tagName}> id ${id} | class ${className} | config ${ko.toJSON(value)}`,
  );
}
