import { expect, test } from 'vitest';
import { resolvePoint } from './resolvePoint.ts';

const FIELDS = new Map<string, string | number>([
  ['source', 'P$&1'],
  ['number', 7],
  ['none', 0],
  ['empty', ''],
]);

test.each([
  ['a.b.c', 'a', 'b.c'],
  ['{Source}.PV', 'P$&1', 'PV'],
  ['{source}:{number}.{number}', 'P$&1:7', '7'],
  ['abc'],
  ['abc.'],
  ['{none}.PV'],
  ['{empty}.PV'],
  ['a.{missing}'],
])('%s', (path, pointName?: string, parameterName?: string) => {
  const point = resolvePoint(path, (field) => FIELDS.get(field.toLowerCase()));
  expect(point).toEqual(pointName === undefined ? null : { pointName, parameterName });
});
