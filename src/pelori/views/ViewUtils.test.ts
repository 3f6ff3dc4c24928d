/*
 * Checks the titles made from a point's name, its label and a view's label, including blank, null
 * and missing ones.
 */
import { expect, test } from 'vitest';
import { ViewUtils } from './ViewUtils.ts';

test.each([
  ['P1', 'Pump 1', 'Faceplate', 'Pump 1: Faceplate'],
  ['P1', '  ', '', 'P1'],
  ['', null, 'Faceplate', 'Equipment: Faceplate'],
  [undefined, undefined, undefined, 'Equipment'],
])('point %j labelled %j in view %j is titled %j', (name, label, view, title) => {
  expect(ViewUtils.formatDocumentTitle(name, label, view)).toBe(title);
});
