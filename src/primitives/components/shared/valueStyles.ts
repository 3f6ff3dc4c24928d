import { unsafeCSS } from 'lit';
import { STATUS_TEXTS } from './ValueStatus.ts';
import text from './valueStyles.css?inline';

/**
 * What a screen reader adds to a value, also to a `.valueText`, which no element draws. A property that all parts of an
 * element inherit would have them all styled anew with each quality.
 */
const statusRules = Object.entries(STATUS_TEXTS)
  .filter(([, statusText]) => statusText)
  .map(
    ([status, statusText]) =>
      `:is(zk-alpha.quality-${status} .value, .valueText.quality-${status})::after { content: "" / ", ${statusText}"; }`,
  );

/** Styles of every element that shows a value with its quality. */
export const valueStyles = unsafeCSS([text, ...statusRules].join('\n'));
