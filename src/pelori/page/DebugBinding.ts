import { log } from './log.ts';
import { toJson } from './PostboxMessages.ts';

/** For whoever builds a display: logs an element with the value bound to it. */
export class DebugBinding {
  static init(element: Element, valueAccessor: () => unknown): void {
    logValue('init', element, valueAccessor());
  }

  static update(element: Element, valueAccessor: () => unknown): void {
    logValue('update', element, valueAccessor());
  }
}

/** As errors, since these pass the usual level of the log. */
function logValue(operation: string, { tagName, id, className }: Element, value: unknown): void {
  log.error`DebugBinding::${operation} | element <${tagName}> id ${id} | class ${className} | config ${toJson(value)}`;
}
