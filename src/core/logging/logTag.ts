import { toLogText } from './LogMessage.ts';
import { writeEntry } from './writeEntry.ts';

/**
 * Writes a line: log.info`Table ${id} | ${rows} | ${() => countOf(rows)}`. Its text is put together only when it is
 * written; what would cost time even then stands in a function.
 */
export type LogTag = (texts: TemplateStringsArray, ...values: unknown[]) => void;

export function logTag(write: (text: () => string) => void): LogTag {
  return (texts, ...values) => {
    const valueTexts = () => values.map((value) => toLogText(typeof value === 'function' ? value() : value));
    writeEntry(() => write(() => String.raw({ raw: texts }, ...valueTexts())));
  };
}
