import { unsafeCSS } from 'lit';
import { STATUS_TEXTS } from './ValueStatus.ts';
import text from './valueStyles.css?inline';

const statusRules = Object.entries(STATUS_TEXTS)
  .filter(([, statusText]) => statusText)
  .map(([status, statusText]) => `.quality-${status} { --quality-text: ", ${statusText}"; }`);

/** Styles of every element that shows a value with its quality. */
export const valueStyles = unsafeCSS([text, ...statusRules].join('\n'));
