import { unsafeCSS } from 'lit';
import text from './valueStyles.css?inline';

/** Styles of every element that shows a value with its quality. */
export const valueStyles = unsafeCSS(text);
